import { formatTime } from '@/utils/dates'

import type { AdoptionPost } from './post'

export interface AdoptionFollowup {
  id: number
  intention_id?: number
  title?: string
  description?: string
  due_at?: string
  /** "pending", "completed" or "cancelled". */
  status?: string
  is_overdue?: boolean
  response_content?: string
  response_images?: string[]
  submitted_at?: string
  can_submit?: boolean
  post?: Partial<AdoptionPost>
}

export interface AdoptionFollowupContext {
  /** "publisher" or "adopter". */
  viewer_role?: string
  post?: AdoptionPost
  publisher?: { nickname?: string }
  adopter?: { nickname?: string }
  followups?: AdoptionFollowup[]
}

export const formatVisitTime = (time?: string) => formatTime(time, 'YYYY-MM-DD HH:mm') || '--'
