import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { currentSession } from '@/utils/api/session'
import { latestRun } from '@/utils/latest'
import { toNumber } from '@/utils/numbers'
import { mayAct } from '@/utils/page/sign-in'
import { apiPath } from '@/utils/paths'

import { applyReactionState, getNextReaction, getViewerReaction, type CommunityPost, type Reaction, type ReactionResult } from './post'
import { tellPostChange } from './post-changes'

type Shown = Pick<CommunityPost, 'viewer_reaction' | 'is_liked' | 'is_disliked' | 'like_count'>

const shownOf = ({ viewer_reaction, is_liked, is_disliked, like_count }: CommunityPost): Shown => ({
  viewer_reaction,
  is_liked,
  is_disliked,
  like_count,
})

interface Options {
  /** The backend has taken it. */
  onReaction?(reaction: Reaction): void
  onFailure(error: unknown): void
}

/** The posts with a reaction on its way, whichever page it was tapped on. */
const sending = new Map<string, { runs: ReturnType<typeof latestRun>; known: Shown }>()

/** A tap on like or dislike shows at once. The answer to the last tap settles it; when that fails, the post goes back to what the backend last said. */
export function useReactions({ onReaction, onFailure }: Options) {
  return async function react(post: CommunityPost, tapped: 'up' | 'down') {
    const { id } = post
    if (!id || !mayAct()) return
    const reaction = getNextReaction(post, tapped)
    const session = currentSession()
    const key = `${session}-${id}`
    const own = sending.get(key) ?? { runs: latestRun(), known: shownOf(post) }
    sending.set(key, own)
    const isLatest = own.runs.begin()
    showReaction(post, reaction)

    let failure: { error: unknown } | undefined
    try {
      const result = await apiClient.post<ReactionResult>(apiPath`/community/posts/${id}/like`, { reaction }, false, { repeatable: true })
      own.known = shownOf(applyReactionState({ ...post, ...own.known }, result, reaction))
    } catch (error) {
      log.error('a reaction was not taken', error)
      failure = { error }
    }
    if (!isLatest()) return
    sending.delete(key)
    if (session !== currentSession()) return
    // To this page too: its list may have been loaded anew since the tap.
    tellPostChange({ id, ...own.known })
    if (failure) return onFailure(failure.error)
    onReaction?.(getViewerReaction(own.known))
  }
}

function showReaction(post: CommunityPost, reaction: Reaction) {
  const gained = Number(reaction === 'up') - Number(getNextReaction(post, 'up') === 'none')
  applyReactionState(post, { viewer_reaction: reaction, like_count: Math.max(0, toNumber(post.like_count) + gained) })
}
