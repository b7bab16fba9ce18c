import { now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { recordsOf } from '@/utils/record'

import type { VipPlan } from './plans'

export interface VipPricing {
  subtitle: string
  plans: VipPlan[]
  benefits: unknown[]
  wechatOnly: boolean
  /** The platforms on which the membership is sold; nothing when the backend doesn't say. */
  pagePlatforms?: string[]
  defaultPlanKey?: string
}

export interface PricingAnswer {
  hero?: { subtitle?: string }
  plans?: unknown
  benefits?: unknown
  wechatOnly?: unknown
  pagePlatforms?: unknown
  defaultPlanKey?: string
  default_plan_key?: string
}

export interface VipStatus {
  isVip?: boolean
  planKey?: string
  plan_key?: string
  planLabel?: string
  expireTime?: string
  remainingDays?: number
  /** Another plan follows with the next renewal. */
  pendingChange?: boolean
  nextPlanKey?: string
  nextPlanLabel?: string
  isSubscription?: boolean
  provider?: string
}

export async function loadPricing(): Promise<VipPricing | undefined> {
  const answer = await apiClient.get<PricingAnswer | undefined>('/vip/pricing')
  return (
    answer && {
      subtitle: answer.hero?.subtitle ?? '',
      plans: recordsOf<VipPlan>(answer.plans),
      benefits: Array.isArray(answer.benefits) ? answer.benefits : [],
      wechatOnly: answer.wechatOnly === true,
      pagePlatforms: Array.isArray(answer.pagePlatforms) ? answer.pagePlatforms.map(String) : undefined,
      defaultPlanKey: answer.defaultPlanKey || answer.default_plan_key,
    }
  )
}

export const loadStatus = (silentError = false) => apiClient.get<VipStatus | undefined>('/vip/status', {}, false, { silentError })

export const planKeyOf = (status?: VipStatus) => status?.planKey || status?.plan_key

/** True once the membership runs with this plan, false when it doesn't within the time. */
export async function waitForVipActive(
  readStatus: () => Promise<VipStatus | undefined>,
  { targetPlanKey, timeoutMs = 20_000, intervalMs = 3000 }: { targetPlanKey: string; timeoutMs?: number; intervalMs?: number },
): Promise<boolean> {
  const end = now() + timeoutMs
  while (now() < end) {
    const status = await readStatus()
    if (status?.isVip && planKeyOf(status) === targetPlanKey) return true
    await new Promise(resolve => setTimeout(resolve, intervalMs))
  }
  return false
}
