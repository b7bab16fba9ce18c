import type { AgreementState } from '@/utils/adoption/agreement'

import type { AdoptionPlace, AdoptionPost } from './post'

export interface IntentionAnswer {
  question_id?: number | string
  question?: string
  type?: string
  /** A list for "multi". */
  value?: string | string[]
}

/** The agreement of an application, as far as its card shows it. */
export interface IntentionAgreementSummary extends AgreementState {
  instanceId?: number
  title?: string
  viewerCanSignNow?: boolean
  viewerSignerStatus?: string
  contractNo?: string
  signerCount?: number
  completedSignerCount?: number
}

export interface AdoptionIntention extends AdoptionPlace {
  id: number
  /** "pending", "accepted" or "rejected". */
  status?: string
  create_time?: string
  /** When the giver first read the answers. */
  read_at?: string
  intro?: string
  /** The list, or its JSON text. */
  answers?: IntentionAnswer[] | string
  applicant?: { id?: number; nickname?: string; avatar?: string }
  post?: AdoptionPost
  can_view_post_detail?: boolean
  /** Somebody else is signing for the same animal. */
  postAgreementLockedByOther?: boolean
  agreement?: IntentionAgreementSummary
}
