import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toPositiveId } from '@/utils/ids'
import { onAppEvent } from '@/utils/page/events'
import { openPage } from '@/utils/page/navigation'
import { pagesLeft, usePagedList } from '@/utils/page/paged-list'
import { onNewViewer } from '@/utils/page/sign-in'
import { withQuery } from '@/utils/paths'
import { fieldsOf, recordsOf } from '@/utils/record'
import { onRelationChange } from '@/utils/user/relation'

import { buildAuthorProfileUrl } from './author'
import { type CommunityPost, getPostAuthorId, type Reaction, readPost } from './post'
import { followPostChanges, onPostDeleted } from './post-changes'
import { useReactions } from './reactions'
import type { CommunityTopic } from './topic'

export interface PostsAnswer {
  posts?: CommunityPost[]
  pagination?: { page?: number; pages?: number; total?: number }
}

/** What `CommunityPostList` tells of a post that was deleted, and of an author who was blocked or let back. */
export type DeletedPost = Pick<CommunityPost, 'id'> & { removedCount?: number }
export interface BlockedAuthor {
  authorId: number
  blocked: boolean
  removedCount?: number
}

interface FailureToast {
  text: string
  /** The backend's own words, where it sent some, come first. */
  ownWords?: boolean
  type?: 'error' | 'warning'
}

/** Where the pages with posts differ; the home feed is as it comes. */
interface FeedOptions {
  load(page: number): Promise<PostsAnswer>
  /** By default the answer's page stands below its pages. */
  hasMore?(answer: PostsAnswer, page: number, held: number): boolean
  firstFailure?: FailureToast
  /** Without it a failed next page is only logged. */
  nextFailure?: FailureToast
  reactionFailure?: FailureToast
  /** False tells of a failed load also where the client has told the user already. */
  quietWhenTold?: boolean
  /** The backend has taken it. */
  onReaction?(reaction: Reaction): void
  /** Whether what "diaryPublished" tells of may stand in this list. */
  concerns?(published: unknown): boolean
  /** False keeps the posts of an author who was blocked on another page. */
  dropsBlocked?: boolean
}

const morePosts = (answer: PostsAnswer, page: number) => Boolean(answer?.posts?.length) && pagesLeft(answer, page)

const tell = (error: unknown, { text, ownWords, type = 'error' }: FailureToast) =>
  void showAppToast({ title: ownWords ? errorText(error, text) : text, type })

/** The client has told the guest already, with a way to sign in. */
const isGuestLimit = (error: unknown) => fieldsOf(error).code === 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE'
const wasTold = (error: unknown) => fieldsOf(error).handled === true || isGuestLimit(error)

/**
 * The posts of one page and what happens to them: paging, reactions, a deleted post, a blocked author, a new post.
 * `listeners` are for the events of `CommunityPostList`; a page puts its own in place of those it handles otherwise.
 */
export function usePostFeed({
  load,
  hasMore = morePosts,
  firstFailure = { text: '加载失败，请稍后重试' },
  nextFailure,
  reactionFailure = { text: '操作失败，请稍后重试' },
  quietWhenTold = true,
  onReaction,
  concerns = () => true,
  dropsBlocked = true,
}: FeedOptions) {
  /** A guest has read as far as guests may: the next page waits for a sign-in, it didn't fail. */
  const limited = ref(false)
  const list = usePagedList({
    load,
    items: answer => recordsOf<CommunityPost>(answer?.posts).map(readPost),
    hasMore,
    onFailure(error, step) {
      limited.value = isGuestLimit(error)
      log.error('posts failed to load', error)
      const toast = step === 'first' ? firstFailure : nextFailure
      if (toast && !(quietWhenTold && wasTold(error))) tell(error, toast)
    },
  })
  const posts = list.items

  const react = useReactions({
    onReaction,
    onFailure: error => tell(error, reactionFailure),
  })
  function drop(authorId: number) {
    const theirs = posts.value.filter(post => getPostAuthorId(post) === authorId)
    if (theirs.length) list.remove(...theirs.map(({ id }) => id))
  }

  followPostChanges(() => posts.value, list.change)
  onPostDeleted(list.remove)
  onRelationChange(({ id, is_blocked }) => {
    if (is_blocked === undefined) return
    if (dropsBlocked && is_blocked) drop(id)
    // The posts of others have more or fewer comments now.
    void list.refresh({ whole: true })
  })
  onAppEvent('diaryPublished', published => concerns(published) && list.refresh())
  // Whoever signs in keeps their place, and reads on where guests have to stop.
  onNewViewer(async () => {
    const goesOn = limited.value
    limited.value = false
    await list.reload({ whole: Boolean(useAuthStore().userInfo) })
    if (goesOn && list.state.value === 'more') void list.loadMore()
  })

  return {
    ...list,
    posts,
    /** Nothing failed: there is more for whoever signs in. */
    limited,
    state: computed(() => (limited.value && list.state.value === 'moreFailed' ? 'more' : list.state.value)),
    listeners: {
      like: (post: CommunityPost) => void react(post, 'up'),
      dislike: (post: CommunityPost) => void react(post, 'down'),
      openDetail: openPost,
      comment: openPost,
      openAuthor,
      openTopic,
      loadMore: list.loadMore,
      postBlockChanged: ({ authorId, blocked }: BlockedAuthor) => blocked && drop(authorId),
    },
  }
}

function openPost({ id }: Pick<CommunityPost, 'id'>) {
  if (id) void openPage(withQuery('/pages/community/detail', { id }))
}

function openTopic({ id }: Pick<CommunityTopic, 'id'>) {
  if (id) void openPage(withQuery('/pages/community/topic', { id }))
}

/** The author's profile; the viewer's own posts lead to their own. */
function openAuthor(post: CommunityPost) {
  const id = getPostAuthorId(post)
  if (!id) return
  const isViewer = toPositiveId(useAuthStore().userInfo?.id) === id
  void openPage(isViewer ? '/pages/user/profile-edit' : buildAuthorProfileUrl({ ...post.author, id }))
}
