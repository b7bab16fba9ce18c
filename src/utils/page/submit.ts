import { computed, ref, shallowReactive } from 'vue'

import { log } from '@/phone'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast, type LoadingOptions, type ModalOptions } from '@/utils/device/feedback'
import { wasRefused } from '@/utils/errors'
import { fieldsOf } from '@/utils/record'

import { onGone } from './gone'
import { usePageTimers } from './timers'

interface Options<Given extends unknown[], Answer> {
  /** One run at a time over all rows, where the next one depends on what this one does. */
  single?: boolean
  /** Asked first; nothing is sent unless the user confirms. */
  ask?(...given: Given): ModalOptions
  /** Shown while it is sent; a text alone also keeps taps from the page. */
  loading?: string | LoadingOptions | ((...given: Given) => string)
  /** Told once it is done, as it stands or made from the answer. */
  done?: string | ((answer: Answer, ...given: Given) => string)
  /** Told when it failed; `errorText` reads the failure's own words. Nothing where the client has told the user already. */
  failed?: string | ((error: unknown, item: Given[0]) => string)
  /** What the log calls the failure. */
  logged?: string
  /** The backend said no: another phone may have been quicker, and the page reads anew how things stand, unless it was left. */
  refused?(...given: Given): unknown
  /** What follows for others: an event, a change on the page. It runs also when the page has been left meanwhile. */
  follow?(answer: Answer, ...given: Given): unknown
  /**
   * Leads away from the page so many ms later; a page that has been left meanwhile stays left. Answers the move: when that
   * fails the page is free again, and the next tap tries only to leave.
   */
  leave?(answer: Answer): unknown
  after?: number
}

const keyOf = (item: unknown): unknown => (typeof item === 'object' ? fieldsOf(item).id : item)

/**
 * Sends what a form holds, or does what a button says: question, call, toast and what follows, in one go. Further taps
 * count for nothing until it is over, and after a success until the page has left. With an item as the first argument,
 * each row of a list has a run of its own.
 */
export function useSubmit<Given extends unknown[], Answer>(
  send: (...given: Given) => Promise<Answer>,
  { single = false, ask, loading, done, failed, logged = 'an action failed', refused, follow, leave, after = 600 }: Options<Given, Answer>,
) {
  const timers = usePageTimers()
  const running = new Set<unknown>()
  const sending = shallowReactive(new Set<unknown>())
  /** It worked, and the page is about to leave. */
  const leaving = ref(false)
  let openWay: (() => unknown) | undefined
  let isGone = false
  onGone(() => (isGone = true))

  /** True when it worked. */
  async function run(...given: Given): Promise<boolean> {
    const key = keyOf(given[0])
    if (leaving.value || (single ? running.size : running.has(key))) return false
    if (openWay) return takeWay(openWay)
    running.add(key)
    try {
      if (ask && !(await showAppModal(ask(...given))).confirm) return false
      sending.add(key)
      const answer = await sendNow(...given)
      if (leave) leaveLater(() => leave(answer))
      await goOn(answer, ...given)
      return true
    } catch (error) {
      log.error(logged, error)
      if (!fieldsOf(error).handled) tell(typeof failed === 'function' ? failed(error, given[0]) : failed, 'error')
      if (!isGone && wasRefused(error)) void readAnew(...given)
      return false
    } finally {
      running.delete(key)
      sending.delete(key)
    }
  }

  async function sendNow(...given: Given): Promise<Answer> {
    if (!loading) return send(...given)
    const shown = typeof loading === 'function' ? loading(...given) : loading
    void showAppLoading(typeof shown === 'string' ? { title: shown, mask: true } : shown)
    return send(...given).finally(() => void hideAppLoading())
  }

  function leaveLater(way: () => unknown) {
    leaving.value = true
    timers.after(after, () => void takeWay(way))
  }

  async function takeWay(way: () => unknown): Promise<boolean> {
    leaving.value = true
    openWay = undefined
    try {
      if ((await way()) !== false) return true
    } catch (error) {
      log.warn('a page could not be left', error)
    }
    leaving.value = false
    openWay = way
    return false
  }

  /** It has worked already: an error here must not be told as its failure. */
  async function goOn(answer: Answer, ...given: Given) {
    try {
      tell(typeof done === 'function' ? done(answer, ...given) : done, 'success')
      await follow?.(answer, ...given)
    } catch (error) {
      log.error('what follows from an action failed', error)
    }
  }

  async function readAnew(...given: Given) {
    try {
      await refused?.(...given)
    } catch (error) {
      log.error('what an action has changed could not be read anew', error)
    }
  }

  return {
    run,
    busy: computed(() => sending.size > 0),
    /** For the spinner of one row. */
    isBusy: (item: unknown) => sending.has(keyOf(item)),
    leaving,
  }
}

const tell = (title: string | undefined, type: 'success' | 'error') => void (title && showAppToast({ title, type }))
