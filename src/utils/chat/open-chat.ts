import { navigateTo } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { useImStore } from '@/stores/im'
import { showAppToast } from '@/utils/device/feedback'
import { withQuery, type QueryValue } from '@/utils/paths'

export interface PrivateChatOpenResult {
  allowed: boolean
  reason: 'login_required' | 'invalid_target' | 'self_chat' | 'exempt_user' | 'user_active'
}

export const toTrimmedId = (id: unknown) => String(id ?? '').trim()

export const isChatExemptAccount = (store: Pick<ReturnType<typeof useImStore>, 'isVerifiedAccount'> | undefined, uid: unknown) =>
  Boolean(toTrimmedId(uid) && store?.isVerifiedAccount(toTrimmedId(uid)))

export function buildPrivateChatUrl(userId: unknown, extra: Record<string, QueryValue> = {}) {
  const pairs = Object.entries({ user_id: toTrimmedId(userId), ...extra })
  return withQuery('/pages/im/chat', Object.fromEntries(pairs.filter(([, value]) => toTrimmedId(value) !== '')))
}

/** Opens the chat with somebody at once; the reason only tells the caller which case it was. */
export async function openPrivateChatWithUser(
  target: unknown,
  extra: Record<string, QueryValue> = {},
  { silent = false } = {},
): Promise<PrivateChatOpenResult> {
  const auth = useAuthStore()
  if (!auth.token) {
    if (!silent) void showAppToast({ title: '请先登录', type: 'warning' })
    return { allowed: false, reason: 'login_required' }
  }
  const targetId = toTrimmedId(target)
  if (!targetId) return { allowed: false, reason: 'invalid_target' }

  void navigateTo(buildPrivateChatUrl(targetId, extra))
  const ownId = toTrimmedId(auth.userInfo?.id)
  if (ownId === targetId) return { allowed: true, reason: 'self_chat' }
  const store = useImStore()
  await store.ensureImMetadata()
  const exempt = [ownId, targetId].some(uid => isChatExemptAccount(store, uid))
  return { allowed: true, reason: exempt ? 'exempt_user' : 'user_active' }
}
