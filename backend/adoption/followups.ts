import type { AdoptionFollowup, AdoptionFollowupContext } from '../../src/pages/adoption/followup'
import { area, bodyOf, caller, idOf, momentOf, notFound, ok, refuse, signedIn, textOf, type Call } from '../http'
import { findUser, type User } from '../user/users'
import { intentionOfPath } from './intentions'
import { postRecord } from './posts'
import type { Followup, Intention } from './records'
import { findIntention, followups, giverOf, newId, postOf } from './store'

const roleIn = (intention: Intention, viewer: User) => (giverOf(intention) === viewer.id ? 'publisher' : 'adopter')
const nameOf = (id: number) => ({ nickname: findUser(id)?.nickname })

function followupRecord(followup: Followup, viewer: User): AdoptionFollowup {
  const { id, intentionId, title, description, dueAt, status, answer } = followup
  const intention = findIntention(intentionId)!
  return {
    id,
    intention_id: intentionId,
    title,
    description,
    due_at: new Date(dueAt).toISOString(),
    status,
    is_overdue: status === 'pending' && dueAt < Date.now(),
    response_content: answer?.content,
    response_images: answer?.images,
    submitted_at: answer && new Date(answer.at).toISOString(),
    can_submit: status === 'pending' && roleIn(intention, viewer) === 'adopter',
    post: postRecord(postOf(intention), viewer),
  }
}

export const adoptionFollowups = area()

adoptionFollowups.get('/adoption/intentions/:id/followups', signedIn, call => {
  const [intention, viewer] = [intentionOfPath(call, 'giver', 'adopter'), caller(call)]
  return ok<AdoptionFollowupContext>(call, {
    viewer_role: roleIn(intention, viewer),
    post: postRecord(postOf(intention), viewer),
    publisher: nameOf(giverOf(intention)),
    adopter: nameOf(intention.applicantId),
    followups: followups
      .filter(({ intentionId }) => intentionId === intention.id)
      .toSorted((one, other) => other.dueAt - one.dueAt)
      .map(followup => followupRecord(followup, viewer)),
  })
})

adoptionFollowups.post('/adoption/intentions/:id/followups', signedIn, async call => {
  const intention = intentionOfPath(call, 'giver')
  if (postOf(intention).adoptedBy !== intention.id) refuse(409, 'NOT_ADOPTED', '领养完成后才能发起回访')
  const input = await bodyOf(call)
  const followup: Followup = {
    id: newId(),
    intentionId: intention.id,
    title: textOf(input.title, { name: '回访标题', min: 1, max: 100 }),
    description: textOf(input.description, { name: '回访说明', max: 500 }),
    dueAt: momentOf(input.due_at, '截止时间'),
    status: 'pending',
  }
  followups.push(followup)
  return ok<{ followup: AdoptionFollowup }>(call, { followup: followupRecord(followup, caller(call)) })
})

function followupOfPath(call: Call, ...sides: ('publisher' | 'adopter')[]): Followup {
  const followup = followups.find(({ id }) => id === idOf(call.req.param('id'))) ?? notFound('回访不存在')
  const intention = findIntention(followup.intentionId)!
  const { id } = caller(call)
  const role = giverOf(intention) === id ? 'publisher' : intention.applicantId === id ? 'adopter' : undefined
  return role && sides.includes(role) ? followup : notFound('回访不存在')
}

adoptionFollowups.get('/adoption/followups/:id', signedIn, call => {
  const followup = followupOfPath(call, 'publisher', 'adopter')
  const viewer_role = roleIn(findIntention(followup.intentionId)!, caller(call))
  return ok<{ followup: AdoptionFollowup; viewer_role: string }>(call, { followup: followupRecord(followup, caller(call)), viewer_role })
})

const stillOpen = ({ status }: Followup) => status === 'pending' || refuse(409, 'FOLLOWUP_CLOSED', '这次回访已经结束')

adoptionFollowups.put('/adoption/followups/:id/submit', signedIn, async call => {
  const followup = followupOfPath(call, 'adopter')
  stillOpen(followup)
  const input = await bodyOf(call)
  const images = (Array.isArray(input.response_images) ? input.response_images : []).filter(image => typeof image === 'string')
  if (images.length > 6) refuse(400, 'INVALID_INPUT', '最多上传 6 张照片')
  followup.answer = { content: textOf(input.response_content, { name: '回访内容', min: 1, max: 2000 }), images, at: Date.now() }
  followup.status = 'completed'
  return ok<{ followup: AdoptionFollowup }>(call, { followup: followupRecord(followup, caller(call)) })
})

adoptionFollowups.put('/adoption/followups/:id/cancel', signedIn, call => {
  const followup = followupOfPath(call, 'publisher')
  stillOpen(followup)
  followup.status = 'cancelled'
  return ok(call)
})
