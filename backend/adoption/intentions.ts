import type { AdoptionIntention, IntentionAnswer } from '../../src/pages/adoption/intention'
import type { AgreementInstance } from '../../src/utils/adoption/agreement'
import { area, bodyOf, caller, idOf, notFound, ok, oneOf, refuse, signedIn, textOf, type Call } from '../http'
import { refuseBlocked } from '../user/circles'
import { findUser, type User } from '../user/users'
import { agreementRecord } from './agreements'
import { questions } from './config'
import { maySee, placeFrom, postOfPath, postRecord } from './posts'
import type { Intention } from './records'
import {
  completeAdoption,
  findIntention,
  giverOf,
  intentions,
  isLockedByOther,
  liveAgreementOf,
  newId,
  postOf,
  startAgreement,
  stillToAdopt,
} from './store'

function intentionRecord(intention: Intention, viewer: User): AdoptionIntention {
  const { id, status, intro, answers, createdAt, readAt, place } = intention
  const agreement = liveAgreementOf(intention)
  const applicant = findUser(intention.applicantId)!
  const { id: instanceId, ...summary } = agreement ? agreementRecord(agreement, viewer) : { id: undefined }
  return {
    id,
    status,
    intro,
    answers,
    create_time: new Date(createdAt).toISOString(),
    read_at: readAt ? new Date(readAt).toISOString() : undefined,
    applicant: { id: applicant.id, nickname: applicant.nickname, avatar: applicant.avatar },
    post: postRecord(postOf(intention), viewer),
    country: place.country,
    province: place.province,
    city: place.city,
    district: place.district,
    location_name: place.location_name,
    can_view_post_detail: maySee(postOf(intention), viewer),
    postAgreementLockedByOther: isLockedByOther(intention),
    agreement: agreement && { instanceId, ...summary },
  }
}

export function intentionOfPath(call: Call, ...sides: ('giver' | 'adopter')[]): Intention {
  const intention = findIntention(idOf(call.req.param('id'))) ?? notFound('申请不存在或已被删除')
  const ids = { giver: giverOf(intention), adopter: intention.applicantId }
  return sides.some(side => ids[side] === caller(call).id) ? intention : notFound('申请不存在或已被删除')
}

function answersFrom(value: unknown): IntentionAnswer[] {
  const given = Array.isArray(value) ? (value as IntentionAnswer[]) : []
  return questions.map(({ id, question_text: question, question_type: type, is_required }) => {
    const answer = given.find(one => String(one.question_id) === String(id))?.value
    const texts = [answer ?? []].flat().map(one => textOf(one, { name: '回答', max: 300 }))
    if (is_required && !texts.some(Boolean)) refuse(400, 'INVALID_INPUT', `请回答：${question}`)
    return { question_id: id, question, type, value: type === 'multi' ? texts : (texts[0] ?? '') }
  })
}

const latestFirst = (one: Intention, other: Intention) => other.createdAt - one.createdAt

export const adoptionIntentions = area()

adoptionIntentions.post('/adoption/posts/:id/intentions', signedIn, async call => {
  const [post, user] = [postOfPath(call), caller(call)]
  if (post.giverId === user.id) refuse(400, 'OWN_POST', '不能申请自己发布的宠物')
  refuseBlocked(user, findUser(post.giverId), '申请')
  if (post.status === 'adopted') refuse(409, 'ALREADY_ADOPTED', 'TA已经有新家了')
  if (post.status === 'paused') refuse(409, 'POST_PAUSED', '这条领养信息已暂停，暂不能申请')
  if (intentions.some(({ postId, applicantId }) => postId === post.id && applicantId === user.id))
    refuse(409, 'ALREADY_APPLIED', '你已经提交过申请，请耐心等待对方回复')
  if (post.verifiedOnly && !user.verified) refuse(403, 'REAL_NAME_REQUIRED', '完成平台实名核验后可提交领养申请')
  const input = await bodyOf(call)
  const intention: Intention = {
    id: newId(),
    postId: post.id,
    applicantId: user.id,
    answers: answersFrom(input.answers),
    intro: textOf(input.intro, { name: '介绍', max: 300 }),
    place: placeFrom(input, user),
    status: 'pending',
    createdAt: Date.now(),
  }
  intentions.push(intention)
  return ok<{ id: number }>(call, { id: intention.id })
})

adoptionIntentions.get('/adoption/intentions/mine', signedIn, call => {
  const own = intentions.filter(({ applicantId }) => applicantId === caller(call).id).toSorted(latestFirst)
  return ok<{ intentions: AdoptionIntention[] }>(call, { intentions: own.map(one => intentionRecord(one, caller(call))) })
})

adoptionIntentions.get('/adoption/intentions/inbox', signedIn, call => {
  const status = call.req.query('status')
  const received = intentions
    .filter(intention => giverOf(intention) === caller(call).id && (!status || intention.status === status))
    .toSorted(latestFirst)
  return ok<{ intentions: AdoptionIntention[] }>(call, { intentions: received.map(one => intentionRecord(one, caller(call))) })
})

adoptionIntentions.put('/adoption/intentions/:id/read', signedIn, call => {
  intentionOfPath(call, 'giver').readAt ??= Date.now()
  return ok(call)
})

adoptionIntentions.put('/adoption/intentions/:id/status', signedIn, async call => {
  const intention = intentionOfPath(call, 'giver')
  const status = oneOf((await bodyOf(call)).status, ['accepted', 'rejected'], '状态')
  stillToAdopt(intention)
  if (liveAgreementOf(intention)) refuse(409, 'AGREEMENT_RUNNING', '承诺书签署中，暂不能更改')
  intention.status = status
  return ok(call)
})

adoptionIntentions.post('/adoption/intentions/:id/agreement/start', signedIn, call => {
  const intention = intentionOfPath(call, 'giver')
  const running = liveAgreementOf(intention)
  if (running) return ok<{ instance: AgreementInstance }>(call, { instance: agreementRecord(running, caller(call)) })
  // An animal that was handed over without a letter can still get one.
  if (postOf(intention).adoptedBy !== intention.id) stillToAdopt(intention)
  if (intention.status === 'rejected') refuse(409, 'ALREADY_REJECTED', '这份申请已被拒绝')
  if (isLockedByOther(intention)) refuse(409, 'LOCKED_BY_OTHER', '同一领养帖已有其他申请正在签署')
  return ok<{ instance: AgreementInstance }>(call, { instance: agreementRecord(startAgreement(intention), caller(call)) })
})

adoptionIntentions.put('/adoption/intentions/:id/confirm', signedIn, call => {
  const intention = intentionOfPath(call, 'giver', 'adopter')
  stillToAdopt(intention)
  if (intention.status !== 'accepted') refuse(409, 'NOT_ACCEPTED', '送养者接受申请后才能确认')
  if (liveAgreementOf(intention)) refuse(409, 'AGREEMENT_RUNNING', '承诺书签署完成后会自动确认')
  completeAdoption(intention)
  return ok(call)
})

adoptionIntentions.delete('/adoption/intentions/:id', signedIn, call => {
  const intention = intentionOfPath(call, 'adopter')
  if (liveAgreementOf(intention)) refuse(409, 'AGREEMENT_RUNNING', '承诺书签署中，暂不能删除')
  if (postOf(intention).adoptedBy === intention.id) refuse(409, 'ALREADY_ADOPTED', '领养记录需要保留')
  intentions.splice(intentions.indexOf(intention), 1)
  return ok(call)
})
