import { area, bodyOf, caller, idOf, ok, oneOf, refuse, signedIn } from '../http'
import type { User } from '../user/users'
import { sections } from './features'

const icon = (name: string) => `/static/icons/quick-actions/${name}.svg`

/** What the service recommends to everybody. */
const recommended = [
  {
    id: 'record-daily',
    title: '记录此刻',
    icon: icon('daily'),
    icon_background: '#ffe3d8',
    action_type: 'action',
    action_value: 'record-daily',
    is_full_width: true,
    metadata: { requires_login: true, badge_text: '写日记得成长值', quick_action_badge_once: true },
  },
  {
    id: 'pet-album',
    title: '宠物相册',
    icon: icon('album'),
    icon_background: '#ffecc7',
    action_type: 'page',
    action_value: '/pages/pet/album',
    is_full_width: true,
    metadata: { requires_login: true, attach_pet_id: true },
  },
  {
    id: 'health-hub',
    title: '健康记录',
    icon: icon('health'),
    icon_background: '#ffeef0',
    action_type: 'page',
    action_value: '/pages/weight/index',
    metadata: { requires_login: true },
  },
  { id: 'record-weight', title: '记体重', icon: icon('weight'), icon_background: '#eaf2ff' },
  { id: 'record-diet', title: '记饮食', icon: icon('diet'), icon_background: '#fff1e6' },
  { id: 'record-reminder', title: '加日程', icon: icon('reminder'), icon_background: '#eaf8f0' },
  { id: 'record-bill', title: '记一笔', icon: icon('bill'), icon_background: '#f6eefd' },
  { id: 'record-meal-plan', title: '定餐谱', icon: icon('meal-plan'), icon_background: '#ffeff4', badge_text: '新', badge_once: true },
  { id: 'open-knowledge', title: '养宠知识', icon: icon('knowledge'), icon_background: '#eaf6fc' },
  {
    id: 'mall',
    title: '宠物商城',
    icon: icon('mall'),
    icon_background: '#fff1ea',
    action_type: 'page',
    action_value: '/pages/mall/index',
    badge_text: '满减',
  },
  {
    id: 'adoption',
    title: '领养',
    name: '宠物领养',
    icon: icon('adoption'),
    icon_background: '#ffeff4',
    action_type: 'page',
    action_value: '/pages/adoption/index',
    region_access_open: true,
    metadata: { quick_action_source: 'feature_item' },
  },
].map((action, order) => ({ action_type: 'action', action_value: action.id, ...action, order }))

interface Preference {
  feature_item_id: number
  display_mode: 'full' | 'compact'
}
const chosen = new Map<User['id'], Preference[]>()
const offered = new Map(sections.flatMap(({ items }) => items.map(item => [item.id, item] as const)))

/** A feature as a shortcut. */
function shortcut({ feature_item_id, display_mode }: Preference, order: number) {
  const item = offered.get(feature_item_id)!
  return {
    id: `feature-${item.id}`,
    title: item.name,
    icon: item.icon,
    icon_background: item.icon_background,
    action_type: 'page',
    action_value: item.target_value,
    is_full_width: display_mode === 'full',
    feature_item_id,
    order,
  }
}

export const quickActions = area()

quickActions.get('/quick-actions', call => {
  const own = chosen.get(call.get('user')?.id ?? 0)
  return ok<{ actions: object[]; source: string }>(
    call,
    own ? { actions: own.map(shortcut), source: 'user' } : { actions: recommended, source: 'default' },
  )
})

quickActions.get('/quick-actions/preferences', signedIn, call => {
  const items = chosen.get(caller(call).id)
  return ok<{ items: Preference[]; has_preferences: boolean }>(call, { items: items ?? [], has_preferences: items !== undefined })
})

quickActions.put('/quick-actions/preferences', signedIn, async call => {
  const { items } = await bodyOf(call)
  if (!Array.isArray(items) || !items.length) return refuse(400, 'INVALID_INPUT', '请至少选择一个功能')
  const wanted = items.map((item: Partial<Preference>): Preference => ({
    feature_item_id: idOf(item.feature_item_id),
    display_mode: oneOf(item.display_mode, ['full', 'compact'], '排列方式'),
  }))
  if (wanted.some(({ feature_item_id }) => !offered.has(feature_item_id))) return refuse(400, 'INVALID_INPUT', '该功能不可用')
  chosen.set(caller(call).id, wanted)
  return ok(call)
})

quickActions.delete('/quick-actions/preferences', signedIn, call => {
  chosen.delete(caller(call).id)
  return ok(call)
})
