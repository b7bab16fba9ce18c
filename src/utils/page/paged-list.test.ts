import { expect, it } from 'vitest'

import { usePagedList } from './paged-list'

interface Answer {
  rows: { id: number }[]
  pagination: { pages: number }
}

/** A list whose answers the test gives, in any order. */
function list() {
  const asked: { page: number; answer(ids: number[], pages?: number): Promise<void>; fail(): Promise<void> }[] = []
  const turn = () => new Promise<void>(resolve => setTimeout(resolve))
  const made = usePagedList({
    load: page =>
      new Promise<Answer>((resolve, reject) =>
        asked.push({
          page,
          answer: (ids, pages = 3) => (resolve({ rows: ids.map(id => ({ id })), pagination: { pages } }), turn()),
          fail: () => (reject(new Error('offline')), turn()),
        }),
      ),
    items: answer => answer.rows,
  })
  return { ...made, asked, ids: () => made.items.value.map(({ id }) => id), turn }
}

it('goes on where it was after a failed refresh', async () => {
  const { asked, ids, reload, loadMore, state, turn } = list()
  void reload()
  expect(state.value).toBe('loading')
  await asked[0]!.answer([1, 2])
  void loadMore()
  await turn()
  await asked[1]!.answer([2, 3])
  expect(ids()).toEqual([1, 2, 3])
  void reload()
  await asked[2]!.fail()
  expect(ids()).toEqual([1, 2, 3])
  void loadMore()
  await turn()
  expect(asked[3]!.page).toBe(3)
  await asked[3]!.answer([4])
  expect(state.value).toBe('end')
})

it('lets only the latest answer write, and a next page wait for the first', async () => {
  const { asked, ids, reload, refresh, loadMore, turn } = list()
  void reload()
  void refresh()
  void loadMore()
  await asked[1]!.answer([7])
  await asked[0]!.answer([1])
  await turn()
  expect(ids()).toEqual([7])
  expect(asked.map(({ page }) => page)).toEqual([1, 1, 2])
})

it('says when it is empty and when it failed', async () => {
  const { asked, reload, state } = list()
  void reload()
  await asked[0]!.fail()
  expect(state.value).toBe('failed')
  void reload()
  expect(state.value).toBe('loading')
  await asked[1]!.answer([], 0)
  expect(state.value).toBe('empty')
})
