import { ref, shallowRef } from 'vue'

import { drawn, success } from '@/phone'
import type { FeedbackRequest, NormalToast } from '@/utils/device/feedback'

const FADE_TIME = 250

/** The one toast of a page; a new one takes the place of the last. */
export function useToast() {
  /** What is in the view, also while it fades. */
  const shown = shallowRef<NormalToast>()
  const open = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  async function showToast({ options, resolve }: Extract<FeedbackRequest, { type: 'toast' }>) {
    clearTimeout(timer)
    shown.value = options
    timer = setTimeout(fade, options.duration)
    await drawn()
    open.value = shown.value !== undefined
    resolve(success('showToast'))
  }

  function fade() {
    open.value = false
    timer = setTimeout(() => (shown.value = undefined), FADE_TIME)
  }

  return { shown, open, showToast, dispose: () => clearTimeout(timer) }
}
