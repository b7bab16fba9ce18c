import type { IntentionAnswer } from '../../src/pages/adoption/intention'
import type { AdoptionPlace } from '../../src/pages/adoption/post'

export interface Post {
  id: number
  giverId: number
  name: string
  photos: string[]
  remark: string
  typeId?: number
  breedId?: number
  gender: 'male' | 'female' | ''
  birthDate: string
  sterilized?: boolean
  place: AdoptionPlace
  verifiedOnly: boolean
  status: 'active' | 'paused' | 'adopted'
  createdAt: number
  deletedAt?: number
  views: number
  /** The application that led to the adoption. */
  adoptedBy?: number
}

export interface Intention {
  id: number
  postId: number
  applicantId: number
  answers: IntentionAnswer[]
  intro: string
  place: AdoptionPlace
  status: 'pending' | 'accepted' | 'rejected'
  createdAt: number
  readAt?: number
}

export interface Signer {
  id: number
  userId: number
  slot: 'giver' | 'adopter'
  signedAt?: number
}

export interface Agreement {
  id: number
  intentionId: number
  /** Of the animal: what both sign for, whatever its post says later. */
  petName: string
  contractNo: string
  createdAt: number
  expireAt: number
  /** In the order in which they sign. */
  signers: [giver: Signer, adopter: Signer]
  cancelled?: boolean
  letter?: { pages: string[]; hash: string; readyAt: number }
}

export interface Followup {
  id: number
  intentionId: number
  title: string
  description: string
  dueAt: number
  status: 'pending' | 'completed' | 'cancelled'
  answer?: { content: string; images: string[]; at: number }
}
