import { randomBytes } from 'node:crypto'

import type {
  CollaboratorLookupResult,
  InvitationSendResult,
  PetCollaborationInfo,
  PetInvitation,
} from '../../src/pages/pet/collaborators/collaborators'
import { tell } from '../chat/notices'
import { area, bodyOf, caller, mobileIn, notFound, ok, refuse, signedIn, textOf, type Call } from '../http'
import { DAY, MINUTE } from '../times'
import { refuseBlocked } from '../user/circles'
import { findUser, users, type User } from '../user/users'
import { carerOf, carers, newId, ownPetOf, petOf, pets, type Pet } from './pets'

const INVITATION_LIFE = 7 * DAY

interface Invitation {
  id: number
  code: string
  petId: number
  inviterId: number
  targetId: number
  message: string
  status: 'pending' | 'accepted' | 'revoked'
  sentAt: number
  expiresAt: number
}

const invitation = (
  id: number,
  code: string,
  petName: string,
  targetId: number,
  expiresIn: number,
  status: Invitation['status'] = 'pending',
): Invitation => {
  const pet = pets.find(({ name }) => name === petName)!
  const expiresAt = Date.now() + expiresIn * DAY
  return {
    id,
    code,
    petId: pet.id,
    inviterId: pet.ownerId,
    targetId,
    message: `一起照顾${petName}吧！`,
    status,
    sentAt: expiresAt - INVITATION_LIFE,
    expiresAt,
  }
}
const invitations: Invitation[] = [
  invitation(1, 'milk-tea-3', '奶茶', 3, 5),
  invitation(2, 'bunny-1', '团团', 1, 3),
  invitation(3, 'expired-1', '胖橘', 1, -2),
  invitation(4, 'revoked-1', 'Lucky', 1, 4, 'revoked'),
  invitation(5, 'joined-1', '面包', 1, 1, 'accepted'),
]

export const petCarers = area()

/** The one that the path names, if it is for this user and its pet still exists. */
const findInvitation = (call: Call, user: User) =>
  invitations.find(
    ({ code, targetId, petId }) => code === call.req.param('code') && targetId === user.id && pets.some(({ id }) => id === petId),
  )

function invitationRecord({ id, petId, inviterId, targetId, message, expiresAt, status }: Invitation): PetInvitation {
  const pet = pets.find(one => one.id === petId)
  const inviter = findUser(inviterId)
  const target = findUser(targetId)
  return {
    id,
    status: status === 'pending' && expiresAt < Date.now() ? 'expired' : status,
    pet: pet && { name: pet.name, avatar: pet.avatar, breed: pet.breed, type: pet.type },
    inviter: inviter && { nickname: inviter.nickname },
    inviteMessage: message,
    targetUser: target && { nickname: target.nickname, avatar: target.avatar },
    expiresAt: new Date(expiresAt).toISOString(),
  }
}

petCarers.get('/pets/invitations/:code', call => {
  const user = call.get('user')
  if (!user) return ok<{ status: string }>(call, { status: 'error' })
  const found = findInvitation(call, user)
  return ok<{ invitation?: PetInvitation }>(call, found ? { invitation: invitationRecord(found) } : {})
})

petCarers.post('/pets/invitations/:code/accept', signedIn, call => {
  const user = caller(call)
  const found = findInvitation(call, user) ?? notFound('邀请不存在')
  const alreadyAccepted = carers.some(({ petId, userId }) => petId === found.petId && userId === user.id)
  if (!alreadyAccepted) {
    const { status } = invitationRecord(found)
    if (status !== 'pending') refuse(400, 'INVITATION_CLOSED', status === 'expired' ? '邀请已过期' : '邀请已被撤回')
    carers.push({ id: newId(), petId: found.petId, userId: user.id, acceptedAt: new Date().toISOString() })
  }
  found.status = 'accepted'
  return ok<{ invitation: PetInvitation; alreadyAccepted: boolean }>(call, { invitation: invitationRecord(found), alreadyAccepted })
})

petCarers.get('/pets/:id/collaborators', signedIn, call => {
  const pet = petOf(call)
  const isOwner = pet.ownerId === caller(call).id
  const pending = invitations.filter(({ petId, status, expiresAt }) => petId === pet.id && status === 'pending' && expiresAt > Date.now())
  return ok<PetCollaborationInfo>(call, {
    pet: { name: pet.name, type: pet.type, avatar: pet.avatar, collaborationRole: isOwner ? 'owner' : 'collaborator' },
    owner: publicUser(findUser(pet.ownerId)!),
    permissions: { canInvite: isOwner },
    collaborators: carers
      .filter(({ petId }) => petId === pet.id)
      .map(({ id, userId, acceptedAt }) => {
        const { nickname, avatar } = findUser(userId)!
        return { id, userId, displayName: nickname, avatar, acceptedAt }
      }),
    pendingInvitations: isOwner ? pending.map(invitationRecord) : [],
  })
})

const publicUser = ({ id, nickname, avatar }: User) => ({ id, nickname, avatar })

petCarers.get('/pets/:id/collaborators/lookup', signedIn, call => {
  const pet = ownPetOf(call)
  const { phone: typed, userId, identifier } = call.req.query()
  const phone = mobileIn(typed ?? identifier)
  const found = users.find(user => !user.disabled && (user.phone === phone || String(user.id) === userId || user.nickname === identifier))
  if (!found) return ok<CollaboratorLookupResult>(call, { lookupStatus: 'user_not_found' })
  const pending = pendingFor(pet, found.id)
  const lookupStatus = found.id === pet.ownerId ? 'self' : carerOf(pet, found) ? 'already_collaborator' : pending ? 'pending' : 'ok'
  // A phone number is shown only to whoever knew it already.
  const collaborator = { ...publicUser(found), phone: found.phone === phone ? phone : undefined }
  return ok<CollaboratorLookupResult>(call, { lookupStatus, collaborator, pendingInvitation: pending && invitationRecord(pending) })
})

const pendingFor = (pet: Pet, userId: number) =>
  invitations.find(
    ({ petId, targetId, status, expiresAt }) => petId === pet.id && targetId === userId && status === 'pending' && expiresAt > Date.now(),
  )

petCarers.post('/pets/:id/invitations', signedIn, async call => {
  const pet = ownPetOf(call)
  const input = await bodyOf(call)
  const target = findUser(input.targetUserId)
  if (!target || target.disabled) return ok<InvitationSendResult>(call, { inviteStatus: 'user_not_found' })
  if (target.id === pet.ownerId) refuse(400, 'CANNOT_INVITE_SELF', '不能邀请自己')
  if (carerOf(pet, target))
    return ok<InvitationSendResult>(call, { inviteStatus: 'already_collaborator', collaborator: publicUser(target) })
  refuseBlocked(caller(call), target, '邀请')

  const message = textOf(input.inviteMessage, { name: '留言', max: 200 })
  const times = { sentAt: Date.now(), expiresAt: Date.now() + INVITATION_LIFE }
  const waiting = pendingFor(pet, target.id)
  const justSent = waiting !== undefined && Date.now() - waiting.sentAt < MINUTE
  const sent: Invitation = waiting ?? {
    id: newId(),
    code: randomBytes(9).toString('base64url'),
    petId: pet.id,
    inviterId: pet.ownerId,
    targetId: target.id,
    message,
    status: 'pending',
    ...times,
  }
  if (!waiting) invitations.push(sent)
  else if (!justSent) Object.assign(waiting, times, { message })
  const inviteStatus = !waiting ? 'created' : justSent ? 'pending_existing' : 'resent'
  if (!justSent) {
    const link = { url: `/pages/pet/invite-accept?code=${sent.code}`, text: '查看邀请' }
    const title = `${caller(call).nickname}邀请你一起照顾${pet.name}`
    tell(target.id, title, message || `接受后，你可以看到${pet.name}的记录，也可以一起记录。`, link, { scene: 'pet-collab-invite' })
  }
  return ok<InvitationSendResult & { invitation: { code: string } }>(call, {
    inviteStatus,
    invitation: { ...invitationRecord(sent), code: sent.code },
  })
})

petCarers.delete('/pets/:id/collaborators/:carer', signedIn, call => {
  const leaving = call.req.param('carer') === 'self'
  const pet = leaving ? petOf(call) : ownPetOf(call)
  const carer = leaving
    ? carerOf(pet, caller(call))
    : carers.find(({ id, petId }) => petId === pet.id && id === Number(call.req.param('carer')))
  if (!carer) return notFound('协作者不存在')
  carers.splice(carers.indexOf(carer), 1)
  // Who comes back to the old invitation is told that it no longer holds.
  for (const one of invitations) if (one.petId === pet.id && one.targetId === carer.userId) one.status = 'revoked'
  return ok(call)
})
