/*
 * Checks the daily check-in against a started app whose clock stands at a set time. Before each
 * test the app is started first, and the modules are imported only after that. The tests count the
 * requests to `/app/loading`: the count shows whether a call was answered from the phone or by the
 * backend.
 */
import { beforeEach, expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

type CheckIn = typeof import('./check-in')
let app: Awaited<ReturnType<typeof startApp>>
let checkIn: CheckIn

const asked = () => app.requests('GET', '/app/loading').length

beforeEach(async () => {
  // 23:30 in UTC+8.
  app = await startApp({ signedIn: '艾米', open: '/pages/login/index', now: '2026-03-10T15:30:00Z' })
  checkIn = await import('./check-in')
  const { useAuthStore } = await import('@/stores/auth')
  // syncDailyCheckIn stores a finished day only under a user id. Without one, a repeated call
  // would ask again.
  useAuthStore().setUserInfo({ id: 1 })
})

it('checks in once a day, on the day of UTC+8', async () => {
  // The second call starts while the first still waits, so both get the same pending request and
  // the same result object.
  const [first, shared] = await Promise.all([checkIn.syncDailyCheckIn(), checkIn.syncDailyCheckIn()])
  expect(shared).toBe(first)
  expect(first).toMatchObject({ skipped: false, checkIn: { checked_in_today: true, checkin_date: '2026-03-10' } })
  expect(await checkIn.syncDailyCheckIn()).toEqual({ skipped: true, checkIn: first.checkIn })
  expect(asked()).toBe(1)

  // 16:00 UTC is 00:00 on 11 March in UTC+8. The date in the storage key changes, so yesterday's
  // entry no longer answers.
  vi.setSystemTime('2026-03-10T16:00:00Z')
  expect(await checkIn.syncDailyCheckIn()).toMatchObject({
    skipped: false,
    checkIn: { today_incremented: true, streak_days: first.checkIn.streak_days! + 1 },
  })
  // Forcing passes over the stored day and makes the third request, but the day was already
  // counted.
  expect((await checkIn.syncDailyCheckIn({ force: true })).checkIn.today_incremented).toBe(false)
  expect(asked()).toBe(3)
})

// Each of these answers fails one condition for a finished day, so nothing is stored and the
// second call has to ask.
it.each([{ available: false, checked_in_today: true }, { login_required: true, checked_in_today: true }, { checked_in_today: false }])(
  'asks again after %j',
  async check_in => {
    app.answer('GET /app/loading', () => ({ check_in }))
    expect((await checkIn.syncDailyCheckIn()).checkIn).toEqual(check_in)
    await checkIn.syncDailyCheckIn()
    expect(asked()).toBe(2)
  },
)

it('asks nothing for a guest', async () => {
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  expect(await checkIn.syncDailyCheckIn()).toMatchObject({ skipped: true, checkIn: { login_required: true, checkin_date: '2026-03-10' } })
  expect(asked()).toBe(0)
})
