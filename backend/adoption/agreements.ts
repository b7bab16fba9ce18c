import type { AgreementInstance, AgreementSigner } from '../../src/utils/adoption/agreement'
import { area, bodyOf, caller, idOf, notFound, ok, oneOf, signedIn, type Call, type Paged } from '../http'
import { findUser, type User } from '../user/users'
import { TITLE } from './letter'
import type { Agreement, Signer } from './records'
import { agreements, nextSigner, statusOf } from './store'

const iso = (time?: number) => (time ? new Date(time).toISOString() : undefined)
const isReady = ({ letter }: Agreement) => letter !== undefined && letter.readyAt <= Date.now()

/** "closed" stands for a signature that can't be given any more. */
function signerStatus(agreement: Agreement, signer: Signer): string {
  if (signer.signedAt) return 'completed'
  if (statusOf(agreement) !== 'signing') return 'closed'
  return nextSigner(agreement) === signer ? 'pending_sign' : 'waiting_turn'
}

const signerRecord = (agreement: Agreement, signer: Signer): AgreementSigner => ({
  id: signer.id,
  status: signerStatus(agreement, signer),
  signerName: findUser(signer.userId)?.nickname,
  slotKey: signer.slot,
  signedAt: iso(signer.signedAt),
})

export const signerOf = ({ signers }: Agreement, user: User) => signers.find(({ userId }) => userId === user.id)

export function agreementRecord(agreement: Agreement, viewer: User): AgreementInstance {
  const own = signerOf(agreement, viewer)
  const status = statusOf(agreement)
  return {
    id: agreement.id,
    title: TITLE,
    contractNo: agreement.contractNo,
    status,
    artifactStatus: status === 'completed' ? (isReady(agreement) ? 'ready' : 'generating') : undefined,
    viewerCanSignNow: own !== undefined && nextSigner(agreement) === own,
    viewerSignerStatus: own && signerStatus(agreement, own),
    signerCount: agreement.signers.length,
    completedSignerCount: agreement.signers.filter(({ signedAt }) => signedAt).length,
    createTime: iso(agreement.createdAt),
    completedAt: status === 'completed' ? iso(agreement.signers.at(-1)?.signedAt) : undefined,
    artifactGeneratedAt: isReady(agreement) ? iso(agreement.letter?.readyAt) : undefined,
    expireAt: iso(agreement.expireAt),
  }
}

const STATES = {
  all: () => true,
  pending_me: ({ viewerCanSignNow }: AgreementInstance) => viewerCanSignNow,
  in_progress: ({ status }: AgreementInstance) => status === 'signing',
  completed: ({ status }: AgreementInstance) => status === 'completed',
  expired: ({ status = '' }: AgreementInstance) => ['expired', 'cancelled'].includes(status),
}

export const agreementPages = area()

agreementPages.get('/agreements/my/instances', signedIn, call => {
  const state = oneOf(call.req.query('state') ?? 'all', ['all', 'pending_me', 'in_progress', 'completed', 'expired'], '状态')
  const page = Math.max(1, Math.trunc(Number(call.req.query('page'))) || 1)
  const size = Math.min(50, Math.max(1, Math.trunc(Number(call.req.query('pageSize'))) || 10))
  const own = agreements
    .filter(agreement => signerOf(agreement, caller(call)))
    .toSorted((one, other) => other.createdAt - one.createdAt)
    .map(agreement => agreementRecord(agreement, caller(call)))
    .filter(STATES[state])
  return ok<Paged<{ items: AgreementInstance[] }>>(call, {
    items: own.slice((page - 1) * size, page * size),
    pagination: { page, pages: Math.ceil(own.length / size), total: own.length, limit: size },
  })
})

/** Only those who sign it may read an agreement. */
function agreementOfPath(call: Call): Agreement {
  const id = idOf(call.req.param('id'))
  return agreements.find(agreement => agreement.id === id && signerOf(agreement, caller(call))) ?? notFound('承诺书不存在')
}

agreementPages.get('/agreements/instances/:id', signedIn, call => {
  const agreement = agreementOfPath(call)
  const own = signerOf(agreement, caller(call))!
  const { pages = [], hash } = (isReady(agreement) && agreement.letter) || {}
  return ok<{ instance: AgreementInstance }>(call, {
    instance: {
      ...agreementRecord(agreement, caller(call)),
      templateSnapshot: { displayTitle: TITLE },
      signers: agreement.signers.map(signer => signerRecord(agreement, signer)),
      currentSigner: signerRecord(agreement, own),
      pageImages: pages,
      contractHash: hash,
    },
  })
})

const accessLog: { agreementId: number; userId: number; action: string; channel: string; at: number }[] = []

agreementPages.post('/agreements/instances/:id/access-log', signedIn, async call => {
  const { id } = agreementOfPath(call)
  const { action, channel } = await bodyOf(call)
  accessLog.push({
    agreementId: id,
    userId: caller(call).id,
    action: oneOf(action, ['viewed', 'save_requested'], '操作'),
    channel: oneOf(channel, ['detail_page', 'app_album'], '渠道'),
    at: Date.now(),
  })
  return ok(call)
})
