import { ref, shallowRef } from 'vue'

import { log, onUnload, phone } from '@/phone'
import { apiClient } from '@/utils/api-client'
import { isUpdatePopupBusy, subscribeUpdatePopupBusy } from '@/utils/app-update-popup'
import { oncePending } from '@/utils/pending'

const SEEN_KEY = 'home_announcement_seen_version'

export interface HomeAnnouncement {
  versionKey: string
  title?: string
  content?: string
}

/** One pop-up for each announcement; while an update prompt is up, it waits. */
export function useHomeAnnouncement() {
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
        const announcement = answer?.announcement
        if (announcement?.versionKey && announcement.versionKey !== seenVersion()) present(announcement)
      } catch (error) {
        log.error('the announcement could not be loaded', error)
      }
    })

  /** Seen as soon as it shows, whatever the user does then. */
  function markSeen(announcement: HomeAnnouncement | null) {
    try {
      phone.storage.set(SEEN_KEY, (announcement ?? current.value)?.versionKey)
    } catch (error) {
      log.warn('the seen announcement could not be kept', error)
    }
  }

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

function seenVersion(): unknown {
  try {
    return phone.storage.get(SEEN_KEY)
  } catch {
    return undefined
  }
}
