import { randomBytes } from 'node:crypto'

import { refuse } from '../refusal'
import { DAY, MINUTE } from '../times'
import { users, type User } from './users'

const ACCESS_LIFE = 15 * MINUTE
const REFRESH_LIFE = 30 * DAY

interface Session {
  user: User
  deviceId: string
  refreshToken: string
  /** The refresh token that was spent last and the access token it brought, until that is used: the answer may have been lost. */
  unused?: { spent: string; token: string }
  expiresAt: number
  revoked?: boolean
  /** Where push messages find the phone. */
  pushClientId?: string
}

const accessTokens = new Map<string, { session: Session; expiresAt: number }>()
/** Spent tokens stay, so that one that comes back is known as a replay. */
const refreshTokens = new Map<string, Session>()

const chatTokens = new Map<string, Session>()

const newToken = () => randomBytes(24).toString('base64url')

function grant(session: Session, spent = '') {
  const token = newToken()
  const expiresAt = Date.now() + ACCESS_LIFE
  accessTokens.set(token, { session, expiresAt })
  session.unused = { spent, token }
  session.refreshToken = newToken()
  session.expiresAt = Date.now() + REFRESH_LIFE
  refreshTokens.set(session.refreshToken, session)
  return { token, refreshToken: session.refreshToken, sessionMode: 'strict', accessTokenExpiresAt: new Date(expiresAt).toISOString() }
}

export const openSession = (user: User, deviceId = '') => grant({ user, deviceId, refreshToken: '', expiresAt: 0 })

/** Each refresh token serves once. It does so again while what it brought is unused, which then serves nobody any more. */
export function renewSession(given: unknown, deviceId = '') {
  const refreshToken = String(given ?? '')
  const session = refreshTokens.get(refreshToken) ?? refuse(401, 'INVALID_REFRESH_TOKEN', '登录已失效，请重新登录')
  if (session.revoked) refuse(401, 'SESSION_REVOKED', '登录已失效，请重新登录')
  const lost = session.unused?.spent === refreshToken && session.unused.token
  if (session.refreshToken !== refreshToken && !lost) {
    session.revoked = true
    refuse(401, 'REFRESH_TOKEN_REPLAYED', '登录已失效，请重新登录')
  }
  if (session.expiresAt < Date.now()) refuse(401, 'SESSION_EXPIRED', '登录已过期，请重新登录')
  if (session.deviceId !== deviceId) refuse(401, 'SESSION_DEVICE_MISMATCH', '登录已失效，请重新登录')
  if (session.user.disabled || !users.includes(session.user)) refuse(401, 'USER_UNAVAILABLE', '账号不可用')
  if (lost) accessTokens.delete(lost)
  return grant(session, refreshToken)
}

function sessionOfToken(token: string): Session | undefined {
  const access = accessTokens.get(token)
  if (!access || access.expiresAt <= Date.now() || access.session.revoked) return undefined
  if (access.session.unused?.token === token) access.session.unused = undefined
  return access.session
}

export const userOfToken = (token: string): User | undefined => sessionOfToken(token)?.user

/** A token of the chat's own, which lasts as long as the session; nothing for an access token that doesn't count. */
export function openChatSession(accessToken: string) {
  const session = sessionOfToken(accessToken)
  if (!session || session.user.disabled) return undefined
  const token = newToken()
  chatTokens.set(token, session)
  return { user: session.user, token, tokenExpired: session.expiresAt }
}

/** Who speaks with a chat token, as long as the session lasts. */
export function userOfChatToken(token: string): User | undefined {
  const session = chatTokens.get(token)
  const lives = session && !session.revoked && session.expiresAt > Date.now() && !session.user.disabled && users.includes(session.user)
  return lives ? session.user : undefined
}

export function keepPushClient(chatToken: string, id: string) {
  const session = chatTokens.get(chatToken)
  if (session) session.pushClientId = id
}

/** Of all phones on which the user is signed in. */
export const pushClientsOf = (userId: number): string[] =>
  [...new Set(refreshTokens.values())].flatMap(({ user, revoked, pushClientId }) =>
    user.id === userId && !revoked && pushClientId ? [pushClientId] : [],
  )

/** Who signed in last on a device: a chat app that hosts mini-programs knows its user. */
export const lastUserOn = (deviceId: string): User | undefined =>
  deviceId ? [...refreshTokens.values()].findLast(session => session.deviceId === deviceId && !session.revoked)?.user : undefined

/** All of the user's; with a token only its own, and what else was left open on that device. */
export function endSessions(user: User, token?: string) {
  const asking = token && sessionOfToken(token)
  const isMeant = (session: Session) => !asking || session === asking || (session.deviceId !== '' && session.deviceId === asking.deviceId)
  for (const session of refreshTokens.values()) if (session.user === user && isMeant(session)) session.revoked = true
}
