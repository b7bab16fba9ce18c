import { assertSecureValue, getRefreshToken, normalizeSecureValue, removeRefreshToken, setRefreshToken } from '@/native/secure-storage'
import { log, now, phone, type HttpMethod } from '@/phone'
import { useAuthStore, type UserInfo } from '@/stores/auth'

import { createRequestError, sendToBackend } from './backend'
import { forgetPending, oncePending } from './pending'
import { getPlatformFamily, type PlatformFamily } from './platform'

/** What a sign-in or a refresh answers. */
export interface LoginSessionGrant {
  token: string
  refreshToken: string
  sessionMode?: string
  accessTokenExpiresAt?: string | number
  user?: UserInfo
}

export interface RestoreResult {
  restored: boolean
  mode?: 'strict'
  error?: unknown
}

const STRICT_SESSION_PLATFORMS = new Set<PlatformFamily>(['android', 'ios', 'harmony', 'miniapp'])
const SECURE_STORAGE_PLATFORMS = new Set<PlatformFamily>(['android', 'ios', 'harmony'])
const LEGACY_SESSION_KEYS = ['auth', 'pet:access_token', 'pet:refresh_token']
const RENEW_BEFORE = 60_000
const REFRESH = 'access-token-refresh'

/** Codes that end a session when a refresh fails with them. */
export const TERMINAL_SESSION_ERRORS: ReadonlySet<string> = new Set([
  'INVALID_REFRESH_TOKEN',
  'REFRESH_TOKEN_REPLAYED',
  'SESSION_NOT_FOUND',
  'SESSION_REVOKED',
  'SESSION_EXPIRED',
  'SESSION_DEVICE_MISMATCH',
  'USER_UNAVAILABLE',
])

const memory = { token: '', expiresAt: 0, refreshToken: '' }
/** Counts the sign-outs: work that began before one must not sign anybody in. */
let signOuts = 0
let slot: Promise<unknown> = Promise.resolve()

export let sessionRestorePromise: Promise<RestoreResult> | undefined
export let sessionRestoreDone = false

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
const codeOf = (error: unknown) => (typeof error === 'object' && error && 'code' in error ? String(error.code) : '')
const sessionError = (code: string, message: string) => createRequestError(message, { code, statusCode: 401 })

/** The plain road to the backend that the session itself takes: no token, no retry, nothing shown. */
export async function sessionRequest<Data>({
  url,
  method = 'POST',
  data = {},
  headers = {},
}: {
  url: string
  method?: HttpMethod
  data?: object
  headers?: Record<string, string>
}): Promise<Data> {
  const { succeeded, body, statusCode } = await sendToBackend(method, url, data, headers)
  if (succeeded) return body.data as Data
  throw createRequestError(body.message, { code: body.code, statusCode, data: body.data })
}

/** Takes a sign-in's answer; nothing is stored when the answer breaks the rules. */
export async function applyLoginSession(
  grant: LoginSessionGrant,
  options: { userInfo?: UserInfo | null } = {},
): Promise<LoginSessionGrant> {
  const token = text(grant?.token)
  const refreshToken = text(grant?.refreshToken)
  if (!token) throw new Error('LOGIN_RESPONSE_MISSING_TOKEN')
  if (grant.sessionMode !== 'strict' || !refreshToken) throw new Error('STRICT_SESSION_REQUIRED')
  const checked = { ...grant, token, refreshToken }
  await applyStrictSession(checked)
  if ('userInfo' in options) useAuthStore().setUserInfo(options.userInfo ?? null)
  return checked
}

export async function applyStrictSession(grant: LoginSessionGrant): Promise<true> {
  const token = text(grant.token)
  const refreshToken = text(grant.refreshToken)
  if (!token || !refreshToken) throw new Error('STRICT_SESSION_RESPONSE_INVALID')
  const before = signOuts
  await storeRefreshToken(refreshToken)
  if (before !== signOuts) throw createRequestError('登录状态已变化', { code: 'SESSION_CHANGED' })
  removeLegacyKeys()
  const store = useAuthStore()
  store.setSessionMode('strict')
  const expiresAt = new Date(grant.accessTokenExpiresAt ?? NaN).getTime()
  Object.assign(memory, { token, expiresAt: Number.isNaN(expiresAt) ? 0 : expiresAt })
  store.setToken(token)
  return true
}

/** The secure store's slot is written, read and emptied in the order in which it was asked. */
function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
  const done = slot.then(run)
  slot = done.catch(() => {})
  return done
}

async function storeRefreshToken(refreshToken: string) {
  const family = getPlatformFamily()
  if (SECURE_STORAGE_PLATFORMS.has(family)) {
    assertSecureValue(refreshToken)
    await inTurn(() => setRefreshToken(refreshToken))
  } else if (family === 'miniapp') {
    removeKey('pet:refresh_token')
    memory.refreshToken = refreshToken
  }
}

export async function getStoredRefreshToken(): Promise<string> {
  const family = getPlatformFamily()
  if (SECURE_STORAGE_PLATFORMS.has(family)) return text(normalizeSecureValue(await inTurn(getRefreshToken)))
  if (family !== 'miniapp') return ''
  removeKey('pet:refresh_token')
  return memory.refreshToken
}

async function clearStoredRefreshToken() {
  const family = getPlatformFamily()
  if (SECURE_STORAGE_PLATFORMS.has(family)) await inTurn(removeRefreshToken)
  else if (family === 'miniapp') {
    memory.refreshToken = ''
    removeKey('pet:refresh_token')
  }
}

export async function requestTokenRefresh(refreshToken: string): Promise<LoginSessionGrant> {
  const known = text(refreshToken)
  if (!known) throw sessionError('INVALID_REFRESH_TOKEN', '登录已失效，请重新登录')
  const grant = await sessionRequest<LoginSessionGrant>({ url: '/user/token/refresh', data: { refreshToken: known } })
  if (!text(grant?.token) || !text(grant?.refreshToken)) throw sessionError('INVALID_REFRESH_TOKEN', '刷新会话失败')
  return { ...grant, sessionMode: grant.sessionMode || 'strict' }
}

/** A valid access token; whoever needs a new one while it is on its way shares it. */
export async function getAccessToken({ force = false, suppressLogout = false } = {}): Promise<string> {
  const store = useAuthStore()
  if (!STRICT_SESSION_PLATFORMS.has(getPlatformFamily()) || store.sessionMode !== 'strict') return store.token
  if (!force && memory.token && memory.expiresAt && now() < memory.expiresAt - RENEW_BEFORE) return memory.token
  return oncePending(REFRESH, () => refreshAccessToken(suppressLogout))
}

async function refreshAccessToken(suppressLogout: boolean): Promise<string> {
  const before = signOuts
  try {
    const grant = await requestTokenRefresh(await getStoredRefreshToken())
    if (before !== signOuts) throw createRequestError('登录状态已变化', { code: 'SESSION_CHANGED' })
    await applyStrictSession(grant)
    return memory.token
  } catch (error) {
    // The session that this refresh was for has ended: its failure must not end the next one.
    if (before !== signOuts) throw createRequestError('登录状态已变化', { code: 'SESSION_CHANGED' })
    if (!suppressLogout && TERMINAL_SESSION_ERRORS.has(codeOf(error))) await clearSession()
    throw error
  }
}

/** The token for a request, or empty text when nobody is signed in. */
export async function resolveAuthToken({ forceRefresh = false } = {}): Promise<string> {
  await ensureSessionRestored()
  const store = useAuthStore()
  if (!store.token) return ''
  if (STRICT_SESSION_PLATFORMS.has(getPlatformFamily()) && store.sessionMode === 'strict') return getAccessToken({ force: forceRefresh })
  memory.token = store.token
  return memory.token
}

/** The token at hand, for roads that must never wait. */
export const peekAccessToken = (): string => useAuthStore().token || memory.token

/** Signs out on this phone. */
export async function clearSession({ emitEvents = true } = {}): Promise<void> {
  signOuts += 1
  forgetPending(REFRESH)
  removeLegacyKeys()
  Object.assign(memory, { token: '', expiresAt: 0 })
  await clearStoredRefreshToken().catch((error: unknown) => log.warn('clear stored refresh token failed', error))
  useAuthStore().clearAuthState({ emitEvents })
}

/** Brings the last session back, once in a run; every request waits for it. */
export function ensureSessionRestored(): Promise<RestoreResult> {
  sessionRestorePromise ??= restoreSession()
    .catch((error: unknown): RestoreResult => {
      log.warn('restore session failed', error)
      return { restored: false, error }
    })
    .finally(() => {
      sessionRestoreDone = true
    })
  return sessionRestorePromise
}

async function restoreSession(): Promise<RestoreResult> {
  const store = useAuthStore()
  const hadLegacyState = LEGACY_SESSION_KEYS.some(holdsValue)
  if (hadLegacyState) removeLegacyKeys()
  const hadSession = hadLegacyState || Boolean(store.token || store.userInfo || store.sessionMode)
  const family = getPlatformFamily()

  if (family === 'miniapp') return bootstrapMiniProgram(hadSession)
  if (!SECURE_STORAGE_PLATFORMS.has(family)) {
    if (hadSession) store.clearAuthState({ emitEvents: false })
    memory.token = ''
    return { restored: false, mode: 'strict' }
  }

  const refreshToken = await getStoredRefreshToken().catch((error: unknown) => {
    log.warn('get persisted refresh token failed', error)
    return ''
  })
  if (!refreshToken) {
    if (hadSession) await clearSession({ emitEvents: false })
    return { restored: false, mode: 'strict' }
  }
  return restoredBy(async () => {
    store.setSessionMode('strict')
    await getAccessToken({ force: true, suppressLogout: true })
  })
}

async function bootstrapMiniProgram(hadSession: boolean): Promise<RestoreResult> {
  removeKey('pet:refresh_token')
  if (!hadSession) return { restored: false, mode: 'strict' }
  return restoredBy(async () => {
    const wxCode = text(await phone.miniProgram?.loginCode().catch(() => ''))
    if (!wxCode) throw sessionError('INVALID_WX_CODE', '登录已失效，请重新登录')
    const grant = await sessionRequest<LoginSessionGrant>({ url: '/user/session/bootstrap', data: { wxCode } })
    if (grant?.sessionMode !== 'strict' || !text(grant.token) || !text(grant.refreshToken)) {
      throw sessionError('INVALID_REFRESH_TOKEN', '恢复会话失败')
    }
    await applyStrictSession(grant)
    if (grant.user) useAuthStore().setUserInfo(grant.user)
  })
}

async function restoredBy(restore: () => Promise<void>): Promise<RestoreResult> {
  try {
    await restore()
    return { restored: true, mode: 'strict' }
  } catch (error) {
    await clearSession({ emitEvents: false })
    return { restored: false, mode: 'strict', error }
  }
}

function holdsValue(key: string): boolean {
  try {
    const value = phone.storage.get(key)
    return key === 'auth' ? Boolean(value) : text(value) !== ''
  } catch {
    return false
  }
}

const removeLegacyKeys = () => LEGACY_SESSION_KEYS.forEach(removeKey)

function removeKey(key: string) {
  try {
    phone.storage.remove(key)
  } catch (error) {
    log.warn(`"${key}" could not be removed`, error)
  }
}
