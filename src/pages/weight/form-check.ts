import { ref } from 'vue'

import { useScrollPage } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'

/** What keeps a form from being sent, and the field that it is about. */
export type Wrong = readonly [field: string, text: string]

export function useFormCheck() {
  const wrong = ref<Wrong>()
  const { toFirstError } = useScrollPage()

  return {
    /** What is wrong is told and brought into sight. */
    passes(found: Wrong | undefined): boolean {
      wrong.value = found
      if (!found) return true
      void showAppToast({ title: found[1], type: 'warning', icon: 'none' })
      void toFirstError()
      return false
    },
    errorOf: (field: string) => (wrong.value?.[0] === field ? wrong.value[1] : undefined),
    /** The user is at it. */
    forgive: () => void (wrong.value = undefined),
  }
}
