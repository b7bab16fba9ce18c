import { log, navigateTo, topPage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { useImStore } from '@/stores/im'
import { apiClient } from '@/utils/api/client'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { openSignIn } from '@/utils/page/sign-in'
import { withQuery } from '@/utils/paths'
import { oncePending } from '@/utils/pending'

interface CustomerServiceOptions {
  requireLogin?: boolean
  /** In place of the question whether to sign in. */
  onRequireLogin?(): void
  showLoading?: boolean
  loadingText?: string
}

type CustomerServiceResult =
  { ok: true; agentId: number | string } | { ok: false; reason: 'login_required' | 'no_agent' | 'error'; error?: unknown }

export interface CustomerServiceAssignment {
  agentId?: number | string
  agent?: { id?: number | string }
}

async function askToSignIn() {
  const { confirm } = await showAppModal({
    title: '请先登录',
    content: '登录后即可联系在线客服',
    confirmText: '去登录',
    cancelText: '稍后再说',
  })
  if (confirm) void openSignIn()
}

/** Opens a chat with whoever of the staff is free. A second tap while it opens shares the first one's chat. */
export async function openCustomerServiceChat(options: CustomerServiceOptions = {}): Promise<CustomerServiceResult> {
  const { requireLogin = true, onRequireLogin = askToSignIn, showLoading = true, loadingText = '接入客服...' } = options
  const auth = useAuthStore()
  if (requireLogin && !auth.isLoggedIn && !auth.token) {
    void onRequireLogin()
    return { ok: false, reason: 'login_required' }
  }
  return oncePending('customer-service', async () => {
    if (showLoading) void showAppLoading({ title: loadingText })
    try {
      return await openWithAgent()
    } catch (error) {
      log.error('接入客服失败:', error)
      void showAppToast({ title: '接入客服失败', type: 'error' })
      return { ok: false, reason: 'error', error }
    } finally {
      if (showLoading) void hideAppLoading()
    }
  })
}

async function openWithAgent(): Promise<CustomerServiceResult> {
  const page = topPage()
  const answer = await apiClient.post<CustomerServiceAssignment | undefined>('/customer-service/assign', {})
  const agentId = answer?.agentId || answer?.agent?.id
  if (!agentId) {
    void showAppToast({ title: '暂无可用客服', type: 'warning' })
    return { ok: false, reason: 'no_agent' }
  }
  // The chat screen tells the staff from others by this list.
  void useImStore().ensureCustomerService(true)
  // Whoever has gone on meanwhile isn't called back.
  if (topPage() === page) void navigateTo(withQuery('/pages/im/chat', { user_id: agentId }))
  return { ok: true, agentId }
}
