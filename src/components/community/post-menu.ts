import { shallowRef } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import {
  applyAuthorBlockToList,
  buildPostActions,
  buildPostEditUrl,
  removePostFromList,
  type CommunityPost,
  type PostAction,
} from '@/utils/community/post'
import { deletePost, toggleAuthorBlock } from '@/utils/community/post-actions'
import { showAppActionSheet, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { openPage } from '@/utils/page/navigation'
import { mayAct } from '@/utils/page/sign-in'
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

/** What the "···" of a card offers. The list stays as it is: its page hears what happened. */
export function usePostMenu(posts: () => CommunityPost[], reports: Reports) {
  /** The post in the share sheet. */
  const shared = shallowRef<CommunityPost>()

  function fail(action: PostActionFailure['action'], post: CommunityPost, error: unknown, text: string) {
    log.error(`could not ${action} from a post's menu`, error)
    void showAppToast({ title: errorText(error, text), type: 'error' })
    reports.failed({ action, post, error })
  }

  const run: Record<PostAction['key'], (post: CommunityPost) => unknown> = {
    share: post => (shared.value = post),

    edit: ({ id }) => openPage(buildPostEditUrl(id, { from: 'list' })),

    report: ({ id }) => mayAct() && openPage(withQuery('/pages/community/report', { id })),

    async delete(post) {
      try {
        if (!(await deletePost(post))) return
        reports.deleted({ ...post, removedCount: removePostFromList(posts(), post.id).removedCount || 1 })
        void showAppToast({ title: '删除成功', type: 'success' })
      } catch (error) {
        fail('delete', post, error, '删除失败，请重试')
      }
    },

    async block(post) {
      const label = post.author?.is_blocked ? '取消拉黑' : '拉黑'
      try {
        const change = await toggleAuthorBlock(post)
        if (!change) return
        const { removedCount } = applyAuthorBlockToList(posts(), change.authorId, change.blocked)
        reports.blockChanged({ ...change, post, removedCount })
        void showAppToast({ title: `已${label}`, type: 'success' })
      } catch (error) {
        fail('block', post, error, `${label}失败`)
      }
    },
  }

  async function openMenu(post: CommunityPost) {
    if (!post.id) return
    const actions = buildPostActions(post, { currentUserId: useAuthStore().userInfo?.id })
    const dangerIndexes = actions.flatMap(({ warn }, index) => (warn ? [index] : []))
    const chosen = await showAppActionSheet({ itemList: actions.map(({ label }) => label), dangerIndexes }).catch(() => undefined)
    const action = chosen && actions[chosen.tapIndex]
    if (action) await run[action.key](post)
  }

  return { shared, openMenu }
}
