import { bus, log, now, reLaunch } from '@/phone'
import { useImStore } from '@/stores/im'
import { useAuthStore, type UserInfo } from '@/stores/auth'
import {
  applyLoginSession,
  getStoredRefreshToken,
  leaveSession,
  requestTokenRefresh,
  sessionRequest,
  TERMINAL_SESSION_ERRORS,
  type LoginSessionGrant,
} from '@/utils/api/session'
import { DAY, HOUR, MINUTE } from '@/utils/dates'
import { removeStorage } from '@/utils/device/storage'
import { renewPagesOfOthers } from '@/utils/page/owner'
import { oncePending } from '@/utils/pending'
import { fieldsOf } from '@/utils/record'
import { trackEvent } from '@/utils/tracker'

import {
  buildStoredAccountRecord,
  findStoredAccount,
  getStoredAccountRefreshToken,
  isAccountSwitchSupported,
  markStoredAccountNeedsReauth,
  readStoredAccountIndex,
  setStoredAccountRefreshToken,
  sortAccountsByLastUsed,
  upsertStoredAccount,
  type LoginMethod,
  type RememberedAccount,
  type UpsertOptions,
} from './remembered-accounts'

export {
  buildStoredAccountRecord,
  findStoredAccount,
  forgetRememberedAccount,
  isAccountSwitchSupported,
  markStoredAccountNeedsReauth,
  type RememberedAccount,
} from './remembered-accounts'

/** An account as the list of accounts shows it. */
export interface RememberedAccountRow extends RememberedAccount {
  isCurrent: boolean
  statusText: string
  subtitle: string
  secondaryText: string
  actionText: string
}

export interface AccountSwitchResult {
  switched: boolean
  unsupported?: true
  missing?: true
  requiresReLogin?: true
  error?: unknown
}

const HOME = '/pages/index/index'

const idOf = (user?: UserInfo | null) => String(user?.id ?? '').trim()
const currentUserId = () => idOf(useAuthStore().userInfo)

/** Remembers a user with the token of their session. */
async function keepAccount(user: UserInfo | null, refreshToken: string, options: UpsertOptions) {
  const userId = idOf(user)
  if (!isAccountSwitchSupported() || !userId || !refreshToken) return
  await setStoredAccountRefreshToken(userId, refreshToken)
  await upsertStoredAccount(buildStoredAccountRecord({ user, existingRecord: findStoredAccount(userId) }), options)
}

/**
 * Before another user takes over: signs out whoever is signed in, and keeps their way back. Both in one step, or a request
 * in between would spend the token that is kept.
 */
export async function snapshotCurrentAccount() {
  const user = useAuthStore().userInfo
  await keepAccount(user, await leaveSession(), { touchLastLoginAt: false })
}

interface Remembered {
  user?: UserInfo | null
  refreshToken?: string
  loginMethod?: LoginMethod | ''
  loginHint?: string
}

export async function rememberLoggedInAccount({ user, refreshToken, loginMethod, loginHint }: Remembered): Promise<string[]> {
  const userId = idOf(user)
  if (!isAccountSwitchSupported() || !userId) return []
  await setStoredAccountRefreshToken(userId, refreshToken)
  const existingRecord = findStoredAccount(userId)
  return upsertStoredAccount(buildStoredAccountRecord({ user, loginMethod, loginHint, existingRecord }))
}

export async function listRememberedAccounts(): Promise<RememberedAccountRow[]> {
  if (!isAccountSwitchSupported()) return []
  const user = useAuthStore().userInfo
  const current = idOf(user)
  if (current && !findStoredAccount(current)) {
    const refreshToken = await getStoredRefreshToken().catch((error: unknown) => {
      log.warn('the session’s refresh token could not be read', error)
      return ''
    })
    await keepAccount(user, refreshToken, { touchLastLoginAt: false, touchLastUsedAt: false, emitUpdate: false })
  }
  return sortAccountsByLastUsed(readStoredAccountIndex()).map(account => toRow(account, account.userId === current))
}

const STATUS_TEXTS = {
  ready: { statusText: '可直接切换', actionText: '切换' },
  reauth: { statusText: '需重新登录', actionText: '重新登录' },
}

const toRow = (account: RememberedAccount, isCurrent: boolean): RememberedAccountRow => ({
  ...account,
  isCurrent,
  ...(isCurrent ? { status: 'ready', statusText: '当前使用', actionText: '' } : STATUS_TEXTS[account.status]),
  subtitle: account.maskedPhone || `账号 ID：${account.userId}`,
  secondaryText: account.loginHint || formatLastUsedText(account.lastUsedAt),
})

export function formatLastUsedText(time: string): string {
  const usedAt = new Date(time).getTime()
  if (!(usedAt > 0)) return ''
  const passed = Math.max(now() - usedAt, MINUTE)
  if (passed < HOUR) return `${Math.floor(passed / MINUTE)} 分钟前使用`
  if (passed < DAY) return `${Math.floor(passed / HOUR)} 小时前使用`
  return passed < 30 * DAY ? `${Math.floor(passed / DAY)} 天前使用` : ''
}

/** Signs out whoever else is signed in; answers whether somebody was. */
async function makeWayFor(userId: string): Promise<boolean> {
  const current = currentUserId()
  if (!current || !userId || current === userId) return false
  await snapshotCurrentAccount()
  resetAccountScopedState()
  return true
}

export function resetAccountScopedState() {
  useImStore().$reset()
  for (const key of ['im', 'auth']) removeStorage(key)
}

/** Whoever shows something of the user reads it again. */
export function emitLoginSideEffects() {
  for (const event of ['petUpdated', 'addressUpdated', 'couponUpdated']) bus.emit(event)
  bus.emit('account-switch:updated', { reason: 'login-side-effects' })
}

/** Signs in a remembered account without a code or a password, and starts over at home. Its token serves once, so a second tap shares the switch. */
export const switchToRememberedAccount = (id: string): Promise<AccountSwitchResult> =>
  oncePending(`account-switch:${id}`, () => switchTo(id))

async function switchTo(id: string): Promise<AccountSwitchResult> {
  if (!isAccountSwitchSupported()) return { switched: false, unsupported: true }
  const account = findStoredAccount(id)
  if (!account) return { switched: false, missing: true }

  const { userId, loginMethod, loginHint } = account
  const refreshToken = await getStoredAccountRefreshToken(userId)
  if (!refreshToken) {
    await markStoredAccountNeedsReauth(userId, { loginHint: '当前账号需要重新登录' })
    return { switched: false, requiresReLogin: true }
  }

  let renewed: Awaited<ReturnType<typeof renewAccount>>
  try {
    renewed = await renewAccount(userId, refreshToken)
  } catch (error) {
    if (!TERMINAL_SESSION_ERRORS.has(String(fieldsOf(error).code))) throw error
    await markStoredAccountNeedsReauth(userId, { loginHint: '登录状态已失效，请重新登录' })
    return { switched: false, requiresReLogin: true, error }
  }

  const { grant, user } = renewed
  await makeWayFor(userId)
  await applyLoginSession(grant, { userInfo: user })
  trackEvent('login_success', { method: 'switch' })
  await rememberLoggedInAccount({ user, refreshToken: grant.refreshToken, loginMethod, loginHint })
  emitLoginSideEffects()
  await reLaunch(HOME)
  return { switched: true }
}

async function renewAccount(userId: string, refreshToken: string) {
  const grant = await requestTokenRefresh(refreshToken)
  // The old token is spent now, so the new one must be safe before anything else can fail.
  await setStoredAccountRefreshToken(userId, grant.refreshToken)
  const user = await sessionRequest<UserInfo>({ url: '/user/info', method: 'GET', headers: { Authorization: `Bearer ${grant.token}` } })
  return { grant, user }
}

interface LoginOptions {
  loginMethod: LoginMethod
  loginHint: string
  /** "account-switch" when the list of accounts asked for this sign-in. */
  returnMode?: string
}

/** The last step of every sign-in, once the backend has accepted it. */
export async function completeLogin(grant: LoginSessionGrant, { loginMethod, loginHint, returnMode }: LoginOptions) {
  const user = grant?.user
  const userId = idOf(user)
  const switchedUser = await makeWayFor(userId)
  const { refreshToken } = await applyLoginSession(grant, { userInfo: user })
  await renewPagesOfOthers()
  trackEvent('login_success')
  await rememberLoggedInAccount({ user, refreshToken, loginMethod, loginHint })
  emitLoginSideEffects()
  if (returnMode === 'account-switch') bus.emit('account-switch:login-complete', { userId })
  return { switchedUser, userId }
}
