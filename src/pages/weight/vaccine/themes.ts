import type { HealthCategory } from './records'

interface Theme {
  caption: string
  summaryEmptyDesc: string
  emptyTitle: string
  emptyDesc: [string, string]
  emptyIcon: string
}

export const healthCategoryThemes: Record<HealthCategory, Theme> = {
  vaccine: {
    caption: '疫苗记录总览',
    summaryEmptyDesc: '免疫计划与加强针记录，帮助更从容地安排接种。',
    emptyTitle: '还没有疫苗记录',
    emptyDesc: ['记录每一次接种，建立完整的', '免疫档案，提醒会更清楚'],
    emptyIcon: '/static/icons/vaccination.svg',
  },
  checkup: {
    caption: '体检记录总览',
    summaryEmptyDesc: '年度检查与专项复查记录，帮助追踪健康变化。',
    emptyTitle: '还没有体检记录',
    emptyDesc: ['记录每一次体检，建立完整的', '健康档案，提醒会更清楚'],
    emptyIcon: '/static/icons/health-record-empty-checkup.svg',
  },
  deworming: {
    caption: '驱虫记录总览',
    summaryEmptyDesc: '体内 / 体外驱虫安排，帮助持续守护健康。',
    emptyTitle: '还没有驱虫记录',
    emptyDesc: ['记录每一次驱虫安排，形成清晰的', '周期提醒，守护健康更安心'],
    emptyIcon: '/static/icons/health-record-empty-deworming.svg',
  },
}

const BADGE_COLORS = ['#FF8C42', '#AAB0B8', '#22A55E', '#4F8CFF', '#FFA015']

/** What stands for a pet without a photo. */
export function badgeOf(id: string | number, name: string) {
  const sum = [...`${id}${name}`].reduce((total, letter) => total + letter.charCodeAt(0), 0)
  return { letter: [...name.trim()][0] ?? '宠', tint: BADGE_COLORS[sum % BADGE_COLORS.length]! }
}
