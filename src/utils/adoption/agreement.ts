import { navigateTo, now, redirectTo } from '@/phone'
import { DAY } from '@/utils/dates'
import { showAppToast } from '@/utils/device/feedback'
import { toPositiveId } from '@/utils/ids'
import { openPage, type OpenMethod } from '@/utils/page/navigation'
import { withQuery } from '@/utils/paths'

import { formatTime, readTime } from '../dates'

export interface AgreementSigner {
  id?: number
  /** "pending_sign" and "pending_sms_confirm" when it's their turn, "waiting_turn", "completed", "closed" once it is too late. */
  status?: string
  signerName?: string
  /** "giver", "adopter" or another role, which `slotLabel` names. */
  slotKey?: string
  slotLabel?: string
  signedAt?: string | number
  smsVerifiedAt?: string | number
}

export interface AgreementState {
  /** "completed", "expired" or "cancelled"; with any other the signing goes on. */
  status?: string
  /** Of the letter's pictures: "queued", "generating", "ready" or "failed". */
  artifactStatus?: string
}

/** A letter of commitment that the giver and the adopter of an animal sign. */
export interface AgreementInstance extends AgreementState {
  id: number
  title?: string
  contractNo?: string
  viewerCanSignNow?: boolean
  viewerSignerStatus?: string
  signerCount?: number
  completedSignerCount?: number
  createTime?: string | number
  completedAt?: string | number
  artifactGeneratedAt?: string | number
  expireAt?: string | number
  /** From here on only when it is asked for alone. */
  templateSnapshot?: { displayTitle?: string; templateName?: string }
  signers?: AgreementSigner[]
  /** The viewer's own. */
  currentSigner?: AgreementSigner
  pageImages?: string[]
  contractHash?: string
  pageHashes?: string[]
}

type Moment = string | number | Date | null | undefined

const DEFAULT_TITLE = '承诺书详情'

export const isAgreementInactive = ({ status = '' }: AgreementState) => ['expired', 'cancelled'].includes(status)
export const isAgreementArchived = ({ status, artifactStatus }: AgreementState) => status === 'completed' && artifactStatus === 'ready'
/** It is this signer's turn. */
export const canSign = (signer?: AgreementSigner) => ['pending_sign', 'pending_sms_confirm'].includes(signer?.status ?? '')

export const parseAgreementInstanceId = (value: unknown) => toPositiveId(value) ?? 0

export function buildAgreementDetailUrl({ instanceId, title }: { instanceId: unknown; title?: string }): string {
  const id = parseAgreementInstanceId(instanceId)
  return id ? withQuery('/pages/agreement/detail', { id, title: textOrDefault(title, DEFAULT_TITLE) }) : ''
}

/** False when the id is none. */
export function openAgreementDetail(agreement: { instanceId: unknown; title?: string; method?: OpenMethod }): boolean {
  const url = buildAgreementDetailUrl(agreement)
  if (!url) {
    void showAppToast({ title: '缺少承诺书详情入口', type: 'warning' })
    return false
  }
  void openPage(url, agreement.method === 'redirectTo' ? [redirectTo, navigateTo] : [navigateTo, redirectTo], () => {})
  return true
}

export const textOrDefault = (value: unknown, fallback = '') => String(value ?? '').trim() || fallback

export const formatAgreementDate = (time: Moment) => formatTime(time, 'YYYY-MM-DD') || '--'
export const formatAgreementDay = (time: Moment) => formatTime(time, 'YYYY年MM月DD日') || '--'
export const formatAgreementMoment = (time: Moment) => formatTime(time, 'M月D日 HH:mm') || '--'

export function formatAgreementExpiry(time: Moment): string {
  const left = readTime(time).valueOf() - now()
  if (Number.isNaN(left)) return '--'
  return formatAgreementDay(time) + (left > 0 ? `（剩余${Math.ceil(left / DAY)}天）` : '（已过期）')
}

/** What a party is called in the letter, beside its name, and in the list of those who sign. */
const ROLES: Record<string, { role: string; counterpart: string; progress: string }> = {
  giver: { role: '甲方（送养人）', counterpart: '甲方送养人', progress: '甲方·送养人' },
  adopter: { role: '乙方（领养人）', counterpart: '乙方领养人', progress: '乙方·领养人' },
}
const rolesOf = (signer?: AgreementSigner) => ROLES[signer?.slotKey ?? '']

export const isSameSigner = (one?: AgreementSigner, other?: AgreementSigner) => Number(one?.id ?? 0) === Number(other?.id ?? 0)

export const formatSignerRoleLabel = (signer?: AgreementSigner) => rolesOf(signer)?.role ?? textOrDefault(signer?.slotLabel, '签署方')
export const formatCounterpartLabel = (signer?: AgreementSigner) => rolesOf(signer)?.counterpart ?? '签署对方'

export function formatSignerProgressLabel(signer: AgreementSigner, viewer?: AgreementSigner): string {
  const name = isSameSigner(signer, viewer) ? '我' : textOrDefault(signer.signerName, '签署方')
  return `${name}（${rolesOf(signer)?.progress ?? textOrDefault(signer.slotLabel, '签署方')}）`
}
