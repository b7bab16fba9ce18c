import type { PublishDraft } from '@/stores/pet-album'
import type { CommunityPost } from '@/utils/community/post'

export interface QuickSheetProps {
  /** Part of its host's page instead of a sheet above it; the host calls `submit`. */
  embedded?: boolean
  /** Opens the post once it is saved. */
  navigateOnSuccess?: boolean
  showTopicHotHead?: boolean
  showTopicActionBlock?: boolean
  /** Goes along with everything that is saved. */
  extraPayload?: object
  /** Asking for help needs an audience. */
  forcePublicVisibility?: boolean
}

/** What the sheet begins with; the draft's fields come first. */
export interface QuickSheetShowOptions extends PublishDraft {
  draft?: PublishDraft
  /** With "edit" the sheet changes `post`. */
  mode?: 'create' | 'edit'
  post?: CommunityPost
}

/** For a host that draws the buttons. */
export interface QuickSheetStatePayload {
  canSubmit: boolean
  submitting: boolean
  uploading: boolean
  mode: 'create' | 'edit'
  submitButtonText: string
  visibility: 'public' | 'private'
}

export interface QuickSheetSubmittedPayload {
  postId: number | null
  mode: 'create' | 'edit'
  visibility: 'public' | 'private'
}
