import { computed, ref, shallowRef, type Ref } from 'vue'

import { log } from '@/phone'
import { numberOf, toNumber } from '@/utils/numbers'
import { fieldsOf, recordsOf } from '@/utils/record'

import { onGone } from './gone'

type Step = 'first' | 'more'

interface Options<Answer, Item, Query> {
  load(page: number, query: Query): Promise<Answer>
  /** What is asked for besides the page. Read whenever the list begins anew; the next pages go on with the same. */
  query?(): Query
  /** Entries that aren't records are skipped. */
  items(answer: Answer): Item[] | null | undefined
  /** What tells an item from the others, where its id alone doesn't. */
  keyOf?(item: Item): unknown
  /** By default the answer's pagination tells. */
  hasMore?(answer: Answer, page: number, held: number): boolean
  /** By default a next page is put behind what is held; what is held already is not repeated. */
  merge?(held: Item[], next: Item[]): Item[]
  /** For the sums that come with a page. */
  onAnswer?(answer: Answer): void
  /** By default a failure is logged; either way the list shows it. `quiet` is a refresh that nobody waits for. */
  onFailure?(error: unknown, step: Step, quiet: boolean): void
}

/** What the end of the list has to say. */
export type ListState = 'loading' | 'failed' | 'empty' | 'more' | 'loadingMore' | 'moreFailed' | 'end'

/** A backend that repeats itself isn't asked for ever. */
const MOST_IN_VAIN = 10
/** Pages of a long list that are asked for side by side. */
const AT_ONCE = 4

const idOf = (item: unknown) => (item as { id?: unknown } | null)?.id

/** A list that loads page by page. Only the latest answer may write, and a first page that fails leaves the rows on the screen. */
export function usePagedList<Answer, Item, Query = undefined>(options: Options<Answer, Item, Query>) {
  const keyOf = options.keyOf ?? idOf
  const held = ref([]) as Ref<Item[]>
  /** The items that were taken out, each with the last load whose answer may still hold it. */
  const removed = shallowRef<ReadonlyMap<unknown, number>>(new Map())
  const answered = ref(false)
  const hasMore = ref(false)
  const loading = shallowRef<Step>()
  const failed = shallowRef<Step>()
  /** The rows belong to what was asked for before: the next load replaces them. */
  const outdated = ref(false)

  let query = undefined as Query
  let page = 0
  /** As far as a first load reads. */
  let firstUpTo = 1
  let pageSize = 1
  let latest = 0
  let answeredLast = 0
  /** The load that was the latest when the backend let go of something. */
  let removedIn = -1
  /** The load that was the latest when something held was changed. */
  let changedIn = -1
  let first: Promise<unknown> | undefined

  onGone(() => (latest = Infinity))

  const items = computed(() => (removed.value.size ? held.value.filter(item => !removed.value.has(keyOf(item))) : held.value))

  /** How many of the items that the list holds the backend has too. */
  const known = () => held.value.filter(item => !Number.isFinite(removed.value.get(keyOf(item)))).length

  /** After a removal the backend's pages have moved up, and the next one would pass over an item. */
  const nextPage = () => (removedIn < answeredLast ? page : Math.min(page, Math.floor(known() / pageSize))) + 1

  /** True when the page came. */
  async function run(step: Step, quiet = false): Promise<boolean> {
    // The page was left while it waited for something else.
    if (latest === Infinity) return false
    latest += 1
    const call = latest
    const asked = step === 'first' ? firstUpTo : nextPage()
    const from = step === 'first' ? 1 : asked
    const wanted = step === 'first' && options.query ? options.query() : query
    if (!quiet) loading.value = step
    failed.value = undefined
    try {
      const answers: Answer[] = []
      for (let next = from; next <= asked && call === latest; next += AT_ONCE) {
        const pages = Array.from({ length: Math.min(AT_ONCE, asked - next + 1) }, (_, more) => options.load(next + more, wanted))
        answers.push(...(await Promise.all(pages)))
      }
      if (call !== latest) return false
      // Something was removed meanwhile: this page may have been cut one item too late, and its sums count that item.
      // A first page may also be older than what the user has changed since.
      if (removedIn >= call || (step === 'first' && changedIn >= call)) return await run(step, quiet)
      const answer = answers.at(-1) ?? ({} as Answer)
      const pages = answers.map(one => recordsOf<Item>(options.items(one ?? ({} as Answer))))
      letBack(pages.flat(), call)
      pageSize = Math.max(step === 'first' ? 1 : pageSize, pages[0]!.length)
      held.value = pages.reduce((rows, next) => (options.merge ?? append)(rows, next, keyOf), step === 'first' ? [] : held.value)
      page = asked
      query = wanted
      answeredLast = call
      answered.value = true
      outdated.value = false
      hasMore.value = (options.hasMore ?? pagesLeft)(answer, asked, known())
      options.onAnswer?.(answer)
      return true
    } catch (error) {
      if (call !== latest) return false
      failed.value = step
      if (options.onFailure) options.onFailure(error, step, quiet)
      else log.error(`page ${asked} of a list failed to load`, error)
      return false
    } finally {
      if (call === latest) loading.value = undefined
    }
  }

  async function start(quiet: boolean, whole: boolean) {
    firstUpTo = whole ? Math.max(firstUpTo, page) : 1
    const started = run('first', quiet)
    first = started
    const came = await started
    if (first === started) first = undefined
    // All of it may be something that isn't shown.
    if (came && !items.value.length) await loadMore()
  }

  /** What the backend still knows after it was told of the removal is there again. */
  function letBack(next: Item[], call: number) {
    const back = next.map(keyOf).filter(id => (removed.value.get(id) ?? Infinity) < call)
    if (back.length) putBack(back)
  }

  function takeOut(ids: unknown[], until: number) {
    removed.value = new Map([...removed.value, ...ids.map(id => [id, until] as const)])
  }

  function putBack(ids: unknown[]) {
    removed.value = new Map([...removed.value].filter(([id]) => !ids.includes(id)))
  }

  /** The next page, and the one after it when all of that is held already; waits for a first page on its way. */
  async function loadMore() {
    await first
    if (outdated.value) return start(false, firstUpTo > 1)
    const before = held.value.length
    for (let tries = 0; tries < MOST_IN_VAIN; tries += 1) {
      if (!hasMore.value || loading.value || held.value.length > before) return
      if (!(await run('more'))) return
    }
  }

  /**
   * Takes items out that the backend has yet to let go: later answers come without them too, until it has `accepted`
   * or the user wants them back.
   */
  function stage(...ids: unknown[]) {
    takeOut(ids, Infinity)
    return {
      undo: () => putBack(ids),
      accepted() {
        removedIn = latest
        takeOut(ids, latest)
        if (!items.value.length) void loadMore()
      },
    }
  }

  return {
    items,
    hasMore,
    state: computed((): ListState => {
      if (items.value.length === 0) {
        if (failed.value) return 'failed'
        if (!answered.value || loading.value) return 'loading'
        return hasMore.value ? 'more' : 'empty'
      }
      if (loading.value === 'more') return 'loadingMore'
      if (failed.value === 'more' || (failed.value && outdated.value)) return 'moreFailed'
      return hasMore.value ? 'more' : 'end'
    }),

    /**
     * The first page anew, with the loading state shown. With `clear` for another pet, month or filter; a search keeps its
     * rows while it loads. `whole` brings as many pages as it held, so that whoever reads it keeps their place.
     */
    reload({ clear = false, whole = false } = {}) {
      outdated.value = true
      if (clear) {
        held.value = []
        answered.value = false
        hasMore.value = false
      }
      return start(false, whole)
    },

    /** The first page anew, while the list stays as it looks. When that fails, the list goes on where it was. */
    refresh: ({ whole = false } = {}) => start(true, whole),

    loadMore,

    stage,

    /** For what the backend has deleted: takes it out, also out of answers that are on their way, and returns the way back. */
    remove(...ids: unknown[]) {
      const { undo, accepted } = stage(...ids)
      accepted()
      return undo
    },

    /** Changes what is held, as for a new comment. A first page that is on its way is asked for once more. */
    change(changed: (items: Item[]) => Item[] = items => items) {
      changedIn = latest
      held.value = changed(held.value)
    },
  }
}

function append<Item>(held: Item[], next: Item[], keyOf: (item: Item) => unknown): Item[] {
  const known = new Set(held.map(keyOf))
  return [...held, ...next.filter(item => keyOf(item) === undefined || !known.has(keyOf(item)))]
}

/** More pages follow the one that was asked for, as the answer's pagination has it. */
export function pagesLeft(answer: unknown, asked: number): boolean {
  const { page, pages, totalPages } = fieldsOf(fieldsOf(answer).pagination)
  return (numberOf(page) ?? asked) < toNumber(pages ?? totalPages)
}
