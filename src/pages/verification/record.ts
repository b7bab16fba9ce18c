import { now } from '@/phone'
import { formatTime } from '@/utils/dates'
import { errorText, isPhoneFailure } from '@/utils/errors'
import { fieldsOf } from '@/utils/record'

/** What the backend holds of a user's verification. */
export interface VerificationRecord {
  /** 0 pending, 1 verified, 2 rejected */
  status?: number
  /** The running check at the identity-check service, and its page. */
  certify_id?: string
  certify_url?: string
  real_name?: string
  real_name_masked?: string
  gender?: string
  address?: string
  nation?: string
  birth?: string
  valid_period?: string
  reject_reason?: string
  create_time?: string
  update_time?: string
}

export interface RecordAnswer {
  verification?: VerificationRecord
}

export const PENDING = 0
export const VERIFIED = 1
export const REJECTED = 2

export const timeOf = ({ update_time, create_time }: VerificationRecord) => update_time || create_time || ''

export type CardSide = 'front' | 'back'
export const SIDE_NAMES: Record<CardSide, string> = { front: '正面', back: '背面' }

/** What the user confirms before the face check. */
export interface IdentityCard {
  name: string
  idNumber: string
  birth: string
  validPeriod: string
}

export interface OcrError {
  message: string
  failedSide: CardSide | ''
}

export function buildOcrError(error: unknown): OcrError {
  const { data, ...own } = fieldsOf(error)
  const inData = fieldsOf(data)
  const side = inData.failed_side ?? inData.failedSide ?? own.failed_side ?? own.failedSide
  const failedSide = side === 'front' || side === 'back' ? side : ''
  // Without an answer of the service's own nobody has looked at the photos.
  const isUnread = isPhoneFailure(error) || (Number(own.statusCode) > 500 && !failedSide)
  return { message: isUnread ? '识别暂时失败，请稍后重试' : errorText(error, '身份证识别失败，请稍后重试', ['message']), failedSide }
}

export const isTemporary = ({ message }: OcrError) => message.includes('暂时失败')

const OCR_FAILURE_REASONS = [
  '照片模糊或拍摄时抖动，导致信息不清晰',
  '证件有反光或遮挡，部分区域无法识别',
  '上传了同一面的两张照片',
  '上传的不是有效的居民身份证',
]

export function ocrFailureReasons(error: OcrError): string[] {
  const { message, failedSide } = error
  if (isTemporary(error)) {
    return [
      'OCR 识别服务暂时不可用，请稍后重新上传',
      '若多次出现，请联系管理员检查阿里云 OCR 服务状态',
      '请保留当前证件照片，稍后再次尝试提交',
    ]
  }
  if (!failedSide) {
    return [
      '系统无法确定具体是正面还是背面识别失败',
      '可能存在上传顺序错误、照片模糊或上传内容并非身份证',
      '请重新拍摄并上传身份证正反面照片',
    ]
  }
  if (message.includes('同一面')) {
    return ['上传的两张照片可能是同一面证件', '请确认一张为人像面，一张为国徽面', '重新拍摄后再次上传']
  }
  if (/不是身份证|清晰/.test(message)) {
    return ['上传的证件可能不是有效身份证', '照片清晰度不足，系统无法稳定识别', '证件边缘不完整或有明显遮挡']
  }
  return OCR_FAILURE_REASONS
}

const LIVENESS_FAILURE_REASONS = ['拍摄环境光线不足，面部特征不够清晰', '佩戴了遮挡面部的眼镜、口罩或帽子', '身份证照片与本人面貌差异较大']

export function livenessFailureReasons(rejectReason = ''): string[] {
  const reason = rejectReason.trim()
  if (!reason) return LIVENESS_FAILURE_REASONS
  const pieces = reason
    .split(/[；;。.\n]/)
    .map(piece => piece.trim())
    .filter(Boolean)
  return pieces.length ? pieces.slice(0, 3) : [reason]
}

interface Validity {
  text: string
  tone?: 'success' | 'danger'
}

/** Whether a card is still valid, from the period that stands on it. */
export function resolveValidityStatus(period = ''): Validity {
  const text = period.trim()
  if (!text) return { text: '--' }
  if (text.includes('长期')) return { text: '有效', tone: 'success' }
  const [, year, month, day] = [...text.matchAll(/(\d{4})[.\-/年](\d{1,2})[.\-/月](\d{1,2})/g)].at(-1)?.map(Number) ?? []
  const end = new Date(year!, month! - 1, day)
  if (end.getMonth() !== month! - 1 || end.getDate() !== day) return { text: '待确认' }
  return end.getTime() >= now() ? { text: '有效', tone: 'success' } : { text: '已过期', tone: 'danger' }
}

export const formatDateTime = (value = '') => formatTime(value, 'YYYY-MM-DD HH:mm') || value.replace('T', ' ').slice(0, 16)

export function maskName(name = ''): string {
  const [first] = name.trim()
  return first ? `${first} *` : ''
}
