import { computed, ref, shallowRef, type Ref } from 'vue'

import { log } from '@/phone'

interface Options<Answer, Item> {
  load(page: number): Promise<Answer>
  items(answer: Answer): Item[]
  /** By default the answer's pagination tells. */
  hasMore?(answer: Answer, page: number, held: number): boolean
  /** By default a next page is put behind what is held; what is held already is not repeated. */
  merge?(held: Item[], next: Item[]): Item[]
  /** By default a failure is logged and the list shows it. */
  onFailure?(error: unknown, step: 'first' | 'more'): void
}

/** What the end of the list has to say. */
export type ListState = 'loading' | 'failed' | 'empty' | 'more' | 'loadingMore' | 'moreFailed' | 'end'

/**
 * A list that loads page by page. Only the latest answer may write, and page and "more" change only with a
 * good answer: after a failed refresh the list goes on where it was.
 */
export function usePagedList<Answer, Item>(options: Options<Answer, Item>) {
  const items = ref([]) as Ref<Item[]>
  const answered = ref(false)
  const hasMore = ref(false)
  const loading = shallowRef<'first' | 'more'>()
  const failed = shallowRef<'first' | 'more'>()
  let page = 0
  let latest = 0
  let first: Promise<void> | undefined

  async function run(step: 'first' | 'more', quiet = false) {
    const call = ++latest
    const asked = step === 'first' ? 1 : page + 1
    if (!quiet) loading.value = step
    failed.value = undefined
    try {
      const answer = await options.load(asked)
      if (call !== latest) return
      const next = options.items(answer)
      items.value = step === 'first' ? next : (options.merge ?? append)(items.value, next)
      page = asked
      answered.value = true
      hasMore.value = (options.hasMore ?? pagesLeft)(answer, asked, items.value.length)
    } catch (error) {
      if (call !== latest) return
      failed.value = step
      log.error(`page ${asked} of a list failed to load`, error)
      options.onFailure?.(error, step)
    } finally {
      if (call === latest) loading.value = undefined
    }
  }

  function start(quiet: boolean) {
    const started = run('first', quiet).finally(() => {
      if (first === started) first = undefined
    })
    first = started
    return started
  }

  return {
    items,
    hasMore,
    state: computed((): ListState => {
      if (items.value.length === 0) {
        if (failed.value) return 'failed'
        return answered.value && !loading.value ? 'empty' : 'loading'
      }
      if (loading.value === 'more') return 'loadingMore'
      if (failed.value === 'more') return 'moreFailed'
      return hasMore.value ? 'more' : 'end'
    }),
    /** The first page anew, with the loading state shown. */
    reload: () => start(false),
    /** The first page anew, while the list stays as it looks. */
    refresh: () => start(true),
    /** The next page; waits for a first page on its way. */
    async loadMore() {
      await first
      if (hasMore.value && loading.value === undefined) await run('more')
    },
    remove(item: Item) {
      items.value = items.value.filter(held => held !== item)
    },
  }
}

const idOf = (item: unknown) => (item as { id?: unknown } | null)?.id

function append<Item>(held: Item[], next: Item[]): Item[] {
  const known = new Set(held.map(idOf))
  return [...held, ...next.filter(item => idOf(item) === undefined || !known.has(idOf(item)))]
}

function pagesLeft(answer: unknown, page: number): boolean {
  const { pagination } = answer as { pagination?: { pages?: number; totalPages?: number } }
  return page < Number(pagination?.pages ?? pagination?.totalPages ?? 0)
}
