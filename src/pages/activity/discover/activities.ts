import { formatTime } from '@/utils/dates'
import { isOn, openFeatureTarget } from '@/utils/page/navigation'
import { showAppToast } from '@/utils/device/feedback'

export interface DiscoverActivity {
  id?: number | string
  title?: string
  content?: string
  image?: string
  badge_text?: string
  badgeText?: string
  button_text?: string
  buttonText?: string
  start_time?: string
  startTime?: string
  end_time?: string
  endTime?: string
  date_text?: string
  dateText?: string
  link?: string
  link_webview_auth_enabled?: boolean | number
  region_access_open?: boolean
  blocked_link?: string
  blocked_link_webview_auth_enabled?: boolean | number
}

const MOST = 6
const IMAGES = ['/static/images/activity-1.svg', '/static/images/activity-2.svg', '/static/images/activity-3.svg']

const fallbackActivities: DiscoverActivity[] = [
  {
    id: 'fallback-1',
    title: '城市萌宠嘉年华',
    content: '带上你的毛孩子，一起玩游戏、拍写真、交新朋友，还有超多零食免费领！',
    badge_text: '线下',
    start_time: '2026-10-18T00:00:00+08:00',
  },
  {
    id: 'fallback-2',
    title: '新手养猫训练营',
    content: '7天入门课，从喂养到日常护理，资深宠物医生手把手带你成为合格铲屎官。',
    badge_text: '线上',
  },
  {
    id: 'fallback-3',
    title: '领养代替购买',
    content: '数百只等待家的小生命，来看看有没有和你命中注定的那一只吧。',
    badge_text: '公益',
  },
]

const monthDay = (time?: string) => formatTime(time, 'M月D日')
/** What stands before the first mark. A "/" between digits belongs to a date. */
const FIRST_PART = /^(?:\d\/(?=\d)|[^·|/])*/
const DATES = /\d{1,2}月\d{1,2}日(?:\s*[-至~]\s*\d{1,2}月\d{1,2}日)?/

export function formatActivityDate(activity: DiscoverActivity): string {
  const start = monthDay(activity.start_time || activity.startTime)
  const end = monthDay(activity.end_time || activity.endTime)
  if (start) return end && end !== start ? `${start}-${end}` : start
  const text = (activity.date_text || activity.dateText || '').trim()
  return DATES.exec(text)?.[0].replace(/\s/g, '') ?? (monthDay(FIRST_PART.exec(text)?.[0].trim()) || '长期')
}

const activityTags = ({ badge_text, badgeText }: DiscoverActivity) =>
  (badge_text || badgeText || '')
    .split(/[\s,/，]+/)
    .filter(Boolean)
    .slice(0, 2)

/** What the strip shows; without any activity some that everybody may dream of. */
export function activityCards(activities: DiscoverActivity[]) {
  return (activities.length ? activities : fallbackActivities).slice(0, MOST).map((activity, index) => ({
    activity,
    title: activity.title?.trim() || '精彩活动',
    content: activity.content?.trim() || '更多宠物活动正在准备中',
    image: activity.image?.trim() || IMAGES[index % IMAGES.length]!,
    tags: activityTags(activity),
    button: (activity.button_text || activity.buttonText || '').trim(),
    date: formatActivityDate(activity),
  }))
}
export type ActivityCard = ReturnType<typeof activityCards>[number]

export function openActivity({ activity, title }: ActivityCard) {
  if (String(activity.id).startsWith('fallback-')) return void showAppToast({ title, type: 'info' })
  const targetQueryParams = { activityId: activity.id }
  const isClosed = activity.region_access_open === false
  const opened = openFeatureTarget({
    name: title,
    regionAccessOpen: !isClosed,
    targetValue: activity.link,
    targetWebviewAuthEnabled: isOn(activity.link_webview_auth_enabled),
    targetQueryParams,
    blockedTargetValue: activity.blocked_link,
    blockedTargetWebviewAuthEnabled: isOn(activity.blocked_link_webview_auth_enabled),
    blockedTargetQueryParams: targetQueryParams,
  })
  if (!isClosed && !opened) void showAppToast({ title: '活动暂未配置跳转', type: 'warning' })
}
