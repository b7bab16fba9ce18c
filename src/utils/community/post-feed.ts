import { onScopeDispose } from 'vue'

import { bus, log, navigateTo } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { apiClient } from '../api-client'
import { showAppToast } from '../app-feedback'
import { toPositiveId } from '../ids'
import { errorText } from '../errors'
import { usePagedList } from '../paged-list'
import { apiPath, withQuery } from '../paths'
import { buildAuthorProfileUrl } from './author'
import {
  applyAuthorBlockToList,
  applyReactionState,
  getNextReaction,
  removePostFromList,
  type CommunityPost,
  type ReactionResult,
} from './post'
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

interface FeedOptions {
  load(page: number): Promise<PostsAnswer>
  /** By default the answer's page stands below its pages. */
  hasMore?(answer: PostsAnswer, page: number, held: number): boolean
  onFirstFailure?: FailureToast
  /** Without it a failed next page is only logged. */
  onNextFailure?: FailureToast
  onReactionFailure?: FailureToast
  /** Says nothing more where the client has told the user already. */
  quietWhenTold?: boolean
  isSignedIn?(): boolean
  /** After a reaction was taken; the post holds its new state. */
  onReaction?(post: CommunityPost): void
}

const LOAD_FAILED: FailureToast = { text: '加载失败，请稍后重试' }
const ACTION_FAILED: FailureToast = { text: '操作失败，请稍后重试' }

const wasTold = (error: unknown) => {
  const { handled, code } = (error ?? {}) as { handled?: boolean; code?: string }
  return handled === true || code === 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE'
}

const tell = (error: unknown, { text, ownWords, type = 'error' }: FailureToast) =>
  void showAppToast({ title: ownWords ? errorText(error, text) : text, type })

/**
 * The posts of one page and what happens to them: paging, reactions, a deleted post, a blocked author, a new post.
 * `view` goes to `CommunityPostList` as its properties, `listeners` as its events.
 */
export function usePostFeed(options: FeedOptions) {
  const { onFirstFailure = LOAD_FAILED, onNextFailure, onReactionFailure = ACTION_FAILED, quietWhenTold = true } = options
  const isSignedIn = options.isSignedIn ?? (() => useAuthStore().userInfo !== null)

  const list = usePagedList({
    load: options.load,
    items: answer => answer.posts ?? [],
    hasMore:
      options.hasMore ?? (({ posts, pagination }, page) => Boolean(posts?.length) && (pagination?.page ?? page) < (pagination?.pages ?? 1)),
    onFailure(error, step) {
      const toast = step === 'first' ? onFirstFailure : onNextFailure
      if (toast && !(quietWhenTold && wasTold(error))) tell(error, toast)
    },
  })
  const posts = list.items

  async function react(post: CommunityPost, tapped: 'up' | 'down') {
    if (!post.id) return
    if (!isSignedIn()) return void navigateTo('/pages/login/index')
    const reaction = getNextReaction(post, tapped)
    try {
      const result = await apiClient.post<ReactionResult>(apiPath`/community/posts/${post.id}/like`, { reaction })
      applyReactionState(post, result, reaction)
      options.onReaction?.(post)
    } catch (error) {
      log.error('a reaction was not taken', error)
      tell(error, onReactionFailure)
    }
  }

  const reload = () => void list.reload()
  bus.on('diaryPublished', reload)
  onScopeDispose(() => bus.off('diaryPublished', reload))

  return {
    ...list,
    posts,
    listeners: {
      like: (post: CommunityPost) => react(post, 'up'),
      dislike: (post: CommunityPost) => react(post, 'down'),
      openDetail: openPost,
      comment: openPost,
      openAuthor: openPostAuthor,
      openTopic: openTopic,
      loadMore: list.loadMore,
      postDeleted: (post: Pick<CommunityPost, 'id'>) => (posts.value = removePostFromList(posts.value, post.id).posts),
      postBlockChanged: ({ authorId, blocked }: { authorId: number; blocked: boolean }) =>
        (posts.value = applyAuthorBlockToList(posts.value, authorId, blocked).posts),
    },
  }
}

export function openPost({ id }: Pick<CommunityPost, 'id'>) {
  if (id) void navigateTo(withQuery('/pages/community/detail', { id }))
}

export function openTopic({ id }: Pick<CommunityTopic, 'id'>) {
  if (id) void navigateTo(withQuery('/pages/community/topic', { id }))
}

/** The author's profile; the viewer's own posts lead to their own. */
export function openPostAuthor({ author, user_id: userId }: CommunityPost) {
  const id = toPositiveId(author?.id ?? userId)
  if (!id) return
  const isViewer = toPositiveId(useAuthStore().userInfo?.id) === id
  void navigateTo(isViewer ? '/pages/user/profile-edit' : buildAuthorProfileUrl({ ...author, id }))
}
