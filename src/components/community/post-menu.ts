import { shallowRef } from 'vue'

import { useAuthStore } from '@/stores/auth'
import {
  applyAuthorBlockToList,
  buildPostActions,
  buildPostEditUrl,
  type CommunityPost,
  getBlockConfirmCopy,
  getPostAuthorId,
  type PostAction,
  removePostFromList,
} from '@/utils/community/post'
import { deletePost, toggleAuthorBlock } from '@/utils/community/post-actions'
import { offerActions } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { openPage } from '@/utils/page/navigation'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { withQuery } from '@/utils/paths'

export interface AuthorBlockChange {
  authorId: number
  blocked: boolean
  post: CommunityPost
  /** How many of the author's posts the list held. */
  removedCount: number
}

export interface PostActionFailure {
  action: 'delete' | 'block'
  post: CommunityPost
  error: unknown
}

interface Reports {
  deleted(post: CommunityPost & { removedCount: number }): void
  blockChanged(change: AuthorBlockChange): void
  failed(failure: PostActionFailure): void
}

/** What the "···" of a post offers. The list stays as it is: its page hears what happened. `from` is where an edit returns to. */
export function usePostMenu(posts: () => CommunityPost[], reports: Reports, { from = 'list' } = {}) {
  /** The post in the share sheet. */
  const shared = shallowRef<CommunityPost>()

  /** The page hears of a failure too. */
  const reporting =
    <Answer>(action: PostActionFailure['action'], send: (post: CommunityPost) => Promise<Answer>) =>
    (post: CommunityPost) =>
      send(post).catch((error: unknown) => {
        reports.failed({ action, post, error })
        throw error
      })

  const { run: confirmDelete } = useSubmit(reporting('delete', deletePost), {
    ask: () => ({
      title: '确认删除',
      content: '删除后无法恢复，确认删除这条分享吗？',
      confirmText: '删除',
      confirmColor: '#ff3b30',
    }),
    done: '删除成功',
    failed: error => errorText(error, '删除失败，请重试'),
    logged: "could not delete from a post's menu",
    follow: (_, post) => reports.deleted({ ...post, removedCount: removePostFromList(posts(), post.id).removedCount || 1 }),
  })

  const blockLabel = ({ author }: CommunityPost) => (author?.is_blocked ? '取消拉黑' : '拉黑')
  /** A block takes the author's posts out of the list at once, so they are counted before. */
  async function toggleBlock(post: CommunityPost) {
    const { removedCount } = applyAuthorBlockToList(posts(), getPostAuthorId(post), !post.author?.is_blocked)
    return { ...(await toggleAuthorBlock(post)), removedCount }
  }

  const { run: confirmBlock } = useSubmit(reporting('block', toggleBlock), {
    ask({ author }) {
      const { label, content } = getBlockConfirmCopy(author?.is_blocked)
      return { title: label, content }
    },
    done: ({ blocked }) => (blocked ? '已拉黑' : '已取消拉黑'),
    failed: (error, post) => errorText(error, `${blockLabel(post)}失败`),
    logged: "could not block from a post's menu",
    follow: (change, post) => reports.blockChanged({ ...change, post }),
  })

  const run: Record<PostAction['key'], (post: CommunityPost) => unknown> = {
    share: post => (shared.value = post),
    edit: ({ id }) => openPage(buildPostEditUrl(id, { from })),
    report: ({ id }) => mayAct() && openPage(withQuery('/pages/community/report', { id })),
    delete: confirmDelete,
    block: post => mayAct() && getPostAuthorId(post) && confirmBlock(post),
  }

  async function openMenu(post: CommunityPost) {
    if (!post.id) return
    const actions = buildPostActions(post, { currentUserId: useAuthStore().userInfo?.id })
    const dangerIndexes = actions.flatMap(({ warn }, index) => (warn ? [index] : []))
    await offerActions(
      actions.map(({ key, label }) => [label, () => run[key](post)]),
      { dangerIndexes },
    )
  }

  return { shared, openMenu }
}
