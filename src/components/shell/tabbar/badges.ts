import { ref } from 'vue'

import { log, phone } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import type { QuickAction } from './quick-actions'

const SEEN_KEY = 'quick_action_badges_seen_v1'
const MOST_KEPT = 200

function readSeenBadges(): string[] {
  try {
    const stored = phone.storage.get(SEEN_KEY)
    const keys: unknown = typeof stored === 'string' ? JSON.parse(stored) : stored
    return Array.isArray(keys) ? keys.filter(key => typeof key === 'string') : []
  } catch (error) {
    log.warn('读取快捷功能角标状态失败', error)
    return []
  }
}

/** Which badges this user still has to see. Another text or colour makes a new badge. */
export function useQuickActionBadges() {
  const auth = useAuthStore()
  const dismissed = ref(readSeenBadges())

  function getQuickActionBadgeKey(action: QuickAction): string {
    const user = auth.userInfo?.id || auth.userInfo?.user_id || 'guest'
    const identity = action.id || action.feature_item_id || action.action_value || action.title
    return [user, identity, action.badge_text, action.badge_background, action.badge_color].join('|')
  }

  return {
    loadDismissedQuickActionBadges: () => void (dismissed.value = readSeenBadges()),

    shouldShowQuickActionBadge: (action: QuickAction) =>
      action.badge_text !== '' && !(action.badge_once && dismissed.value.includes(getQuickActionBadgeKey(action))),

    dismissQuickActionBadge(action: QuickAction) {
      const key = getQuickActionBadgeKey(action)
      if (!action.badge_once || !action.badge_text || dismissed.value.includes(key)) return
      dismissed.value = [...dismissed.value, key].slice(-MOST_KEPT)
      try {
        phone.storage.set(SEEN_KEY, dismissed.value)
      } catch (error) {
        log.warn('保存快捷功能角标状态失败', error)
      }
    },
  }
}
