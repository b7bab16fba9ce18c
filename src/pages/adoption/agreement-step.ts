import { openAgreementDetail, isAgreementArchived } from '@/utils/adoption/agreement'
import { openAgreementSignPage } from '@/utils/page/navigation'

import type { AdoptionIntention, IntentionAgreementSummary } from './intention'

export type Side = 'giver' | 'adopter'
type Tone = 'completed' | 'waiting-self' | 'muted'

interface Step {
  text: string
  tone: Tone
}

interface AgreementAction {
  text: string
  enabled: boolean
  tone: 'info' | 'warm' | 'muted'
}

/** What either side reads while it's not their turn. */
const WAITING: Record<Side, Record<string, string>> = {
  giver: { completed: '等待对方签署', waiting_turn: '等待轮到你' },
  adopter: { completed: '等待承诺书归档', waiting_turn: '等待送养者先签' },
}

export const instanceOf = ({ agreement }: AdoptionIntention) => agreement?.instanceId

/** How the agreement of an application stands, as this side sees it. */
export function agreementStatus({ agreement }: AdoptionIntention, side: Side): Step {
  if (!agreement) return { text: side === 'giver' ? '其他申请签署中' : '等待送养者发起', tone: 'muted' }
  if (isAgreementArchived(agreement)) return { text: '已完成', tone: 'completed' }
  if (agreement.status === 'completed') return { text: '承诺书生成中', tone: 'muted' }
  if (agreement.viewerCanSignNow) return { text: '待你签署', tone: 'waiting-self' }
  return { text: WAITING[side][agreement.viewerSignerStatus ?? ''] ?? '签署中', tone: 'muted' }
}

/** What the agreement button offers for an agreement that exists. */
function actionOf(agreement: IntentionAgreementSummary): AgreementAction {
  if (!isAgreementArchived(agreement) && agreement.status === 'completed') return { text: '查看进度', enabled: true, tone: 'info' }
  const signs = agreement.status !== 'completed' && agreement.viewerCanSignNow
  return signs ? { text: '继续签署', enabled: true, tone: 'warm' } : { text: '查看承诺书', enabled: true, tone: 'info' }
}

export function agreementAction(intention: AdoptionIntention, side: Side): AgreementAction {
  if (instanceOf(intention)) return actionOf(intention.agreement!)
  if (side === 'adopter') return { text: '等待发起', enabled: false, tone: 'muted' }
  const tone = intention.postAgreementLockedByOther ? 'muted' : 'warm'
  if (intention.status === 'rejected') return { text: '已拒绝', enabled: false, tone }
  return intention.postAgreementLockedByOther
    ? { text: '其他申请签署中', enabled: false, tone }
    : { text: '签署承诺书', enabled: true, tone }
}

/** An archived letter opens in the app, every other one on the page where it is signed. */
export function openAgreement({ agreement }: AdoptionIntention) {
  if (!agreement?.instanceId) return
  const { instanceId, title } = agreement
  if (isAgreementArchived(agreement)) openAgreementDetail({ instanceId, title })
  else openAgreementSignPage({ instanceId })
}

/** This application is the one that led to the adoption. */
export const isAdoptedByThis = ({ id, post }: AdoptionIntention) =>
  post?.status === 'adopted' && Number(post.adopted_intention_id) === Number(id)
