import { ref, shallowRef } from 'vue'

import { drawn, success } from '@/phone'
import type { FeedbackRequest, NormalLoading } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'

const FADE_TIME = 180

/** The loading overlay of a page. It doesn't count: one hide closes it, however many shows came before. */
export function useLoading() {
  /** What is in the view, also while it fades. */
  const shown = shallowRef<NormalLoading>()
  const open = ref(false)
  /** Each show and each close makes what is late for an older one harmless. */
  const runs = latestRun()
  let timer: ReturnType<typeof setTimeout> | undefined
  let fading: (() => void) | undefined

  /** Whoever waits for a fade that is cut short has their answer now. */
  function begin() {
    clearTimeout(timer)
    fading?.()
    fading = undefined
    return runs.begin()
  }

  async function showLoading({ options, resolve }: Extract<FeedbackRequest, { type: 'loading' }>) {
    const isLatest = begin()
    shown.value = options
    await drawn()
    if (isLatest()) {
      open.value = true
      if (options.timeoutMs > 0) timer = setTimeout(forceHideLoading, options.timeoutMs)
    }
    resolve(success('showLoading'))
  }

  function closeLoading(done: () => void, immediate = false) {
    begin()
    open.value = false
    const finish = () => {
      fading = undefined
      shown.value = undefined
      done()
    }
    if (immediate || !shown.value) return finish()
    fading = done
    timer = setTimeout(finish, FADE_TIME)
  }

  const hideLoading = ({ resolve }: FeedbackRequest) => closeLoading(() => resolve(success('hideLoading')))
  const forceHideLoading = () => closeLoading(() => {})

  return { shown, open, showLoading, hideLoading, forceHideLoading, dispose: () => closeLoading(() => {}, true) }
}
