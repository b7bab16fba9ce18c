import { computed } from 'vue'

import { phone } from '@/phone'

/** For what gets older while it is on screen: made anew with every beat, and drawn anew only when it says something else. */
export const keptFresh = <Value>(make: () => Value) =>
  computed(() => {
    void phone.chat.heartbeat
    return make()
  })
