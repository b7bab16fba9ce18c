import { assertSecureValue, getRefreshToken, normalizeSecureValue, removeRefreshToken, setRefreshToken } from '@/native/secure-storage'
import { log, now, phone, type HttpMethod } from '@/phone'
import { useAuthStore, type UserInfo } from '@/stores/auth'
import { momentOf } from '@/utils/dates'
import { getPlatformFamily, type PlatformFamily } from '@/utils/device/platform'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { promptLoginExpired } from '@/utils/page/sign-in'
import { forgetPending, oncePending, pendingDone } from '@/utils/pending'
import { fieldsOf, isRecord } from '@/utils/record'

import { createRequestError, sendToBackend } from './backend'

/** What a sign-in or a refresh answers. */
export interface LoginSessionGrant {
  token: string
  refreshToken: string
  sessionMode?: string
  accessTokenExpiresAt?: string | number
  user?: UserInfo
}

interface RestoreResult {
  restored: boolean
  mode?: 'strict'
  error?: unknown
}

const STRICT_SESSION_PLATFORMS = new Set<PlatformFamily>(['android', 'ios', 'harmony', 'miniapp'])
const SECURE_STORAGE_PLATFORMS = new Set<PlatformFamily>(['android', 'ios', 'harmony'])
const LEGACY_SESSION_KEYS = ['auth', 'pet:access_token', 'pet:refresh_token']
/** Set while the key store still holds the token of a session that has ended. */
const LEFT_TOKEN_KEY = 'pet:session_ended'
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
export const SESSION_CHANGED = 'SESSION_CHANGED'

const memory = { token: '', expiresAt: 0, refreshToken: '' }
let sessionNumber = 0
let slotFree: Promise<unknown> = Promise.resolve()

export let sessionRestorePromise: Promise<RestoreResult> | undefined
export let sessionRestoreDone = false

/** Another number whenever a session begins or ends: what started before that must not touch the one that follows. */
export const currentSession = () => sessionNumber

export function turnSession() {
  sessionNumber += 1
  forgetPending(REFRESH)
}

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
const sessionError = (code: string, message: string) => Object.assign(new Error(message), { code })

/** How work fails that was under way when its session ended. It counts as told: whoever signs out knows it. */
export const sessionChanged = () => Object.assign(sessionError(SESSION_CHANGED, '登录状态已变化'), { handled: true })

const isStrict = () => STRICT_SESSION_PLATFORMS.has(getPlatformFamily()) && useAuthStore().sessionMode === 'strict'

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
  turnSession()
  await applyStrictSession(checked)
  if ('userInfo' in options) useAuthStore().setUserInfo(options.userInfo ?? null)
  return checked
}

export async function applyStrictSession(grant: LoginSessionGrant): Promise<true> {
  const token = text(grant.token)
  const refreshToken = text(grant.refreshToken)
  if (!token || !refreshToken) throw new Error('STRICT_SESSION_RESPONSE_INVALID')
  const session = sessionNumber
  await storeRefreshToken(refreshToken)
  if (session !== sessionNumber) throw sessionChanged()

  removeLegacyKeys()
  const store = useAuthStore()
  store.setSessionMode('strict')
  memory.token = token
  memory.expiresAt = momentOf(grant.accessTokenExpiresAt) || 0
  store.setToken(token)
  return true
}

/** The secure store's slot is written, read and emptied in the order in which it was asked. */
function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
  const done = slotFree.then(run)
  slotFree = done.catch(() => {})
  return done
}

async function storeRefreshToken(refreshToken: string) {
  const family = getPlatformFamily()
  if (SECURE_STORAGE_PLATFORMS.has(family)) {
    assertSecureValue(refreshToken)
    await inTurn(() => setRefreshToken(refreshToken))
    removeStorage(LEFT_TOKEN_KEY)
  } else if (family === 'miniapp') {
    memory.refreshToken = refreshToken
  }
}

/** The session's refresh token, for whoever keeps it: never one that a running refresh is just spending. */
export async function getStoredRefreshToken(): Promise<string> {
  await pendingDone(REFRESH)
  return readRefreshToken()
}

async function readRefreshToken(): Promise<string> {
  if (!SECURE_STORAGE_PLATFORMS.has(getPlatformFamily())) return memory.refreshToken
  return text(normalizeSecureValue(await inTurn(getRefreshToken)))
}

async function clearStoredRefreshToken() {
  memory.refreshToken = ''
  if (!SECURE_STORAGE_PLATFORMS.has(getPlatformFamily())) return
  try {
    await inTurn(removeRefreshToken)
    removeStorage(LEFT_TOKEN_KEY)
  } catch (error) {
    log.warn('clear stored refresh token failed', error)
    // Or the next start would sign in again whoever has signed out.
    writeStorage(LEFT_TOKEN_KEY, true)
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
  if (!isStrict()) return useAuthStore().token
  if (!force && memory.token && now() < memory.expiresAt - RENEW_BEFORE) return memory.token
  return oncePending(REFRESH, () => refreshAccessToken(suppressLogout))
}

async function refreshAccessToken(suppressLogout: boolean): Promise<string> {
  const session = sessionNumber
  const hasEnded = () => session !== sessionNumber || !isStrict()
  try {
    const grant = await requestTokenRefresh(await readRefreshToken())
    if (!hasEnded()) await applyStrictSession(grant)
  } catch (error) {
    if (!hasEnded()) {
      if (!suppressLogout && TERMINAL_SESSION_ERRORS.has(String(fieldsOf(error).code))) {
        await clearSession()
        promptLoginExpired()
      }
      throw error
    }
  }
  if (hasEnded()) throw sessionChanged()
  return memory.token
}

/** The token for a request, or empty text when nobody is signed in. */
export async function resolveAuthToken({ forceRefresh = false } = {}): Promise<string> {
  await ensureSessionRestored()
  const { token } = useAuthStore()
  if (token && isStrict()) return getAccessToken({ force: forceRefresh })
  if (token) memory.token = token
  return token
}

/** The token at hand, for roads that must never wait. */
export const peekAccessToken = (): string => useAuthStore().token || memory.token

/**
 * Signs out on this phone. The store goes first: a request that starts while the key store is still
 * being emptied goes out as a guest's.
 */
export async function clearSession({ emitEvents = true } = {}): Promise<void> {
  turnSession()
  removeLegacyKeys()
  forgetMemoryAccessToken()
  useAuthStore().clearAuthState({ emitEvents })
  await clearStoredRefreshToken()
}

/** Signs out and answers the session's refresh token, which no request can have spent. */
export async function leaveSession(): Promise<string> {
  await pendingDone(REFRESH)
  const refreshToken = readRefreshToken().catch((error: unknown) => {
    log.warn('the refresh token of a session that ends could not be read', error)
    return ''
  })
  await clearSession()
  return refreshToken
}

function forgetMemoryAccessToken() {
  memory.token = ''
  memory.expiresAt = 0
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

/** The store writes its record back also when it is empty. */
const holdsSession = (stored: unknown) =>
  isRecord(stored) ? Boolean(stored.userInfo || stored.sessionMode || stored.token) : Boolean(stored)

async function restoreSession(): Promise<RestoreResult> {
  const store = useAuthStore()
  const hadLegacyState = LEGACY_SESSION_KEYS.some(key => holdsSession(readStorage(key)))
  if (hadLegacyState) {
    removeLegacyKeys()
    // An app that is closed while it still restores must find its user and pets again.
    store.$persist()
  }
  const hadSession = hadLegacyState || Boolean(store.token || store.userInfo || store.sessionMode)
  const family = getPlatformFamily()
  if (family === 'miniapp') return hadSession ? restoredBy(bootstrapMiniProgram) : NOT_RESTORED
  if (!SECURE_STORAGE_PLATFORMS.has(family)) {
    if (hadSession) store.clearAuthState({ emitEvents: false })
    forgetMemoryAccessToken()
    return NOT_RESTORED
  }

  if (readStorage(LEFT_TOKEN_KEY)) await clearStoredRefreshToken()
  const refreshToken = readStorage(LEFT_TOKEN_KEY)
    ? ''
    : await readRefreshToken().catch((error: unknown) => {
        log.warn('get persisted refresh token failed', error)
        return ''
      })
  if (refreshToken) {
    return restoredBy(async () => {
      store.setSessionMode('strict')
      await getAccessToken({ force: true, suppressLogout: true })
    })
  }
  if (hadSession) await clearSession({ emitEvents: false })
  return NOT_RESTORED
}

const NOT_RESTORED: RestoreResult = { restored: false, mode: 'strict' }

async function restoredBy(restore: () => Promise<void>): Promise<RestoreResult> {
  try {
    await restore()
    return { restored: true, mode: 'strict' }
  } catch (error) {
    await clearSession({ emitEvents: false })
    return { ...NOT_RESTORED, error }
  }
}

async function bootstrapMiniProgram() {
  const wxCode = text(await phone.miniProgram?.loginCode().catch(() => ''))
  if (!wxCode) throw sessionError('INVALID_WX_CODE', '登录已失效，请重新登录')
  const grant = await sessionRequest<LoginSessionGrant>({ url: '/user/session/bootstrap', data: { wxCode } })
  if (grant?.sessionMode !== 'strict' || !text(grant.token) || !text(grant.refreshToken)) {
    throw sessionError('INVALID_REFRESH_TOKEN', '恢复会话失败')
  }
  await applyStrictSession(grant)
  if (grant.user) useAuthStore().setUserInfo(grant.user)
}

const removeLegacyKeys = () => LEGACY_SESSION_KEYS.forEach(removeStorage)
