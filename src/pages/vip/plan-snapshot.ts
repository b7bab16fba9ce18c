import { safeDecode } from '@/utils/paths'
import { fromJson, isRecord } from '@/utils/record'

/** What the pay page knows of a plan before the prices have loaded. */
export interface VipPlanSnapshot {
  key: string
  label: string
  price: number
  durationDays: number
}

export const snapshotOf = ({ key, label, price, durationDays }: { [Name in keyof VipPlanSnapshot]?: unknown }): VipPlanSnapshot => ({
  key: String(key ?? ''),
  label: String(label ?? ''),
  price: Number(price) || 0,
  durationDays: Number(durationDays) || 0,
})

export function decodePlanSnapshot(text = ''): VipPlanSnapshot | undefined {
  const plan = fromJson(safeDecode(text))
  return isRecord(plan) ? snapshotOf(plan) : undefined
}
