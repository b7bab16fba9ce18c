import { numberOf } from '@/utils/numbers'
import { fieldsOf } from '@/utils/record'

/** Something to do on a day at a time, or on many days. */
export interface RecordReminder {
  id: number
  title: string
  description: string
  colorKey: string
  /** Whom it is about, in the user's own words. */
  clientName: string
  address: string
  /** HH:MM, as the wall clock says. */
  remindTime: string
  repeatType: string
  /** Sunday is 0. */
  repeatDays: number[]
  startDate: string
  endDate?: string
  remindEnabled: boolean
  remindLeadMinutes: number
  /** Of the item as a whole: a repeated one is done on all its days. */
  isCompleted: boolean
  status: string
  petId?: number
  /** When the phone is told next. */
  nextTriggerAt?: string
}

/** What the editor of a reminder holds. */
export interface ReminderForm {
  title: string
  description: string
  remindTime: string
  repeatType: string
  repeatDays: number[]
  startDate: string
  endDate: string
  petId: number | null
  status: 'active' | 'paused'
}

export const scheduleColors = [
  { key: 'orange', color: '#FF8A3D', label: '橙色' },
  { key: 'blue', color: '#0088FF', label: '蓝色' },
  { key: 'teal', color: '#00C3D0', label: '青色' },
  { key: 'purple', color: '#CB30E0', label: '紫色' },
  { key: 'pink', color: '#FF2D55', label: '粉色' },
  { key: 'yellow', color: '#FFB300', label: '黄色' },
  { key: 'gray', color: '#8E8E93', label: '灰色' },
] as const

export const colorOf = (key: string) => (scheduleColors.find(one => one.key === key) ?? scheduleColors[0]).color

export const remindLeadOptions = [
  { minutes: 0, label: '准时' },
  { minutes: 5, label: '提前5分' },
  { minutes: 15, label: '提前15分' },
  { minutes: 30, label: '提前30分' },
  { minutes: 60, label: '提前1小时' },
] as const

export const leadLabel = (minutes: number) => remindLeadOptions.find(one => one.minutes === minutes)?.label ?? '准时'

export const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

const OFF = new Set(['false', '0', 'no', 'off'])

export function readReminderFlag(value: unknown, fallback: boolean): boolean {
  if (value === undefined || value === null || value === '') return fallback
  return typeof value === 'number' ? value !== 0 : !OFF.has(String(value).trim().toLowerCase())
}

/** An item as the calendar needs it, whatever the backend left out. */
export function normalizeReminder(answered: unknown): RecordReminder {
  const item = fieldsOf(answered) as Partial<RecordReminder>
  return {
    ...item,
    id: Number(item.id),
    title: item.title || '记录提醒',
    description: item.description || '',
    colorKey: item.colorKey || 'orange',
    clientName: item.clientName || '',
    address: item.address || '',
    remindTime: item.remindTime || '09:00',
    repeatType: item.repeatType || 'once',
    repeatDays: Array.isArray(item.repeatDays) ? item.repeatDays.map(Number) : [],
    startDate: item.startDate || '',
    remindEnabled: readReminderFlag(item.remindEnabled, true),
    remindLeadMinutes: numberOf(item.remindLeadMinutes) ?? 0,
    isCompleted: Boolean(item.isCompleted),
    status: item.status || 'active',
  }
}
