import { now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { forgetPending, oncePending } from '@/utils/pending'
import { fieldsOf } from '@/utils/record'

/** How the signed-in user stands with the daily check-in; further fields are kept as they came. */
export interface DailyCheckInStatus {
  /** False: check-in isn't offered. */
  available?: boolean
  login_required?: boolean
  checked_in_today?: boolean
  /** The call that answered this counted the day. */
  today_incremented?: boolean
  streak_days?: number
  total_checkin_days?: number
  /** YYYY-MM-DD */
  checkin_date?: string
  [field: string]: unknown
}

interface LoadingAnswer {
  check_in?: DailyCheckInStatus
  [field: string]: unknown
}

interface CheckInResult {
  /** No request was made. */
  skipped: boolean
  checkIn: DailyCheckInStatus
  data?: LoadingAnswer
}

const CHECK_IN_KEY_PREFIX = 'pet:check-in:daily'
const EIGHT_HOURS = 8 * 3600_000

/** Today in UTC+8, wherever the phone is. */
export const checkInDateKey = () => new Date(now() + EIGHT_HOURS).toISOString().slice(0, 10)

const checkInCacheKey = (userId: string, dateKey: string) => `${CHECK_IN_KEY_PREFIX}:${userId}:${dateKey}`

function currentCheckInUserId(): string {
  const { id, _id } = fieldsOf(useAuthStore().userInfo)
  return String(id || _id || '')
}

/** Checks the signed-in user in: asking is the check-in. Once a day is done it is answered from the phone, unless forced. */
export async function syncDailyCheckIn({ force = false } = {}): Promise<CheckInResult> {
  const dateKey = checkInDateKey()
  if (!useAuthStore().token) return { skipped: true, checkIn: guestStatus(dateKey) }

  const userId = currentCheckInUserId()
  const done = userId && !force ? storedCheckIn(userId, dateKey) : undefined
  if (done) return { skipped: true, checkIn: done }

  const running = checkInCacheKey(userId || 'pending', dateKey)
  if (force) forgetPending(running)
  return oncePending(running, () => requestCheckIn(userId, dateKey))
}

const guestStatus = (dateKey: string): DailyCheckInStatus => ({
  login_required: true,
  checked_in_today: false,
  today_incremented: false,
  streak_days: 0,
  total_checkin_days: 0,
  checkin_date: dateKey,
})

function storedCheckIn(userId: string, dateKey: string): DailyCheckInStatus | undefined {
  const stored = fieldsOf(readStorage(checkInCacheKey(userId, dateKey)))
  const checkIn: DailyCheckInStatus = fieldsOf(stored.checkIn)
  const counts = stored.dateKey === dateKey && String(stored.userId) === userId && checkIn.checked_in_today === true
  return counts ? checkIn : undefined
}

async function requestCheckIn(askedFor: string, today: string): Promise<CheckInResult> {
  const data = await apiClient.get<LoadingAnswer>('/app/loading', { include: 'checkin' })
  const checkIn = data?.check_in ?? {}
  // A fresh sign-in may learn only meanwhile who the user is.
  const userId = askedFor || currentCheckInUserId()
  const dateKey = checkIn.checkin_date || today
  const done = checkIn.available !== false && checkIn.login_required !== true && checkIn.checked_in_today === true
  if (userId && done) writeStorage(checkInCacheKey(userId, dateKey), { userId, dateKey, checkIn, syncedAt: now() })
  return { skipped: false, checkIn, data }
}
