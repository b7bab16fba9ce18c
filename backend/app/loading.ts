import type { DailyCheckInStatus } from '../../src/utils/user/check-in'
import { area, ok } from '../http'
import { dayAt, dayBefore, today } from '../times'
import { did, timesOf } from '../user/deeds'
import { STREAK } from '../user/ladder'
import type { User } from '../user/users'

export const loading = area()

/** The app asks it at each start; asked by a signed-in user with "include=checkin" it is that user's daily check-in. */
loading.get('/app/loading', call => {
  if (call.req.query('include') !== 'checkin') return ok<object>(call, {})
  const user = call.get('user')
  return ok<{ check_in: DailyCheckInStatus }>(call, { check_in: user ? checkIn(user) : { ...status([]), login_required: true } })
})

const daysOf = (user: User) => timesOf(user, 'consecutive_check_in').map(dayAt)

function checkIn(user: User) {
  const isNew = !daysOf(user).includes(today())
  did(user, 'consecutive_check_in', today())
  return { ...status(daysOf(user)), today_incremented: isNew }
}

function status(days: string[]) {
  let streak = 0
  while (days.includes(dayBefore(streak))) streak += 1
  return {
    available: true,
    login_required: false,
    checked_in_today: streak > 0,
    today_incremented: false,
    streak_days: streak,
    total_checkin_days: days.length,
    checkin_date: today(),
    streak_reward: { goal_days: Math.ceil(Math.max(1, streak) / STREAK.days) * STREAK.days, reward_name: `成长值 +${STREAK.experience}` },
  }
}
