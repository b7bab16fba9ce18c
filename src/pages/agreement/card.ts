import { formatAgreementDate, isAgreementArchived, isAgreementInactive, type AgreementInstance } from '@/utils/adoption/agreement'

interface Look {
  tone: 'pending' | 'waiting' | 'archived' | 'expired'
  tag: string
  action: string
  /** The signatures so far are worth a bar. */
  progress?: boolean
  /** The first of these days that is known. */
  dates?: ('completedAt' | 'artifactGeneratedAt' | 'expireAt')[]
}

const LOOKS = {
  expired: { tone: 'expired', tag: '已失效', action: '查看详情', dates: ['expireAt'] },
  pending: { tone: 'pending', tag: '待我签', action: '继续签署', progress: true },
  archived: { tone: 'archived', tag: '已归档', action: '查看承诺书', dates: ['completedAt', 'artifactGeneratedAt'] },
  generating: { tone: 'archived', tag: '生成中', action: '查看进度', dates: ['completedAt'] },
  waitingOther: { tone: 'waiting', tag: '等待对方', action: '查看进度', progress: true },
  waitingTurn: { tone: 'waiting', tag: '等待轮到你', action: '查看进度', progress: true },
  signing: { tone: 'waiting', tag: '签署中', action: '查看进度', progress: true },
} satisfies Record<string, Look>

function resolveCardType(agreement: AgreementInstance): keyof typeof LOOKS {
  if (isAgreementInactive(agreement)) return 'expired'
  if (agreement.viewerCanSignNow) return 'pending'
  if (isAgreementArchived(agreement)) return 'archived'
  if (agreement.status === 'completed') return 'generating'
  if (agreement.viewerSignerStatus === 'completed') return 'waitingOther'
  return agreement.viewerSignerStatus === 'waiting_turn' ? 'waitingTurn' : 'signing'
}

const count = (value: unknown) => Math.max(0, Number(value) || 0)

/** What the list shows of an agreement. */
export function buildCardViewModel(agreement: AgreementInstance) {
  const type = resolveCardType(agreement)
  const { dates = [], progress = false, ...look }: Look = LOOKS[type]
  const [signers, done] = [count(agreement.signerCount), count(agreement.completedSignerCount)]
  return {
    ...look,
    type,
    progress,
    title: agreement.title || '领养承诺书',
    contractNo: agreement.contractNo || '--',
    date: formatAgreementDate(dates.map(name => agreement[name]).find(Boolean) ?? agreement.createTime),
    percent: signers ? Math.min(100, Math.round((done / signers) * 100)) : 0,
    progressText: `${done}/${signers} 已签署`,
    /** Of the page where it is signed. */
    pageTitle: type === 'pending' ? '承诺书签署' : '承诺书详情',
  }
}
