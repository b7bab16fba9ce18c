import { ref } from 'vue'

import { log } from '@/phone'
import { errorText } from '@/utils/errors'

/** Why brands of food didn't come, where the backend has words for it. */
export function useFailureText() {
  const failure = ref('')
  function noteFailure(error: unknown) {
    log.error('brands of food could not be loaded', error)
    failure.value = errorText(error, '', ['message'])
  }
  return { failure, noteFailure }
}
