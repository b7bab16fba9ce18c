import { ref, shallowRef } from 'vue'

import { log, onUnload, usePage } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { isUpdatePopupBusy, subscribeUpdatePopupBusy } from '@/utils/app-update/popup'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { oncePending } from '@/utils/pending'

const SEEN_KEY = 'home_announcement_seen_version'

export interface HomeAnnouncement {
  versionKey: string
  title?: string
  content?: string
}

/** One pop-up for each announcement; while an update prompt is up, it waits. */
export function useHomeAnnouncement() {
  const home = usePage()
  const visible = ref(false)
  const current = shallowRef<HomeAnnouncement | null>(null)
  let pending: HomeAnnouncement | null = null

  function present(announcement: HomeAnnouncement) {
    current.value = announcement
    pending = isUpdatePopupBusy() ? announcement : null
    visible.value = !pending
  }

  const check = () =>
    oncePending('home-announcement', async () => {
      try {
        const answer = await apiClient.get<{ announcement?: HomeAnnouncement | null }>('/messages/announcements/popup')
        // On the next page it would be in the way; home asks again when it is back.
        if (!home.shown) return
        const announcement = answer?.announcement
        if (announcement?.versionKey && announcement.versionKey !== readStorage(SEEN_KEY)) present(announcement)
      } catch (error) {
        log.error('the announcement could not be loaded', error)
      }
    })

  /** Seen as soon as it shows, whatever the user does then. */
  const markSeen = () => writeStorage(SEEN_KEY, current.value?.versionKey)

  onUnload(
    subscribeUpdatePopupBusy(busy => {
      if (busy && visible.value) {
        pending = current.value
        visible.value = false
      } else if (!busy && pending) {
        current.value = pending
        pending = null
        visible.value = true
      }
    }),
  )
  return { visible, current, check, markSeen }
}
