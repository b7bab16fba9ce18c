/*
 * Remembers accounts in two places: a list of records in the phone's storage, and one refresh
 * token per account in the secure store. A change reads the list, replaces or drops an account,
 * writes the whole list back sorted by last use, and then removes the tokens that are no longer
 * wanted. After that an event tells listeners, unless the caller of an upsert or a reauth turned
 * it off. Saving a token is a separate call. Failures of either store are logged and not thrown.
 */
import { assertSecureKey, assertSecureValue, getItem, normalizeSecureValue, removeItem, setItem } from '@/native/secure-storage'
import { bus, log, now, phone } from '@/phone'
import type { UserInfo } from '@/stores/auth'
import { getPlatformFamily, isAppPlatform } from '@/utils/device/platform'
import { fieldsOf } from '@/utils/record'

import { maskPhone } from './phone'

export type LoginMethod = 'sms' | 'password'

/** An account that has signed in on this phone. */
export interface RememberedAccount {
  userId: string
  nickname: string
  avatar: string
  maskedPhone: string
  /** "ready" keeps a refresh token with which the user can come back; "reauth" has to sign in again. */
  status: 'ready' | 'reauth'
  lastLoginAt: string
  lastUsedAt: string
  loginMethod: LoginMethod | ''
  loginHint: string
}

const INDEX_KEY = 'pet:account-switch:index:v1'
/**
 * The number that an upsert makes room for; see pickAccountsToEvict.
 */
const MOST_ACCOUNTS = 3
const FAMILIES = new Set(['android', 'ios', 'harmony'])

/**
 * Makes the id 7 and the id "7" the same. Values of other types become empty, which the code below
 * treats as missing.
 */
const text = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '')
const isoTime = (value: unknown) => {
  const time = new Date(text(value))
  return Number.isNaN(time.getTime()) ? '' : time.toISOString()
}
/**
 * A missing time counts as 0, so such an account ranks as the one used longest ago.
 */
const timeOf = (iso: string) => (iso ? new Date(iso).getTime() : 0)
const rightNow = () => new Date(now()).toISOString()

const announce = (reason: 'upsert' | 'remove' | 'reauth', userId: string) => bus.emit('account-switch:updated', { reason, userId })

/** Only phones that keep secrets remember accounts. */
export const isAccountSwitchSupported = () => isAppPlatform() && FAMILIES.has(getPlatformFamily())

/**
 * Takes exactly 11 digits once spaces are gone: "138 0000 0001" gives "138****0001". Anything
 * else, even a number that is already masked, gives an empty text.
 */
export function maskAccountPhone(phoneNumber: unknown): string {
  const digits = text(phoneNumber).replace(/\s/g, '')
  return /^\d{11}$/.test(digits) ? maskPhone(digits) : ''
}

/**
 * Brings any input into the full shape of a record, or gives null without an id. A status other
 * than "reauth" becomes "ready", and an unknown login method becomes empty. `maskedPhone` is taken
 * as it is, so masking has to happen before.
 */
export function normalizeAccountRecord(raw: unknown): RememberedAccount | null {
  const record = fieldsOf(raw)
  const userId = text(record.userId) || text(record.id)
  if (!userId) return null
  const method = text(record.loginMethod).toLowerCase()
  return {
    userId,
    nickname: text(record.nickname),
    avatar: text(record.avatar),
    maskedPhone: text(record.maskedPhone),
    status: record.status === 'reauth' ? 'reauth' : 'ready',
    lastLoginAt: isoTime(record.lastLoginAt),
    lastUsedAt: isoTime(record.lastUsedAt),
    loginMethod: method === 'sms' || method === 'password' ? method : '',
    loginHint: text(record.loginHint),
  }
}

const normalizeAll = (list: readonly unknown[]) => list.map(normalizeAccountRecord).filter(account => account !== null)

/**
 * Sorts a copy, because sort would reorder the caller's array.
 */
export const sortAccountsByLastUsed = (accounts: readonly RememberedAccount[]) =>
  [...accounts].sort((a, b) => timeOf(b.lastUsedAt) - timeOf(a.lastUsedAt))

export function readStoredAccountIndex(): RememberedAccount[] {
  try {
    // The stored value may be JSON text or an already parsed list. Broken JSON, or a value that
    // has no `map`, ends in the catch and reads as an empty list.
    const stored = phone.storage.get(INDEX_KEY) || []
    return normalizeAll((typeof stored === 'string' ? JSON.parse(stored) : stored) as unknown[])
  } catch (error) {
    log.warn('readStoredAccountIndex failed', error)
    return []
  }
}

/**
 * Returns the normalized list even when writing failed, so the result doesn't prove that it was
 * saved. An empty list removes the key.
 */
export function writeStoredAccountIndex(accounts: readonly RememberedAccount[]): RememberedAccount[] {
  const list = normalizeAll(accounts)
  try {
    if (list.length) phone.storage.set(INDEX_KEY, JSON.stringify(list))
    else phone.storage.remove(INDEX_KEY)
  } catch (error) {
    log.warn('writeStoredAccountIndex failed', error)
  }
  return list
}

const others = (userId: string) => readStoredAccountIndex().filter(account => account.userId !== userId)

export const findStoredAccount = (userId: unknown) => readStoredAccountIndex().find(account => account.userId === text(userId)) ?? null

/**
 * The prefix takes 12 of the 64 characters, which leaves 52 for the id. Changing this form would
 * leave tokens that are already stored out of reach.
 */
const accountRefreshTokenKey = (userId: string) => `pet:acct:rt:${userId}`.slice(0, 64)

/** Does something with an account's slot in the key store; without one, or when that fails, there is no answer. */
async function withTokenSlot<Result>(operation: string, userId: unknown, run: (key: string) => Promise<Result>) {
  const id = text(userId)
  // Callers can't tell this undefined from that of a failed operation.
  if (!id || !isAccountSwitchSupported()) return undefined
  try {
    const key = accountRefreshTokenKey(id)
    assertSecureKey(key)
    return await run(key)
  } catch (error) {
    log.warn(`${operation} failed`, error)
    return undefined
  }
}

export const getStoredAccountRefreshToken = async (userId: unknown): Promise<string> =>
  text(await withTokenSlot('getStoredAccountRefreshToken', userId, async key => normalizeSecureValue(await getItem(key))))

export async function setStoredAccountRefreshToken(userId: unknown, refreshToken: unknown) {
  // An empty token leaves the slot as it was; clearing it takes removeStoredAccountRefreshToken.
  const token = text(refreshToken)
  if (!token) return
  await withTokenSlot('setStoredAccountRefreshToken', userId, async key => {
    // Checked inside the callback, so that a refused value is logged by withTokenSlot and doesn't
    // reach the caller as an error.
    assertSecureValue(token)
    await setItem(key, token)
  })
}

export const removeStoredAccountRefreshToken = async (userId: unknown) =>
  withTokenSlot('removeStoredAccountRefreshToken', userId, removeItem)

/** Who has to make room: accounts that need a new sign-in anyway, then those that were used longest ago. */
export function pickAccountsToEvict(accounts: readonly RememberedAccount[], protectedUserIds: readonly string[]): string[] {
  // Protected accounts are spared as long as there is an unprotected one. If all are protected,
  // all become candidates, so that the list can still shrink. With four accounts one id is
  // returned, with three or fewer none.
  const free = accounts.filter(({ userId }) => !protectedUserIds.includes(userId))
  return [...(free.length ? free : accounts)]
    .sort((a, b) => Number(b.status === 'reauth') - Number(a.status === 'reauth') || timeOf(a.lastUsedAt) - timeOf(b.lastUsedAt))
    .slice(0, Math.max(0, accounts.length - MOST_ACCOUNTS))
    .map(({ userId }) => userId)
}

export interface UpsertOptions {
  /**
   * Further ids to spare when room is needed; the account being saved is added to them anyway.
   */
  protectedUserIds?: string[]
  touchLastLoginAt?: boolean
  touchLastUsedAt?: boolean
  emitUpdate?: boolean
}

/** Remembers an account; answers who had to make room for it. */
export async function upsertStoredAccount(record: unknown, options: UpsertOptions = {}): Promise<string[]> {
  const { protectedUserIds = [], touchLastLoginAt = true, touchLastUsedAt = true, emitUpdate = true } = options
  const account = normalizeAccountRecord(record)
  if (!account) return []
  const { userId } = account
  // Even with touching turned off, a missing time is filled in, so a saved record has both times.
  if (touchLastLoginAt || !account.lastLoginAt) account.lastLoginAt = rightNow()
  if (touchLastUsedAt || !account.lastUsedAt) account.lastUsedAt = rightNow()

  // The old entry with this id is left out first, so an account doesn't appear twice.
  const accounts = [...others(userId), account]
  const evicted = pickAccountsToEvict(accounts, [...protectedUserIds, userId])
  writeStoredAccountIndex(sortAccountsByLastUsed(accounts.filter(known => !evicted.includes(known.userId))))
  // withTokenSlot catches failures, so one token that can't be removed doesn't stop the others or
  // the event below.
  await Promise.all(evicted.map(removeStoredAccountRefreshToken))
  if (emitUpdate) announce('upsert', userId)
  return evicted
}

/**
 * Marks an account as one that has to sign in again, and adds it to the list if it wasn't there.
 * Returns null without an id.
 */
export async function markStoredAccountNeedsReauth(
  id: unknown,
  patch: Partial<RememberedAccount> | null = {},
  { emitUpdate = true } = {},
): Promise<RememberedAccount | null> {
  const userId = text(id)
  const stored = findStoredAccount(userId)
  // Being marked doesn't count as use: the time comes from the patch, then from the stored record,
  // and is the present only when both lack it.
  const lastUsedAt = isoTime(patch?.lastUsedAt) || stored?.lastUsedAt || rightNow()
  // Later fields win, so the patch can change the stored details but not the id or the status. A
  // field that the patch sets to undefined also replaces the stored one and ends up empty.
  const account = userId ? normalizeAccountRecord({ ...stored, ...patch, userId, status: 'reauth', lastUsedAt }) : null
  if (!account) return null
  writeStoredAccountIndex(sortAccountsByLastUsed([...others(userId), account]))
  // An account in "reauth" keeps no refresh token.
  await removeStoredAccountRefreshToken(userId)
  if (emitUpdate) announce('reauth', userId)
  return account
}

/** Drops an account and its token. */
export async function forgetRememberedAccount(id: unknown) {
  const userId = text(id)
  if (!userId || !isAccountSwitchSupported()) return
  writeStoredAccountIndex(sortAccountsByLastUsed(others(userId)))
  await removeStoredAccountRefreshToken(userId)
  // Sent even if the account wasn't in the list.
  announce('remove', userId)
}

interface RecordSource {
  user: UserInfo | null | undefined
  status?: RememberedAccount['status']
  loginMethod?: string
  loginHint?: string
  /**
   * Fills the gaps that `user` leaves, and supplies the earlier times.
   */
  existingRecord?: RememberedAccount | null
}

/** What is remembered of a user; what the user's record lacks stays as it was known. */
export function buildStoredAccountRecord({ user, status = 'ready', loginMethod, loginHint, existingRecord }: RecordSource) {
  // The id must come from `user`: `id` is cleared because normalizeAccountRecord would otherwise
  // fall back to one from the existing record. Without a user id the result is null. Times missing
  // here stay empty until upsertStoredAccount fills them in. The status isn't inherited, so a
  // "reauth" account becomes "ready" unless the caller says otherwise.
  return normalizeAccountRecord({
    ...existingRecord,
    userId: text(user?.id) || text(user?.userId),
    id: undefined,
    nickname: text(user?.nickname) || existingRecord?.nickname,
    avatar: text(user?.avatar) || existingRecord?.avatar,
    maskedPhone: maskAccountPhone(user?.phone) || existingRecord?.maskedPhone,
    loginMethod: loginMethod === 'sms' || loginMethod === 'password' ? loginMethod : existingRecord?.loginMethod,
    loginHint: text(loginHint) || existingRecord?.loginHint,
    status,
  })
}
