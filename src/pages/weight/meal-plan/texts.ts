import { now } from '@/phone'
import { formatTime, MINUTE, momentOf } from '@/utils/dates'

import type { MealPlan } from './plans'

/** How long ago a plan was changed, and from the second day on when. */
export function formatUpdatedAt(time: string | undefined, from: number = now()): string {
  if (!time) return '尚未更新'
  const moment = momentOf(time)
  if (Number.isNaN(moment)) return '更新时间未知'
  const minutes = Math.floor((from - moment) / MINUTE)
  if (minutes < 60) return `${Math.max(1, minutes)} 分钟前更新`
  return minutes < 24 * 60 ? `${Math.floor(minutes / 60)} 小时前更新` : formatTime(moment, 'M月DD日更新')
}

export const previewIngredients = ({ ingredients = [] }: MealPlan) =>
  ingredients.length
    ? ingredients
        .flatMap(({ name }) => name || [])
        .slice(0, 3)
        .join(' · ')
    : '添加你常用的主料'
