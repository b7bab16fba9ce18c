import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { currentSession } from '@/utils/api/session'
import { latestRun } from '@/utils/latest'
import { toNumber } from '@/utils/numbers'
import { mayAct } from '@/utils/page/sign-in'
import { apiPath } from '@/utils/paths'

import { applyReactionState, getNextReaction, type CommunityPost, type Reaction, type ReactionResult } from './post'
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

/** What is on its way for one post, whichever pages it was tapped on. */
interface Sending {
  runs: ReturnType<typeof latestRun>
  unanswered: number
  /** What the backend has said since. */
  known?: Shown
  /** How the post stood on each page before it was tapped there. */
  before: Map<CommunityPost, Shown>
}
const sending = new Map<string, Sending>()

/** A tap on like or dislike shows at once. The answer to the last tap settles it; when that fails, the post goes back to what the backend last said. */
export function useReactions({ onReaction, onFailure }: Options) {
  return async function react(post: CommunityPost, tapped: 'up' | 'down') {
    const { id } = post
    if (!id || !mayAct()) return
    const reaction = getNextReaction(post, tapped)
    const session = currentSession()
    const key = `${session}-${id}`
    const own: Sending = sending.get(key) ?? { runs: latestRun(), unanswered: 0, before: new Map() }
    sending.set(key, own)
    const before = own.before.get(post) ?? shownOf(post)
    own.before.set(post, before)
    own.unanswered += 1
    const isLatest = own.runs.begin()
    showReaction(post, reaction)

    let failure: { error: unknown } | undefined
    try {
      const result = await apiClient.post<ReactionResult>(apiPath`/community/posts/${id}/like`, { reaction }, false, { repeatable: true })
      own.known = shownOf(applyReactionState({ ...post, ...before, ...own.known }, result, reaction))
    } catch (error) {
      log.error('a reaction was not taken', error)
      failure = { error }
    }
    own.unanswered -= 1
    // A later tap has settled it.
    if (sending.get(key) !== own) return
    if (session !== currentSession()) return void sending.delete(key)
    if (failure && isLatest()) onFailure(failure.error)
    if (own.unanswered && (failure || !isLatest())) return
    sending.delete(key)
    if (own.known) tellPostChange({ id, ...own.known })
    else for (const [held, shown] of own.before) Object.assign(held, shown)
    if (!failure) onReaction?.(reaction)
  }
}

function showReaction(post: CommunityPost, reaction: Reaction) {
  const gained = Number(reaction === 'up') - Number(getNextReaction(post, 'up') === 'none')
  applyReactionState(post, { viewer_reaction: reaction, like_count: Math.max(0, toNumber(post.like_count) + gained) })
}
