import { refuse } from '../http'
import { DAY, dayAt } from '../times'
import { did } from '../user/deeds'
import { createLetter } from './letter'
import type { Agreement, Followup, Intention, Post, Signer } from './records'

export const posts: Post[] = []
export const intentions: Intention[] = []
export const agreements: Agreement[] = []
export const followups: Followup[] = []
/** The posts that each user has saved. */
export const favorites = new Map<number, Set<number>>()

let lastId = 9000
export const newId = () => (lastId += 1)

export const findPost = (id: number) => posts.find(post => post.id === id)
export const postOf = ({ postId }: Intention) => findPost(postId)!
export const giverOf = (intention: Intention) => postOf(intention).giverId
export const findIntention = (id: number) => intentions.find(intention => intention.id === id)

type AgreementStatus = 'signing' | 'completed' | 'expired' | 'cancelled'

export function statusOf({ signers, cancelled, expireAt }: Agreement): AgreementStatus {
  if (signers.every(({ signedAt }) => signedAt)) return 'completed'
  if (cancelled) return 'cancelled'
  return expireAt < Date.now() ? 'expired' : 'signing'
}

/** The agreement that counts for an application: one that has expired or was cancelled holds up nothing. */
export const liveAgreementOf = ({ id }: Intention) =>
  agreements.findLast(agreement => agreement.intentionId === id && ['signing', 'completed'].includes(statusOf(agreement)))

const othersOf = ({ id, postId }: Intention) => intentions.filter(other => other.postId === postId && other.id !== id)

/** Somebody else is signing for the same animal. */
export const isLockedByOther = (intention: Intention) =>
  othersOf(intention).some(({ id }) => agreements.some(agreement => agreement.intentionId === id && statusOf(agreement) === 'signing'))

/** Nobody takes an animal over that has found its home. */
export function stillToAdopt(intention: Intention) {
  const post = postOf(intention)
  if (post.status === 'adopted') refuse(409, 'ALREADY_ADOPTED', 'TA已经有新家了')
}

export function cancelAgreement(intention: Intention) {
  for (const agreement of agreements)
    if (agreement.intentionId === intention.id && statusOf(agreement) === 'signing') agreement.cancelled = true
}

/** What the people of an adoption are told while it goes on. */
interface Notices {
  adopted(post: Post, adopterId: number): void
  /** The one before has signed. */
  toSign(post: Post, agreement: Agreement, signer: Signer): void
  signed(post: Post, agreement: Agreement): void
}
let notices: Notices | undefined
export const notifyBy = (given: Notices) => void (notices = given)

/** The animal has its home: all other applications end with it. */
export function completeAdoption(intention: Intention) {
  const post = postOf(intention)
  intention.status = 'accepted'
  post.status = 'adopted'
  post.adoptedBy = intention.id
  for (const other of othersOf(intention)) {
    other.status = 'rejected'
    cancelAgreement(other)
  }
  did({ id: intention.applicantId }, 'adoption_completed', post.id)
  notices?.adopted(post, intention.applicantId)
}

export function startAgreement(intention: Intention, createdAt = Date.now()): Agreement {
  const id = newId()
  const day = dayAt(createdAt).replaceAll('-', '')
  const agreement: Agreement = {
    id,
    intentionId: intention.id,
    petName: postOf(intention).name,
    contractNo: `PL${day}${String(id).padStart(6, '0')}`,
    createdAt,
    expireAt: createdAt + 7 * DAY,
    signers: [
      { id: newId(), userId: giverOf(intention), slot: 'giver' },
      { id: newId(), userId: intention.applicantId, slot: 'adopter' },
    ],
  }
  agreements.push(agreement)
  return agreement
}

/** Whose turn it is. */
export const nextSigner = (agreement: Agreement) =>
  statusOf(agreement) === 'signing' ? agreement.signers.find(({ signedAt }) => !signedAt) : undefined

const DRAWING_TIME = 6000

export function sign(agreement: Agreement, signer: Signer, at = Date.now()) {
  signer.signedAt = at
  const intention = findIntention(agreement.intentionId)!
  const post = postOf(intention)
  const next = nextSigner(agreement)
  if (next) notices?.toSign(post, agreement, next)
  if (statusOf(agreement) !== 'completed') return
  agreement.letter = { ...createLetter(agreement), readyAt: at + DRAWING_TIME }
  notices?.signed(post, agreement)
  if (post.status !== 'adopted') completeAdoption(intention)
}
