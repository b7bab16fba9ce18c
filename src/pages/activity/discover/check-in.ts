import { computed, ref, shallowRef } from 'vue'

import { log, now } from '@/phone'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { syncDailyCheckIn, type DailyCheckInStatus } from '@/utils/user/check-in'

import { resolveStreakReward, weekDays } from './streak'

/** The login streak. Opening the app is the check-in; the button makes up for a failed one. */
export function useCheckIn() {
  const open = ref(false)
  const status = shallowRef<DailyCheckInStatus>({})
  const seenAt = ref(now())
  const checkedIn = computed(() => status.value.checked_in_today === true)
  const streak = computed(() => Math.max(0, toNumber(status.value.streak_days)))

  async function refresh(force = false) {
    seenAt.value = now()
    const { checkIn } = await syncDailyCheckIn({ force })
    status.value = checkIn ?? {}
  }

  const { run, busy: submitting } = useSubmit(
    async () => {
      await refresh(true)
      if (!checkedIn.value) throw new Error('签到失败')
    },
    {
      done: '签到成功',
      failed: error => errorText(error, '签到失败', ['message']),
      follow: () => (open.value = false),
    },
  )

  return {
    open,
    checkedIn,
    streak,
    submitting,
    days: computed(() => weekDays(streak.value, checkedIn.value, seenAt.value)),
    reward: computed(() => resolveStreakReward(status.value)),
    refresh: () => refresh().catch((error: unknown) => log.warn('the check-in could not be read', error)),
    act() {
      if (checkedIn.value || submitting.value) open.value = false
      else if (mayAct('登录后同步签到')) void run()
    },
  }
}
