/*
 * Asks the backend to assign a service agent and then opens the chat page with that agent's id.
 * Someone without user info is first asked to sign in, unless the caller turns that off or handles
 * it differently. A failed request is logged, shown as a toast and returned as an outcome, so
 * callers check `ok` and `reason` instead of catching it.
 */
import { log, navigateTo } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { withQuery } from '@/utils/paths'

interface Options {
  requireLogin?: boolean
  /** In place of the question whether to sign in. */
  onRequireLogin?(): void
  showLoading?: boolean
  loadingText?: string
}

type Outcome = { ok: true; agentId: number | string } | { ok: false; reason: 'login_required' | 'no_agent' | 'error'; error?: unknown }

async function askForSignIn() {
  const { confirm } = await showAppModal({
    title: '请先登录',
    content: '登录后即可联系在线客服',
    confirmText: '去登录',
    cancelText: '稍后再说',
  })
  if (confirm) void navigateTo('/pages/login/index')
}

/** Opens a chat with an agent that the service assigns. */
export async function openCustomerServiceChat({
  requireLogin = true,
  onRequireLogin = askForSignIn,
  showLoading = true,
  loadingText = '接入客服...',
}: Options = {}): Promise<Outcome> {
  if (requireLogin && !useAuthStore().userInfo) {
    // Not awaited: the caller gets `login_required` while the question may still be open.
    void onRequireLogin()
    return { ok: false, reason: 'login_required' }
  }
  if (showLoading) void showAppLoading({ title: loadingText })
  try {
    const answer = await apiClient.post<{ agentId?: number | string; agent?: { id?: number | string } } | undefined>(
      '/customer-service/assign',
    )
    // The id may come at the top level or inside `agent`. An id of 0 or an empty one counts as no
    // agent.
    const agentId = answer?.agentId || answer?.agent?.id
    if (!agentId) {
      void showAppToast({ title: '暂无可用客服', type: 'warning' })
      return { ok: false, reason: 'no_agent' }
    }
    // Not awaited either, so `ok` means that an agent was assigned, not that the chat page has
    // opened.
    void navigateTo(withQuery('/pages/im/chat', { user_id: agentId }))
    return { ok: true, agentId }
  } catch (error) {
    log.error('接入客服失败:', error)
    void showAppToast({ title: '接入客服失败', type: 'error' })
    return { ok: false, reason: 'error', error }
  } finally {
    // Runs after the returns above too, so the indicator goes away with or without an agent and
    // after an error.
    if (showLoading) void hideAppLoading()
  }
}
