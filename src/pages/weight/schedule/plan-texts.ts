import { formatTime } from '@/utils/dates'
import type { PetProfile } from '@/utils/pet/profile'

import { WEEKDAYS, type ReminderForm } from './reminders'
import { formatReminderDate, personalizeReminderTitle } from './trigger'

interface Standing {
  pet?: PetProfile
  /** It has all that a plan needs. */
  ready: boolean
  expired: boolean
  next?: Date
}

const dayNames = (days: readonly number[]) => days.map(day => WEEKDAYS[day]).join('、')

function repeatText({ repeatType, repeatDays }: ReminderForm): string {
  if (repeatType === 'daily') return '每日'
  if (repeatType !== 'weekly') return '一次性'
  return repeatDays.length ? `每周 · ${dayNames(repeatDays)}` : '每周'
}

function planText({ repeatType, repeatDays, startDate, endDate }: ReminderForm): string {
  if (repeatType !== 'daily' && repeatType !== 'weekly') return `${formatReminderDate(startDate, { weekday: true })} · 一次性`
  const span = endDate ? `至${formatReminderDate(endDate)}` : '长期重复'
  return `${repeatType === 'daily' ? '每天' : `每周${repeatDays.map(day => WEEKDAYS[day]!.slice(1)).join('、')}`} · ${span}`
}

function stateChip({ remindTime, status, repeatType, repeatDays }: ReminderForm, expired: boolean) {
  if (!remindTime) return { text: '未设置时间', look: 'outlined' }
  if (expired) return { text: '时间已过', look: 'danger' }
  if (status === 'paused') return { text: '已暂停', look: 'plain' }
  return { text: repeatType === 'weekly' && repeatDays.length ? `每周 ${repeatDays.length} 次` : '生效中', look: 'plain' }
}

function statusText(form: ReminderForm, title: string, { expired, next }: Standing) {
  const { status, repeatType, repeatDays, remindTime } = form
  if (expired) return { pill: '已失效 · 无法开启', look: 'danger', hint: '该提醒时间已过，无法直接开启。' }
  if (status === 'paused') return { pill: '当前状态：已暂停', look: 'paused', hint: '暂停中，当前不会推送提醒。' }
  const on = { pill: '当前状态：已生效', look: 'on' }
  if (repeatType === 'weekly' && repeatDays.length) return { ...on, hint: `每${dayNames(repeatDays)} ${remindTime} 提醒你${title}` }
  if (repeatType === 'daily') return { ...on, hint: `每天 ${remindTime} 提醒你${title}` }
  const at = next && `${formatReminderDate(next)} ${formatTime(next, 'HH:mm')}`
  return { ...on, hint: at ? `提醒将按计划在 ${at} 发送` : '提醒将按计划发送' }
}

/** What the editor says of the plan while it is changed. */
export function describePlan(form: ReminderForm, standing: Standing) {
  const { pet, ready, expired } = standing
  const title = personalizeReminderTitle(form.title.trim(), pet?.name)
  return {
    repeat: repeatText(form),
    plan: ready ? planText(form) : '',
    body: title ? `提醒你${title}` : '填写下方内容后，这里会显示你的提醒计划',
    chips: [
      pet
        ? { text: [pet.name, pet.breed || pet.type].filter(Boolean).join(' · '), look: 'plain' }
        : { text: '未选择宠物', look: 'outlined' },
      stateChip(form, expired),
    ],
    status: statusText(form, title || '记录提醒', standing),
  }
}
