import { onScopeDispose } from 'vue'

import { bus, log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { openPage } from '@/utils/page/navigation'
import { usePagedList } from '@/utils/page/paged-list'

import { errorText } from '../errors'
import { toPositiveId } from '../ids'
import { apiPath, withQuery } from '../paths'
import { fieldsOf } from '../record'
import { buildAuthorProfileUrl } from './author'
import {
  applyAuthorBlockToList,
  applyReactionState,
  getNextReaction,
  getPostAuthorId,
  removePostFromList,
  type CommunityPost,
  type ReactionResult,
} from './post'
import { mayAct } from './post-actions'
import type { CommunityTopic } from './topic'

export interface PostsAnswer {
  posts?: CommunityPost[]
  pagination?: { page?: number; pages?: number; total?: number }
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
  /** Whether the viewer may react; leads a guest to the sign-in. */
  mayReact?(): boolean
  /** The post holds its new reaction. */
  onReaction?(post: CommunityPost): void
}

const pagesLeft = ({ posts, pagination }: PostsAnswer, page: number) =>
  Boolean(posts?.length) && (pagination?.page ?? page) < (pagination?.pages ?? 1)

const tell = (error: unknown, { text, ownWords, type = 'error' }: FailureToast) =>
  void showAppToast({ title: ownWords ? errorText(error, text) : text, type })

/** The client has told the user already; at the end of what a guest may read, with a way to sign in. */
const wasTold = (error: unknown) => {
  const { handled, code } = fieldsOf(error)
  return handled === true || code === 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE'
}

/** A new post, and the end of the session to which the hearts belong. */
const RELOADING = ['diaryPublished', 'auth:logged-out']

/**
 * The posts of one page and what happens to them: paging, reactions, a deleted post, a blocked author, a new post.
 * `listeners` are for the events of `CommunityPostList`; a page puts its own in place of those it handles otherwise.
 */
export function usePostFeed({
  load,
  hasMore = pagesLeft,
  firstFailure = { text: '加载失败，请稍后重试' },
  nextFailure,
  reactionFailure = { text: '操作失败，请稍后重试' },
  quietWhenTold = true,
  mayReact = mayAct,
  onReaction,
}: FeedOptions) {
  const list = usePagedList({
    load,
    items: answer => answer.posts ?? [],
    hasMore,
    onFailure(error, step) {
      const toast = step === 'first' ? firstFailure : nextFailure
      if (toast && !(quietWhenTold && wasTold(error))) tell(error, toast)
    },
  })
  const posts = list.items

  async function react(post: CommunityPost, tapped: 'up' | 'down') {
    if (!post.id || !mayReact()) return
    const reaction = getNextReaction(post, tapped)
    try {
      const result = await apiClient.post<ReactionResult>(apiPath`/community/posts/${post.id}/like`, { reaction })
      applyReactionState(post, result, reaction)
      onReaction?.(post)
    } catch (error) {
      log.error('a reaction was not taken', error)
      tell(error, reactionFailure)
    }
  }

  const reload = () => void list.reload()
  for (const event of RELOADING) bus.on(event, reload)
  onScopeDispose(() => {
    for (const event of RELOADING) bus.off(event, reload)
  })

  return {
    ...list,
    posts,
    listeners: {
      like: (post: CommunityPost) => react(post, 'up'),
      dislike: (post: CommunityPost) => react(post, 'down'),
      openDetail: openPost,
      comment: openPost,
      openAuthor,
      openTopic,
      loadMore: list.loadMore,
      postDeleted: (post: Pick<CommunityPost, 'id'>) => (posts.value = removePostFromList(posts.value, post.id).posts),
      postBlockChanged: ({ authorId, blocked }: { authorId: number; blocked: boolean }) =>
        (posts.value = applyAuthorBlockToList(posts.value, authorId, blocked).posts),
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
