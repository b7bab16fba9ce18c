import { livingPages, topPage, words, type HttpMethod } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { wasRefused } from '@/utils/errors'
import { isOnLoginPage, openSignIn, promptLoginExpired } from '@/utils/page/sign-in'
import { fieldsOf } from '@/utils/record'

import { ACCOUNT_BLOCKED_MESSAGE_PATTERN, redirectToBlockedPage, USER_DISABLED } from './account-blocked'
import { createRequestError, sendToBackend, type ApiEnvelope, type BackendAnswer } from './backend'
import {
  clearSession,
  currentSession,
  ensureSessionRestored,
  getAccessToken,
  resolveAuthToken,
  SESSION_CHANGED,
  sessionChanged,
} from './session'
import { writeOnce } from './write-once'

export { createRequestError, type ApiEnvelope, type RequestError } from './backend'

interface CallOptions {
  /** Shows nothing of a failure; the caller tells of it. A function is asked once it has failed. */
  silentError?: boolean | (() => boolean)
  /** It says how things shall stand, so doing it twice does no harm and the last one counts: it needs no key. */
  repeatable?: boolean
  /** A write needs its answer: its failure is news also once the page is closed. */
  forWrite?: boolean
}

const LOADING_DELAY = 1000

const LOGIN_REQUIRED_FOR_MORE = new Map([
  ['COMMUNITY_LOGIN_REQUIRED_FOR_MORE', '登录后查看更多社区内容'],
  ['ADOPTION_LOGIN_REQUIRED_FOR_MORE', '登录后查看更多领养内容'],
])

const isAuthEndpoint = (path: string) => /^\/user\/(login|token\/refresh)(\/|$)/.test(path)

const isSilent = ({ silentError = false }: CallOptions) => (typeof silentError === 'function' ? silentError() : silentError)

async function sendRequest<Data>(method: HttpMethod, path: string, data: object, showLoading: boolean, given: CallOptions): Promise<Data> {
  const page = topPage()
  // What a page wanted to read is no news once it is closed.
  const isLeft = () => method === 'GET' && !given.forWrite && page !== undefined && !livingPages().includes(page)
  const options = { ...given, silentError: () => isSilent(given) || isLeft() }
  const endLoading = showLoading ? loadingSoon() : undefined
  try {
    return (await performRequest(method, path, data, options)) as Data
  } catch (error) {
    // Not marked itself: whoever waited for the same token has the same error.
    if (isLeft()) throw { message: words(error), ...fieldsOf(error), handled: true }
    const { handled, statusCode } = fieldsOf(error)
    if (!handled && !statusCode && !isSilent(options)) void showAppToast({ title: '网络错误', type: 'error', icon: 'none' })
    throw error
  } finally {
    endLoading?.()
  }
}

/**
 * Shows the overlay for what takes long, on the page that asked and on no other, and not where the page itself says that
 * it loads. Answers how to end it.
 */
function loadingSoon(): () => void {
  const page = topPage()
  let shown = false
  const timer = setTimeout(() => {
    shown = topPage() === page && ![...(page?.loadingSigns ?? [])].some(shows => shows())
    if (shown) void showAppLoading({ title: '加载中...' })
  }, LOADING_DELAY)
  return () => {
    clearTimeout(timer)
    if (shown && topPage() === page) void hideAppLoading()
  }
}

async function performRequest(method: HttpMethod, path: string, data: object, options: CallOptions, isRetry = false): Promise<unknown> {
  await ensureSessionRestored()
  const token = isAuthEndpoint(path) ? '' : await resolveAuthToken()
  const session = currentSession()
  const send = method === 'GET' || options.repeatable ? sendToBackend : writeOnce
  const answer = await send(method, path, data, token ? { Authorization: `Bearer ${token}` } : {})
  // What was answered to somebody who has signed out since is not for whoever is here now.
  const isLate = session !== currentSession()

  if (answer.statusCode === 401) {
    const again = !isLate && (await handleUnauthorized(path, token !== '', !isRetry))
    if (again) return performRequest(method, path, data, options, true)
    throw createUnauthorizedError(answer.body, isLate)
  }
  if (isLate && (token || !answer.succeeded)) throw sessionChanged()
  if (answer.succeeded) return answer.body.data
  if (isAccountDisabledAnswer(answer)) {
    void redirectToBlockedPage({ reset: !isAuthEndpoint(path) })
    throw { ...answer.body, statusCode: answer.statusCode, handled: true, code: answer.body.code || USER_DISABLED }
  }

  const { code, message } = answer.body
  const details = { code, statusCode: answer.statusCode, data: answer.body.data }
  const guestLimit = answer.statusCode === 403 && LOGIN_REQUIRED_FOR_MORE.get(code ?? '')
  if (guestLimit) {
    if (!isSilent(options)) await showLoginRequiredModal(message || guestLimit)
    throw createRequestError(message || guestLimit, { ...details, handled: true })
  }
  if (!isSilent(options)) void showRequestErrorModal(message || '请求失败')
  throw createRequestError(message, details)
}

const createUnauthorizedError = ({ message, code, data }: ApiEnvelope, handled: boolean) =>
  createRequestError(message || '登录已失效，请重新登录', { code: code || 'UNAUTHORIZED', statusCode: 401, data, handled })

function isAccountDisabledAnswer({ statusCode, body }: BackendAnswer): boolean {
  const code = String(body.code ?? '')
    .trim()
    .toUpperCase()
  return code === USER_DISABLED || (statusCode === 403 && ACCOUNT_BLOCKED_MESSAGE_PATTERN.test(String(body.message ?? '')))
}

/** True when the request may be sent once more with a new token; else the session has ended. */
async function handleUnauthorized(path: string, hadToken: boolean, mayRetry: boolean): Promise<boolean> {
  if (isAuthEndpoint(path)) return false
  if (hadToken && mayRetry && useAuthStore().sessionMode === 'strict') {
    try {
      if (await getAccessToken({ force: true })) return true
    } catch (error) {
      const { code, statusCode } = fieldsOf(error)
      // A refresh without an answer, or with a gateway's, says nothing of the session.
      const isVerdict = statusCode === 401 || wasRefused(error)
      if (code === SESSION_CHANGED || (!isVerdict && useAuthStore().token)) throw error
    }
  }
  if (hadToken) await clearSession()
  promptLoginExpired()
  return false
}

let loginRequired: Promise<void> | undefined

/** One modal however many callers met the guest limit; all of them go on when it closes. */
function showLoginRequiredModal(content: string): Promise<void> {
  loginRequired ??= showAppModal({ title: '查看更多内容', content, confirmText: '去登录', cancelText: '稍后' })
    .then(({ confirm }) => {
      if (confirm && !isOnLoginPage()) void openSignIn()
    })
    .catch(() => {})
    .finally(() => (loginRequired = undefined))
  return loginRequired
}

let errorShown = false

async function showRequestErrorModal(content: string) {
  if (errorShown) return
  errorShown = true
  await showAppModal({ title: '错误', content, showCancel: false, confirmText: '知道了' }).catch(() => {})
  errorShown = false
}

const operation =
  (method: HttpMethod) =>
  <Data = unknown>(path: string, data: object = {}, showLoading = false, options: CallOptions = {}): Promise<Data> =>
    sendRequest<Data>(method, path, data, showLoading, options)

const del = operation('DELETE')

/** The one road of every page to the backend; it tells the user of the failures that concern the whole app. */
export const apiClient = {
  get: operation('GET'),
  post: operation('POST'),
  put: operation('PUT'),
  patch: operation('PATCH'),
  del,
  delete: del,
}
