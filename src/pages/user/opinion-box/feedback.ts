import { formatTime } from '@/utils/dates'
import { maskPhone } from '@/utils/user/phone'

export interface FeedbackRecord {
  id: number | string
  category?: string
  content?: string
  status?: string
  reply_content?: string
  created_at?: string
  replied_at?: string
  need_callback?: boolean
  callback_method?: string
  callback_value?: string
}

export const FEEDBACK_CATEGORIES = ['功能建议', '服务体验', '使用问题', '其他反馈']
const FEEDBACK_STATUS_LABELS: Record<string, string> = { pending: '待处理', in_progress: '处理中', replied: '已回复' }

export const statusLabel = ({ status = '' }: FeedbackRecord) => FEEDBACK_STATUS_LABELS[status] ?? '处理中'
export const formatDateTime = (time?: string) => formatTime(time, 'YYYY-MM-DD HH:mm')

/** Masks shorter numbers too. */
export const maskContact = (value: unknown) => maskPhone(value, 8)

export function visitLabel({ need_callback, callback_method, callback_value }: FeedbackRecord): string {
  if (!need_callback) return '无需回访'
  if (callback_method === 'phone') return `电话回访：${maskContact(callback_value)}`
  return callback_method === 'email' ? `邮箱回访：${callback_value ?? ''}` : '回访方式待确认'
}

export interface FeedbackDraft {
  category: string
  content: string
  needCallback: boolean
  method: 'phone' | 'email'
  contact: string
}

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** What is wrong with it; empty when it can be sent. */
export function checkFeedback({ content, needCallback, method, contact }: FeedbackDraft): string {
  if (content.trim().length < 5) return '请至少填写5个字的意见内容'
  if (!needCallback) return ''
  const value = contact.trim()
  if (!value) return '请填写回访联系方式'
  if (method === 'phone') return value.length < 5 ? '请输入有效的联系电话' : ''
  return EMAIL.test(value) ? '' : '请输入有效的邮箱地址'
}

export const submissionOf = ({ category, content, needCallback, method, contact }: FeedbackDraft) => ({
  category,
  content: content.trim(),
  need_callback: needCallback,
  callback_method: needCallback ? method : null,
  callback_value: needCallback ? contact.trim() : null,
})
