import type { PetProfile } from '@/utils/pet/profile'
import { fieldsOf, isRecord, type Fields } from '@/utils/record'

/** Somebody with whom a pet is shared, or who was asked to join. */
export interface PetCollaborator {
  key: string
  userId: unknown
  name: string
  avatar: string
  status: 'accepted' | 'pending'
}

export interface PetCollaborationSummary {
  /** The viewer's relation to the pet, where anybody told it. */
  role: string
  accepted: PetCollaborator[]
  pending: PetCollaborator[]
}

export type ListedPet = PetProfile & { collaboration_summary: PetCollaborationSummary }

const MOST_SHOWN = 3

const firstOf = (...values: unknown[]) => values.find(Boolean)
const firstText = (...values: unknown[]) => String(firstOf(...values) ?? '')

/** Reads one entry; the person may stand in a record of their own, under any of three names. */
function normalizePetCollaborator(entry: Fields, usual: PetCollaborator['status']): PetCollaborator {
  const person = fieldsOf(firstOf(entry.targetUser, entry.collaborator, entry.user, entry))
  const status = /pending|wait/i.test(firstText(entry.status, entry.inviteStatus, usual)) ? 'pending' : 'accepted'
  const name = firstText(entry.displayName, entry.name, person.nickname, person.name, person.phone, '协作者')
  // An entry's own id can be that of the collaboration.
  const userId = firstOf(entry.userId, entry.collaboratorId, person.id)
  return {
    key: `${status}-${firstText(entry.id, userId, name)}`,
    userId,
    name,
    avatar: firstText(entry.avatar, person.avatar),
    status,
  }
}

function entriesOf(list: unknown, usual: PetCollaborator['status']): PetCollaborator[] {
  return Array.isArray(list) ? list.filter(isRecord).map(entry => normalizePetCollaborator(entry, usual)) : []
}

/** Who shares this pet: by the answer about its co-carers, else by what the pet's own record says. */
export function buildPetCollaborationSummary(pet: PetProfile, answer?: unknown): PetCollaborationSummary {
  const record = pet as PetProfile & Fields
  const { pet: answeredPet, owner, collaborators, pendingInvitations } = fieldsOf(answer)
  const role = firstText(pet.collaboration_role, record.collaborationRole, fieldsOf(answeredPet).collaborationRole)
  let accepted = entriesOf(collaborators, 'accepted')
  let pending = entriesOf(pendingInvitations, 'pending')

  if (!accepted.length && !pending.length) {
    const own = entriesOf(record.collaborators, 'accepted')
    accepted = own.filter(({ status }) => status === 'accepted')
    pending = own.filter(({ status }) => status === 'pending')
  }
  if (!pending.length) pending = entriesOf(record.pendingInvitations, 'pending')

  if (role === 'collaborator' && isRecord(owner)) {
    const first = normalizePetCollaborator(owner, 'accepted')
    const isListed = first.userId && accepted.some(({ userId }) => String(userId) === String(first.userId))
    if (!isListed) accepted = [first, ...accepted]
  }
  return { role, accepted, pending }
}

const isShared = ({ role, accepted }: PetCollaborationSummary) => accepted.length > 0 || role === 'collaborator'

export function getPetShareBadge({ collaboration_summary: summary }: ListedPet): { text: string; pending: boolean } | null {
  if (isShared(summary)) return { text: '共同养宠 · 已共享', pending: false }
  return summary.pending.length ? { text: '邀请待对方同意', pending: true } : null
}

const namesOf = (people: PetCollaborator[]) =>
  people
    .map(({ name }) => name)
    .filter(Boolean)
    .slice(0, MOST_SHOWN)
    .join('、')

export const breedLine = (pet: PetProfile) => pet.breed || pet.type || '宠物'

/** "柯基 · 与 老陈 共同管理" */
export function formatPetSub(pet: ListedPet): string {
  const { accepted, pending, role } = pet.collaboration_summary
  const carers = namesOf(accepted)
  if (carers) return `${breedLine(pet)} · 与 ${carers} 共同管理`
  if (role === 'collaborator') return `${breedLine(pet)} · 共同记录中`
  const invited = namesOf(pending)
  return invited ? `${breedLine(pet)} · 已邀请 ${invited}` : breedLine(pet)
}

export const getPetCollaboratorAvatars = ({ collaboration_summary: { accepted, pending } }: ListedPet) =>
  [...accepted, ...pending].slice(0, MOST_SHOWN)

export const initialOf = ({ name }: PetCollaborator) => [...name.trim()][0] ?? '人'
