import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppModal } from '@/utils/device/feedback'
import { readStorage, removeStorage } from '@/utils/device/storage'
import { errorText, wasRefused } from '@/utils/errors'
import { oncePending } from '@/utils/pending'
import { fieldsOf, isRecord } from '@/utils/record'
import { refreshUserInfo } from '@/utils/user/own-record'

/** The backend's own no, with a code of its own: a firewall's page has none, and a closed account says nothing of the payment. */
function isVerdict(error: unknown): boolean {
  const { code, handled } = fieldsOf(error)
  return wasRefused(error) && !handled && typeof code === 'string' && code !== 'REQUEST_FAILED'
}

/** Where a phone keeps what its user has paid and the backend has yet to hear of. */
export const receiptKey = () => `vip_apple_receipt:${useAuthStore().userInfo?.id ?? 'guest'}`

/** False as long as the backend has neither accepted nor refused what was paid; a refusal rejects, once. */
export function sendOpenReceipt(): Promise<boolean> {
  const key = receiptKey()
  return oncePending(key, () => send(key))
}

async function send(key: string): Promise<boolean> {
  const { receipt } = fieldsOf(readStorage(key))
  if (!isRecord(receipt)) return true
  try {
    await apiClient.post('/vip/orders/apple/verify', receipt, false, { silentError: true })
  } catch (error) {
    log.warn('a paid membership could not be verified', error)
    if (!isVerdict(error)) return false
    removeStorage(key)
    // Whoever has paid must hear of it, on whichever page they are.
    void showAppModal({ title: '错误', content: errorText(error, '请求失败', ['message']), showCancel: false, confirmText: '知道了' })
    throw error
  }
  removeStorage(key)
  refreshUserInfo().catch((error: unknown) => log.warn('the record of a new member could not be read', error))
  return true
}
