import { area, ok } from '../http'
import type { User } from '../user/users'

interface CheckIns {
  /** The day that was counted last. */
  date: string
  streak: number
  total: number
}

const DAY = 24 * 3600_000

/** The service's day, wherever the phone is. */
const dayAgo = (days: number) => new Date(Date.now() + 8 * 3600_000 - days * DAY).toISOString().slice(0, 10)

const checkIns = new Map<User['id'], CheckIns>([
  [1, { date: dayAgo(1), streak: 6, total: 48 }],
  [2, { date: dayAgo(4), streak: 3, total: 12 }],
])

export const loading = area()

/** The app asks it at each start; asked by a signed-in user with "include=checkin" it is that user's daily check-in. */
loading.get('/app/loading', call => {
  if (call.req.query('include') !== 'checkin') return ok(call, {})
  const user = call.get('user')
  return ok(call, { check_in: user ? checkIn(user) : { ...status({ date: dayAgo(0), streak: 0, total: 0 }), login_required: true } })
})

function checkIn({ id }: User) {
  const last = checkIns.get(id) ?? { date: '', streak: 0, total: 0 }
  const incremented = last.date !== dayAgo(0)
  const latest = incremented ? { date: dayAgo(0), streak: last.date === dayAgo(1) ? last.streak + 1 : 1, total: last.total + 1 } : last
  checkIns.set(id, latest)
  return { ...status(latest), checked_in_today: true, today_incremented: incremented }
}

const status = ({ date, streak, total }: CheckIns) => ({
  available: true,
  login_required: false,
  checked_in_today: false,
  today_incremented: false,
  streak_days: streak,
  total_checkin_days: total,
  checkin_date: date,
})
