import { ref, shallowRef } from 'vue'

import { drawn, failure } from '@/phone'
import type { FeedbackRequest, NormalLoading } from '@/utils/device/feedback'

const FADE_TIME = 180

/** The loading overlay of a page. It doesn't count: one hide closes it, however many shows came before. */
export function useLoading() {
  /** What is in the view, also while it fades. */
  const shown = shallowRef<NormalLoading>()
  const open = ref(false)
  /** Each show and each close begins a new one, which makes what is late for an older one harmless. */
  let session = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function startSession() {
    clearTimeout(timer)
    session += 1
    return session
  }

  async function showLoading({ options, resolve }: Extract<FeedbackRequest, { type: 'loading' }>) {
    const current = startSession()
    shown.value = options
    await drawn()
    if (current === session) {
      open.value = true
      if (options.timeoutMs > 0) timer = setTimeout(forceHideLoading, options.timeoutMs)
    }
    resolve(failure('showLoading:ok'))
  }

  function closeLoading(done: () => void, immediate = false) {
    startSession()
    open.value = false
    const finish = () => {
      shown.value = undefined
      done()
    }
    if (immediate || !shown.value) finish()
    else timer = setTimeout(finish, FADE_TIME)
  }

  const hideLoading = ({ resolve }: FeedbackRequest) => closeLoading(() => resolve(failure('hideLoading:ok')))
  const forceHideLoading = () => closeLoading(() => {})

  return { shown, open, showLoading, hideLoading, forceHideLoading, dispose: () => closeLoading(() => {}, true) }
}
