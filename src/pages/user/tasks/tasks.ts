import { navigateTo, switchTab } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { toNumber } from '@/utils/numbers'
import { openTrustedWebPage, openPage, inferTargetType, normalizeTargetPath } from '@/utils/page/navigation'

export interface GrowthTask {
  id: number | string
  name?: string
  description?: string
  trigger_event?: string
  trigger_event_label?: string
  icon?: string
  progress_target?: number
  progress_value?: number
  is_completed?: boolean
  is_reward_granted?: boolean
  reward?: { type?: string; experience?: number; sticker?: { name?: string } }
  action_type?: string
  action_value?: string
  jump_page?: string
}

export interface TaskSection {
  type: string
  label?: string
  tasks?: GrowthTask[]
}

interface Action {
  type: string
  target: string
}

const HOME = '/pages/index/index'
const DISCOVER = '/pages/activity/index'
const page = (emoji: string, target: string) => ({ emoji, action: { type: 'page', target } })
const tab = (emoji: string, target: string) => ({ emoji, action: { type: 'tab', target } })

/** What counts towards a task, and where it is done. */
const EVENTS: Record<string, { emoji: string; action: Action }> = {
  pet_created: page('🐶', '/pages/pet/add'),
  vaccine_record_created: page('💉', '/pages/weight/vaccine/index'),
  community_post_created: tab('📝', HOME),
  weight_record_created: page('⚖️', '/pages/weight/record'),
  product_order_paid: page('🛍️', '/pages/mall/index'),
  adoption_post_created: page('🏠', '/pages/adoption/publish'),
  virtual_pet_created: page('🐾', '/pages/pet/virtual'),
  diet_record_created: page('🍗', '/pages/weight/diet'),
  community_like_created: tab('👍', HOME),
  community_like_received: tab('💗', HOME),
  community_post_viewed: tab('👀', HOME),
  community_poll_voted: tab('🗳️', HOME),
  user_follower_gained: page('👥', '/pages/user/follow-list?type=followers'),
  consecutive_check_in: tab('🔥', DISCOVER),
  pet_knowledge_viewed: tab('📖', DISCOVER),
  community_comment_created: tab('💬', HOME),
  community_post_comment_received: tab('📣', HOME),
}
const eventOf = ({ trigger_event = '' }: GrowthTask) => (Object.hasOwn(EVENTS, trigger_event) ? EVENTS[trigger_event] : undefined)

export const taskEmoji = (task: GrowthTask) => eventOf(task)?.emoji ?? '🎯'
export const isOpen = ({ is_completed, is_reward_granted }: GrowthTask) => !is_completed && !is_reward_granted

export function formatRewardTag(reward: GrowthTask['reward']): string {
  if (!reward || reward.type === 'none') return '无奖励'
  if (reward.type === 'experience') return `成长值 +${reward.experience ?? 0}`
  if (reward.type === 'sticker') return reward.sticker?.name ? `贴纸 ${reward.sticker.name}` : '贴纸奖励'
  return '任务奖励'
}

export function taskDesc(task: GrowthTask): string {
  const text = task.description || task.trigger_event_label || '完成任务可获得奖励'
  if (toNumber(task.progress_target) <= 1) return text
  return `${text}（完成了${Math.max(0, Math.trunc(toNumber(task.progress_value)))}次）`
}

export function normalizeTaskAction(task: GrowthTask): Action {
  const [type, target, jump] = [task.action_type, task.action_value, task.jump_page].map(text => (text ?? '').trim())
  if (type && target) return { type: type.toLowerCase(), target }
  return jump ? { type: 'page', target: jump } : (eventOf(task)?.action ?? { type: '', target: '' })
}

const inform = (title: string, type: 'info' | 'warning' = 'info') => void showAppToast({ title, type })

export function handleTaskAction(task: GrowthTask) {
  if (!isOpen(task)) return
  const { type, target } = normalizeTaskAction(task)
  if (!target) return inform('任务入口准备中')
  if (type === 'web') return void openTrustedWebPage(target, task.name || '详情页面')
  if (type === 'action') return inform('该任务暂不支持快捷动作', 'warning')
  if (type === 'mini') return inform('暂未支持该跳转方式')

  const path = normalizeTargetPath(target)
  if (type === 'page') return void openPage(path, [navigateTo], () => inform('页面暂未开放'))
  const isTab = type === 'tab' || inferTargetType(path) === 'tab'
  void openPage(path, isTab ? [switchTab, navigateTo] : [navigateTo])
}
