import { expect, it } from 'vitest'

import { usePagedList } from './paged-list'

interface Answer {
  rows: ({ id: number } | null)[]
  pagination: { pages: number }
}

const turn = () => new Promise<void>(resolve => setTimeout(resolve))

/** A list whose answers the test gives, in any order. */
function list() {
  const asked: { page: number; answer(ids: number[], pages?: number): Promise<void>; fail(): Promise<void> }[] = []
  const made = usePagedList({
    load: page =>
      new Promise<Answer>((resolve, reject) =>
        asked.push({
          page,
          answer: (ids, pages = 3) => (resolve({ rows: [...ids.map(id => ({ id })), null], pagination: { pages } }), turn()),
          fail: () => (reject(new Error('offline')), turn()),
        }),
      ),
    items: answer => answer.rows as { id: number }[],
  })
  return { ...made, asked, ids: () => made.items.value.map(({ id }) => id) }
}

/** A list over a backend that pages through what it has. */
function listOf(size: number, ...ids: number[]) {
  const backend = new Set(ids)
  const asked: number[] = []
  const made = usePagedList({
    async load(page) {
      asked.push(page)
      const rows = [...backend].map(id => ({ id }))
      return { rows: rows.slice((page - 1) * size, page * size), pagination: { pages: Math.ceil(rows.length / size) } }
    },
    items: answer => answer.rows,
  })
  return { ...made, asked, backend, ids: () => made.items.value.map(({ id }) => id) }
}

it('asks for a next page as for the first, whatever is typed by now', async () => {
  const asked: string[] = []
  let typed = 'a'
  let online = true
  const { reload, refresh, loadMore } = usePagedList({
    query: () => typed,
    async load(page, query) {
      asked.push(query + page)
      if (!online) throw new Error('offline')
      return { rows: [{ id: asked.length }], pagination: { pages: 9 } }
    },
    items: answer => answer.rows,
  })
  await reload()
  typed = 'b'
  await loadMore()
  online = false
  await refresh()
  online = true
  await loadMore()
  await refresh()
  await loadMore()
  expect(asked).toEqual(['a1', 'a2', 'b1', 'a3', 'b1', 'b2'])
})

it('goes on where it was after a failed refresh, and asks anew after a failed search', async () => {
  const { asked, ids, reload, refresh, loadMore, state } = list()
  void reload()
  expect(state.value).toBe('loading')
  await asked[0]!.answer([1, 2])
  void loadMore()
  await turn()
  await asked[1]!.answer([2, 3])
  expect(ids()).toEqual([1, 2, 3])
  void refresh()
  await asked[2]!.fail()
  void loadMore()
  await turn()
  await asked[3]!.answer([4], 4)

  void reload()
  await asked[4]!.fail()
  expect({ rows: ids(), state: state.value }).toEqual({ rows: [1, 2, 3, 4], state: 'moreFailed' })
  void loadMore()
  await turn()
  await asked[5]!.answer([8], 1)
  expect({ rows: ids(), state: state.value }).toEqual({ rows: [8], state: 'end' })
  expect(asked.map(({ page }) => page)).toEqual([1, 2, 1, 3, 1, 1])
})

it('reads on past pages with nothing to show, but not past one that fails', async () => {
  const { asked, ids, reload, loadMore, state } = list()
  void reload()
  await asked[0]!.answer([])
  expect(state.value).toBe('loading')
  await asked[1]!.answer([])
  await asked[2]!.fail()
  expect({ pages: asked.map(({ page }) => page), state: state.value }).toEqual({ pages: [1, 2, 3], state: 'failed' })
  void loadMore()
  await turn()
  await asked[3]!.answer([7])
  expect({ rows: ids(), state: state.value }).toEqual({ rows: [7], state: 'end' })
})

it('lets only the latest answer write, and a next page wait for the first', async () => {
  const { asked, ids, reload, refresh, loadMore } = list()
  void reload()
  void refresh()
  void loadMore()
  await asked[1]!.answer([7])
  await asked[0]!.answer([1])
  await turn()
  expect(ids()).toEqual([7])
  expect(asked.map(({ page }) => page)).toEqual([1, 1, 2])
})

it('says when it is empty and when it failed, and shows nothing of another filter', async () => {
  const { asked, ids, reload, state } = list()
  void reload()
  await asked[0]!.fail()
  expect(state.value).toBe('failed')
  void reload()
  await asked[1]!.answer([5], 1)
  void reload({ clear: true })
  expect({ rows: ids(), state: state.value }).toEqual({ rows: [], state: 'loading' })
  await asked[2]!.answer([], 0)
  expect(state.value).toBe('empty')
})

it('brings as many pages anew as it held, and goes on behind them', async () => {
  const { ids, reload, loadMore, backend, asked } = listOf(2, 1, 2, 3, 4, 5, 6)
  await reload()
  await loadMore()
  backend.delete(2)
  await reload({ whole: true })
  expect(ids()).toEqual([1, 3, 4, 5])
  await loadMore()
  expect([ids(), asked]).toEqual([
    [1, 3, 4, 5, 6],
    [1, 2, 1, 2, 3],
  ])
})

it('brings a long list anew a few pages at a time', async () => {
  const { ids, reload, refresh, loadMore, asked } = listOf(1, 1, 2, 3, 4, 5, 6)
  await reload()
  while (ids().length < 6) await loadMore()
  const before = asked.length
  const refreshed = refresh({ whole: true })
  expect(asked.slice(before)).toEqual([1, 2, 3, 4])
  await refreshed
  expect([ids(), asked.slice(before)]).toEqual([
    [1, 2, 3, 4, 5, 6],
    [1, 2, 3, 4, 5, 6],
  ])
})

it('passes over nothing when the backend has moved up after a delete', async () => {
  const { ids, reload, loadMore, remove, backend } = listOf(3, 1, 2, 3, 4, 5, 6, 7)
  await reload()
  backend.delete(2)
  remove(2)
  await loadMore()
  expect(ids()).toEqual([1, 3, 4])
  await loadMore()
  await loadMore()
  expect(ids()).toEqual([1, 3, 4, 5, 6, 7])
})

it('goes on by itself when everything that it held was deleted', async () => {
  const { ids, reload, remove, backend } = listOf(2, 1, 2, 3)
  await reload()
  for (const id of [1, 2]) {
    backend.delete(id)
    remove(id)
  }
  await turn()
  expect(ids()).toEqual([3])
})

it('asks again for a page during which something was removed', async () => {
  const { asked, ids, reload, loadMore, remove } = list()
  void reload()
  await asked[0]!.answer([1, 2, 3], 2)
  void loadMore()
  await turn()
  remove(1)
  await asked[1]!.answer([], 1)
  await asked[2]!.answer([2, 3, 4], 1)
  expect(ids()).toEqual([2, 3, 4])
})

it('keeps a staged removal out of every answer, and puts it back once where it was', async () => {
  const { ids, reload, refresh, loadMore, stage, backend, asked } = listOf(3, 1, 2, 3, 4, 5)
  await reload()
  const first = stage(2)
  await refresh()
  await loadMore()
  expect(ids()).toEqual([1, 3, 4, 5])
  expect(asked).toEqual([1, 1, 2])
  first.undo()
  expect(ids()).toEqual([1, 2, 3, 4, 5])

  const second = stage(4)
  backend.delete(4)
  second.accepted()
  backend.add(4)
  await refresh()
  await loadMore()
  expect(ids(), 'what is there again after the delete').toEqual([1, 2, 3, 5, 4])
})
