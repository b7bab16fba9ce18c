import { roundTo } from '@/utils/numbers'

/** A membership that can be bought; prices are in yuan. */
export interface VipPlan {
  key: string
  label?: string
  price?: number
  originalPrice?: number
  durationDays?: number
  /** A short word that advertises it. */
  badge?: string
  tagLine?: string
  subtitle?: string
  /** Without one it can't be bought on iOS. */
  appleProductId?: string
}

const fen = (price: unknown) => Math.round(Number(price) * 100) || 0

interface Period {
  /** What a label of this length contains. */
  word: string
  fits(days: number): boolean
  /** "元 / 3个月" */
  unit: string
}

const PERIODS: Period[] = [
  { word: '月', fits: days => days === 30 || days === 31, unit: '月' },
  { word: '季', fits: days => days === 90, unit: '3个月' },
  { word: '年', fits: days => days >= 360, unit: '年' },
  { word: '周', fits: days => days === 7, unit: '周' },
]

const daysOf = ({ durationDays }: VipPlan) => Number(durationDays) || 0
const periodOf = (plan: VipPlan) => PERIODS.find(({ fits }) => fits(daysOf(plan)))

export function getPlanDisplayName(plan: VipPlan): string {
  const label = plan.label ?? ''
  const named = PERIODS.find(({ word, fits }) => label.includes(word) || fits(daysOf(plan)))
  return named ? `${named.word}卡` : label.replace(/vip|会员|\s/gi, '') || `${daysOf(plan)}天卡`
}

export function displayPlanBadge({ badge }: VipPlan): string {
  const text = (badge ?? '').trim()
  if (text.includes('轻量')) return '轻量'
  if (text.includes('热门')) return '最热门'
  return text.includes('最优') || text.includes('最划算') ? '最划算' : text.slice(0, 4)
}

/** "9.9", "10"; "0" for what is no price. */
export function formatPlanPrice(price: unknown): string {
  const number = Number(price)
  return Number.isFinite(number) ? String(roundTo(number, 2)) : '0'
}

export const getPlanDurationText = (plan: VipPlan) => `元 / ${periodOf(plan)?.unit ?? `${daysOf(plan)}天`}`

export const getPlanOriginalText = (plan: VipPlan) =>
  fen(plan.originalPrice) ? `¥${formatPlanPrice(plan.originalPrice)}/${periodOf(plan)?.word ?? '期'}` : ''

export function getPlanFeatureText({ price, originalPrice }: VipPlan): string {
  const saving = fen(originalPrice) - fen(price)
  return saving > 0 ? `省 ¥${formatPlanPrice(saving / 100)}` : ''
}

export const getPlanPriceSummary = (plan: VipPlan) => `¥${formatPlanPrice(plan.price)} / ${periodOf(plan)?.word ?? `${daysOf(plan)}天`}`

const dailyPrice = (plan: VipPlan) => (daysOf(plan) ? formatPlanPrice(Number(plan.price ?? 0) / daysOf(plan)) : '0')

export function savingPercent({ price, originalPrice }: VipPlan): number {
  const [now, before] = [fen(price), fen(originalPrice)]
  return before > now ? Math.round(((before - now) / before) * 100) : 0
}

const LEADS: Record<string, string> = {
  最热门: '最受欢迎，相当于每天只需 ',
  最划算: '长期陪伴更划算，相当于每天只需 ',
  轻量: '轻量体验更灵活，相当于每天只需 ',
}

/** The line below the plans in three pieces, of which the middle one stands out. */
export function selectedPlanTipParts(plan: VipPlan): [lead: string, middle: string, tail: string] {
  const tagLine = plan.tagLine?.trim()
  if (tagLine) return [tagLine, '', '']
  const percent = savingPercent(plan)
  const tail = percent > 0 ? `比原价节省 ${percent}% 费用` : plan.subtitle?.trim() || '开通后即可同步专属权益'
  return [getPlanDisplayName(plan) + (LEADS[displayPlanBadge(plan)] ?? '开通后立即生效，'), `¥${dailyPrice(plan)}`, `，${tail}`]
}
