import {
  canSign,
  formatAgreementDay,
  formatAgreementExpiry,
  formatAgreementMoment,
  formatCounterpartLabel,
  formatSignerProgressLabel,
  formatSignerRoleLabel,
  isAgreementInactive,
  isSameSigner,
  textOrDefault,
  type AgreementInstance,
  type AgreementSigner,
} from '@/utils/adoption/agreement'
import { formatTime } from '@/utils/dates'

type AgreementPageVariant = 'archived' | 'failed' | 'generating' | 'pending-sign' | 'expired' | 'waiting'

export type AgreementFooterAction = 'refresh' | 'preview' | 'scroll-progress' | 'continue-sign' | 'contact-service'

export const pagesOf = ({ pageImages }: AgreementInstance) => (Array.isArray(pageImages) ? pageImages.filter(Boolean) : [])

export function variantOf(agreement: AgreementInstance): AgreementPageVariant {
  const { status, artifactStatus = '' } = agreement
  if (artifactStatus === 'ready' && pagesOf(agreement).length) return 'archived'
  if (artifactStatus === 'failed') return 'failed'
  if (status === 'completed' || ['queued', 'generating'].includes(artifactStatus)) return 'generating'
  if (canSign(agreement.currentSigner)) return 'pending-sign'
  return isAgreementInactive(agreement) ? 'expired' : 'waiting'
}

interface Texts {
  icon: string
  title: string
  lines: string
  /** What it means for the viewer; an archived one needs none. */
  card?: { heading: string; title: string; text: string }
}

const TEXTS: Record<Exclude<AgreementPageVariant, 'waiting'>, Texts> = {
  archived: { icon: 'check', title: '承诺书已归档完成', lines: '承诺书已正式完成，可随时查看与保存' },
  generating: {
    icon: 'clock',
    title: '承诺书正在生成中',
    lines: '所有签署已完成，系统正在生成正式承诺书文件，请稍候',
    card: {
      heading: '接下来怎么做？',
      title: '你无需任何操作',
      text: '承诺书生成完成后，你将收到通知。通常需要 1-3 分钟，请稍等片刻。',
    },
  },
  'pending-sign': {
    icon: 'pencil',
    title: '需要你继续签署',
    lines: '当前轮到你签署，请点击下方按钮继续完成签署流程',
    card: {
      heading: '你需要做什么',
      title: '点击“继续签署”完成你的签署',
      text: '签署完成后系统将自动通知对方，承诺书将在双方均完成后生成。',
    },
  },
  failed: {
    icon: 'error',
    title: '承诺书生成失败',
    lines: '当前承诺书文件生成遇到异常，你可以刷新重试或稍后查看',
    card: {
      heading: '怎么处理？',
      title: '签署已完成，仅承诺书图片生成失败',
      text: '你的签署结果不受影响。可点击“刷新状态”重试，或稍后回来查看。如多次失败请联系客服。',
    },
  },
  expired: {
    icon: 'clock',
    title: '承诺书已失效',
    lines: '当前承诺书已过期或终止，如有疑问可联系平台客服处理',
    card: {
      heading: '当前情况',
      title: '承诺书已结束，当前无需继续操作',
      text: '失效后的承诺书会保留历史记录，但无法继续签署或生成新的正式承诺书。',
    },
  },
}

function waitingTexts({ signers = [], currentSigner }: AgreementInstance): Texts {
  const other = signers.find(signer => canSign(signer) && !isSameSigner(signer, currentSigner))
  const name = textOrDefault(other?.signerName, '对方')
  const early = currentSigner?.status === 'waiting_turn'
  return {
    icon: 'clock',
    title: '等待对方签署',
    lines: `${early ? '当前尚未轮到你签署' : '你已完成签署'}，正在等待 ${name} 完成签署`,
    card: early
      ? {
          heading: '当前情况',
          title: '暂未轮到你，当前无需任何操作',
          text: '前序签署方完成后，系统会自动流转到你的签署步骤，无需重复操作。',
        }
      : { heading: '当前情况', title: '你已完成，暂不需要任何操作', text: '对方完成签署后，系统将自动生成承诺书并通知你。' },
  }
}

export const textsOf = (agreement: AgreementInstance, variant = variantOf(agreement)) =>
  variant === 'waiting' ? waitingTexts(agreement) : TEXTS[variant]

const archivedAt = ({ artifactGeneratedAt, completedAt }: AgreementInstance) => artifactGeneratedAt || completedAt

export const archiveTime = (agreement: AgreementInstance) => formatTime(archivedAt(agreement), 'YYYY年MM月DD日 HH:mm') || '--'

export interface AgreementProgressItem {
  key: string
  label: string
  meta: string
  tone: 'done' | 'active' | 'pending' | 'platform-done'
  /** A dot without one. */
  icon?: string
}

const ACTIVE = { tone: 'active', icon: 'arrow-right' } as const

function signerProgress(signer: AgreementSigner, isOwn: boolean): Omit<AgreementProgressItem, 'key' | 'label'> {
  const { status, smsVerifiedAt, signedAt } = signer
  if (status === 'completed') return { meta: `已签署 · ${formatAgreementMoment(smsVerifiedAt || signedAt)}`, tone: 'done', icon: 'check' }
  if (canSign(signer)) {
    const own = status === 'pending_sign' ? '待签署，当前轮到你' : '待确认，当前轮到你'
    return { meta: isOwn ? own : '等待签署中…', ...ACTIVE }
  }
  if (status === 'closed') return { meta: '未签署', tone: 'pending' }
  if (status !== 'waiting_turn') return { meta: '签署状态更新中', tone: 'pending' }
  return { meta: isOwn ? '等待前序签署完成' : '等待轮到签署', tone: 'pending' }
}

function platformProgress(agreement: AgreementInstance): Omit<AgreementProgressItem, 'key'> {
  const variant = variantOf(agreement)
  if (variant === 'archived') {
    const meta = `承诺书已完成并留存 ${formatAgreementMoment(archivedAt(agreement))}`
    return { label: '双方确认 · 已归档', meta, tone: 'platform-done', icon: 'star' }
  }
  if (variant === 'generating') return { label: '双方确认 · 归档中', meta: '承诺书生成中，请稍候…', ...ACTIVE }
  if (variant === 'failed') return { label: '双方确认 · 生成失败', meta: '承诺书图片生成异常', tone: 'pending' }
  return { label: '双方确认 · 归档', meta: '等待所有签署方完成', tone: 'pending' }
}

export const progressOf = (agreement: AgreementInstance): AgreementProgressItem[] => [
  ...(agreement.signers ?? []).map(signer => ({
    key: `signer-${signer.id}`,
    label: formatSignerProgressLabel(signer, agreement.currentSigner),
    ...signerProgress(signer, isSameSigner(signer, agreement.currentSigner)),
  })),
  { key: 'platform', ...platformProgress(agreement) },
]

export const titleOf = ({ templateSnapshot: { displayTitle, templateName } = {} }: AgreementInstance) =>
  textOrDefault(textOrDefault(displayTitle) || templateName, '承诺书详情')

/** The facts below, as pairs of a label and a value. */
export function infoRows(agreement: AgreementInstance): [label: string, value: string][] {
  const { contractNo, currentSigner, signers = [], expireAt, completedAt } = agreement
  const variant = variantOf(agreement)
  const number: [string, string] = ['承诺书编号', textOrDefault(contractNo, '--')]
  const role: [string, string] = ['我的角色', formatSignerRoleLabel(currentSigner)]
  if (variant === 'archived') {
    const other = signers.find(signer => !isSameSigner(signer, currentSigner))
    return [
      number,
      role,
      [formatCounterpartLabel(other), textOrDefault(other?.signerName, '--')],
      ['完成时间', formatAgreementDay(archivedAt(agreement))],
    ]
  }
  const rows: [string, string][] = [number, ['承诺书名称', titleOf(agreement)]]
  if (variant === 'expired') return [...rows, ['失效时间', formatAgreementDay(expireAt || completedAt)]]
  return [...rows, variant === 'pending-sign' && expireAt ? ['过期时间', formatAgreementExpiry(expireAt)] : role]
}

const SHORT_HASH = 14

export function hashText({ contractHash, pageHashes }: AgreementInstance): string {
  const hash = textOrDefault(contractHash) || textOrDefault(pageHashes?.[0], '--')
  return hash.length > SHORT_HASH ? `${hash.slice(0, 6)}...${hash.slice(-6)}` : hash
}

interface Footer {
  label: string
  action: AgreementFooterAction
  /** The way forward, in orange. */
  main?: boolean
  service?: boolean
}

export const FOOTERS: Record<AgreementPageVariant, Footer> = {
  archived: { label: '查看承诺书', action: 'preview', main: true },
  'pending-sign': { label: '继续签署', action: 'continue-sign', main: true },
  failed: { label: '刷新状态', action: 'refresh', main: true, service: true },
  expired: { label: '联系客服', action: 'contact-service' },
  generating: { label: '刷新状态', action: 'refresh' },
  waiting: { label: '查看进度', action: 'scroll-progress' },
}
