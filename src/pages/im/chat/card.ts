import { navigateTo, reLaunch, switchTab, type ChatMessage } from '@/phone'
import { cardBodyOf } from '@/utils/chat/messages'
import { openPage, openTrustedWebPage } from '@/utils/page/navigation'
import { fieldsOf } from '@/utils/record'
import { firstText } from '@/utils/text'

export const ACTION_CARD_CATEGORIES = {
  audit: { label: '审核通知', source: '平台系统消息', tone: 'sky' },
  collaboration: { label: '协作邀请', source: '宠物协作通知', tone: 'mint' },
  order: { label: '订单提醒', source: '服务订单通知', tone: 'sky' },
  interaction: { label: '互动提醒', source: '社区互动通知', tone: 'mint' },
  notice: { label: '系统通知', source: '平台系统消息', tone: 'warm' },
} as const

type Category = keyof typeof ACTION_CARD_CATEGORIES

const STATES = new Map([
  ['paid', '已支付'],
  ['accepted', '已接受'],
  ['reviewed', '已评价'],
  ...['completed', 'complete', 'done', 'processed', 'handled'].map(state => [state, '已处理'] as const),
  ...['expired', 'invalid', 'closed', 'cancelled', 'canceled'].map(state => [state, '已失效'] as const),
])

const WORDS: [RegExp, Category][] = [
  [/订单|支付|服务|发货|配送/, 'order'],
  [/点赞|评论|关注|回复|@/, 'interaction'],
  [/审核|实名|认证|通过|拒绝|申请|状态/, 'audit'],
]

const lower = (...values: unknown[]) => firstText(...values).toLowerCase()
const isCategory = (key: string): key is Category => Object.hasOwn(ACTION_CARD_CATEGORIES, key)

/** A notice of the platform, as it is shown. */
export function readActionCard(message: Pick<ChatMessage, 'body'>) {
  const body = cardBodyOf(message)
  const given = fieldsOf(body.action)
  const payload = fieldsOf(body.payload)
  const title = firstText(body.title, body.subject, '系统消息')
  const content = firstText(body.content, body.desc, body.description)
  const state = STATES.get(lower(body.status, payload.status)) ?? ''
  const action = {
    type: lower(given.type),
    url: firstText(given.url),
    title: firstText(given.title, body.title),
    text: firstText(given.text),
  }
  const clickable = !state && action.url !== ''
  const actionText = state || (clickable ? action.text || '去查看' : '暂无可操作内容')

  const declared = lower(body.category, body.card_category, body.type)
  const category = categoryOf([title, content, actionText].join(' '), lower(payload.scene, payload.type), declared)
  const { label, source, tone } = ACTION_CARD_CATEGORIES[category]
  return {
    title,
    content,
    state,
    action,
    clickable,
    actionText,
    category,
    label,
    tone,
    source: firstText(body.source, body.source_title, body.subtitle, body.sub_title, source),
    footnote: state ? '当前事项已经完成，无需重复操作。' : clickable ? '点击后进入对应页面' : '不可点击后原因明确',
  }
}

function categoryOf(words: string, scene: string, declared: string): Category {
  if (/collab|invite|协作|邀请/.test(scene) || /协作|邀请/.test(words)) return 'collaboration'
  if (isCategory(declared)) return declared
  return WORDS.find(([pattern]) => pattern.test(words))?.[1] ?? 'notice'
}

export type ActionCardView = ReturnType<typeof readActionCard>

const WAYS = new Map<string, (url: string) => Promise<unknown>>([
  ['switchtab', switchTab],
  ['relaunch', reLaunch],
])

export function openActionCard({ clickable, action: { type, url, title } }: Pick<ActionCardView, 'clickable' | 'action'>) {
  if (!clickable) return
  if (type === 'webview' || /^https?:\/\//i.test(url)) openTrustedWebPage(url, title || '详情页面')
  else void openPage(url, [WAYS.get(type) ?? navigateTo])
}
