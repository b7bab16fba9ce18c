import { isOwnComment, type CommentItem, type ShownComment } from '@/utils/community/comments'
import { copy } from '@/utils/device/copy'
import { offerActions, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { useSubmit } from '@/utils/page/submit'
import { trimmed } from '@/utils/text'

import type { useCommentList } from './comment-list'
import { words, type CommentSectionProps } from './section'

interface Options {
  props: Readonly<CommentSectionProps>
  list: ReturnType<typeof useCommentList>
  ensureLoggedIn(): Promise<boolean>
  report(comment: CommentItem): void
}

/** What can be done with a comment or reply that stands there. */
export function useCommentActions({ props, list, ensureLoggedIn, report }: Options) {
  const own = () => words[props.variant ?? 'community']

  const { run: sendLike } = useSubmit(async (comment: ShownComment) => props.toggleLike!(comment), {
    failed: error => errorText(error, '操作失败', ['message']),
    logged: 'a like of a comment was not taken',
    follow(answer, tapped) {
      const comment = list.find(tapped)
      if (!comment) return
      const liked = typeof answer?.isLiked === 'boolean' ? answer.isLiked : !tapped.is_liked
      if (liked !== Boolean(comment.is_liked)) comment.like_count = Math.max(0, toNumber(comment.like_count) + (liked ? 1 : -1))
      comment.is_liked = liked
      comment.viewer_reaction = liked ? 'up' : 'none'
      list.change()
    },
  })

  async function toggleCommentLike(comment: ShownComment) {
    if (comment.id && props.toggleLike && (await ensureLoggedIn())) await sendLike(comment)
  }

  const { run: removeComment } = useSubmit(async (comment: ShownComment) => props.deleteComment!(comment), {
    ask: () => ({
      title: '删除评论',
      content: '确定要删除这条评论吗？',
      confirmText: '删除',
      confirmColor: own().deleteColor,
    }),
    done: '已删除',
    failed: error => errorText(error, '删除失败', ['message']),
    logged: 'a comment could not be deleted',
    follow(answer, comment) {
      const gone = list.find(comment) ?? comment
      list.remove(comment)
      const deleted = Math.max(1, toNumber(answer?.deleted_count ?? 1))
      // What was still under review here was never counted here, though others may have seen it since.
      const uncounted = [gone, ...gone.replies].filter(({ audit_status }) => audit_status === 'pending').length
      const counted = toNumber(answer?.counted_count ?? answer?.deleted_count ?? 1)
      list.applyTotalDelta(-deleted, -Math.max(0, Math.min(counted, deleted - uncounted)))
    },
  })

  function copyCommentContent({ content }: CommentItem) {
    const text = trimmed(content)
    return text ? copy(text, own().copied, '复制失败') : showAppToast({ title: '暂无可复制内容', type: 'warning' })
  }

  function openCommentActionPopup(comment: ShownComment) {
    const isOwn = isOwnComment(comment, props.currentUserId)
    const actions: Parameters<typeof offerActions>[0] = [['复制内容', () => copyCommentContent(comment)]]
    if (isOwn && props.deleteComment) actions.push(['删除', () => removeComment(comment)])
    if (!isOwn && props.enableReport) actions.push(['举报评论', async () => (await ensureLoggedIn()) && report(comment)])
    return offerActions(actions)
  }

  return { toggleCommentLike, openCommentActionPopup }
}
