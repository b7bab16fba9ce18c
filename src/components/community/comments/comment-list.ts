import { computed, ref, watch } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import {
  isOwnComment,
  normalizeCommentItem,
  pageSizeOf,
  type CommentCountChange,
  type CommentItem,
  type CommentsAnswer,
  type ShownComment,
} from '@/utils/community/comments'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { numberOf, toNumber } from '@/utils/numbers'
import { pagesLeft, usePagedList } from '@/utils/page/paged-list'
import { fieldsOf, recordsOf } from '@/utils/record'
import { onRelationChange } from '@/utils/user/relation'

import type { CommentSectionProps } from './section'

const PAGE_SIZE = 20
const REPLY_PAGE_SIZE = 3

const totalOf = (value: unknown) => Math.max(0, toNumber(value))

/** The comments with their replies, and how many there are. */
export function useCommentList(props: Readonly<CommentSectionProps>, onCountChange: (change: CommentCountChange) => void) {
  const isBrand = () => props.variant === 'food-brand'
  const read = (item: CommentItem, isReply = false) => normalizeCommentItem(item, props.enableMention, isReply)
  const commentTotal = ref(totalOf(props.initialTotal))
  /** A page of replies that is still on its way may hold them. */
  const deletedReplies = new Set<number>()
  let answered = false

  const list = usePagedList<CommentsAnswer | undefined, ShownComment>({
    load: async page => props.loadComments?.({ page, limit: pageSizeOf(props.commentPageSize, PAGE_SIZE), reset: page === 1 }),
    items: answer => recordsOf<CommentItem>(answer?.comments).map(item => read(item)),
    hasMore: (answer, page) => isBrand() && pagesLeft(answer, page),
    onAnswer(answer) {
      answered = true
      if (!isBrand()) return
      commentTotal.value = totalOf(answer?.pagination?.total) || comments.value.length
      applyTotalDelta(0, 0)
    },
    onFailure(error) {
      log.error('comments failed to load', error)
      if (!fieldsOf(error).handled) void showAppToast({ title: errorText(error, '加载评论失败', ['message']), type: 'error' })
    },
  })
  const comments = list.items
  const canLoad = () => Boolean(props.targetId && props.loadComments)

  /** The first page anew, or the next one; false when it didn't come. */
  async function fetchComments({ reset = true } = {}): Promise<boolean> {
    if (!canLoad()) return false
    answered = false
    await (reset ? list.refresh() : list.loadMore())
    return answered
  }

  watch(
    () => props.targetId,
    () => {
      commentTotal.value = totalOf(props.initialTotal)
      if (canLoad()) void list.reload({ clear: true })
      else list.change(() => [])
    },
  )
  const auth = useAuthStore()
  watch([() => props.isLoggedIn, () => auth.userInfo?.nickname, () => auth.userInfo?.avatar], () => void fetchComments())
  watch(
    () => props.initialTotal,
    total => {
      if (!isBrand()) commentTotal.value = totalOf(total)
    },
  )

  onRelationChange(({ id: user, is_blocked }) => {
    if (is_blocked === undefined) return
    const stays = (item: CommentItem) => !is_blocked || !isOwnComment(item, user)
    for (const comment of comments.value) comment.replies = comment.replies.filter(stays)
    list.change(held => held.filter(stays))
    // Only the backend knows how many are left, and who is back.
    void fetchComments()
  })

  function applyTotalDelta(delta: number, countedDelta: number) {
    commentTotal.value = Math.max(0, commentTotal.value + delta)
    onCountChange({ total: commentTotal.value, delta, countedDelta })
  }

  /** The user's own new comment, or reply under a comment, stands first. */
  function add(created: CommentItem, parentId?: number) {
    const item = read({ ...created, audit_status: created.audit_status || 'pending' }, parentId !== undefined)
    const parent = comments.value.find(({ id }) => id === parentId)
    if (parent) {
      parent.replies.unshift(item)
      parent.reply_count = Math.max(parent.reply_count + 1, parent.replies.length)
      list.change()
    } else if (parentId === undefined) list.change(held => [item, ...held])
    applyTotalDelta(1, item.audit_status === 'pending' ? 0 : 1)
  }

  /** A reply leaves its comment; a comment takes its replies along. */
  function remove({ id }: CommentItem) {
    const parent = comments.value.find(({ replies }) => replies.some(reply => reply.id === id))
    if (!parent) return void list.remove(id)
    deletedReplies.add(id)
    parent.replies = parent.replies.filter(reply => reply.id !== id)
    parent.reply_count = Math.max(0, parent.reply_count - 1)
    parent.reply_has_more &&= parent.reply_count > parent.replies.length
    // The backend's pages have moved up by one.
    parent.reply_page = Math.max(0, parent.reply_page - 1)
    list.change()
  }

  /** The comment or reply as the list holds it now: it may have been loaded anew. */
  const find = ({ id }: CommentItem) => comments.value.flatMap(comment => [comment, ...comment.replies]).find(item => item.id === id)

  /** Asks on until something new comes. */
  async function fetchMoreReplies(comment: ShownComment) {
    if (comment.reply_loading || !comment.reply_has_more || !props.loadReplies) return
    comment.reply_loading = true
    try {
      const before = comment.replies.length
      while (comment.reply_has_more && comment.replies.length <= before) await loadReplyPage(comment)
    } catch (error) {
      log.error('replies failed to load', error)
      if (!fieldsOf(error).handled) void showAppToast({ title: errorText(error, '加载失败', ['message']), type: 'error' })
    } finally {
      comment.reply_loading = false
    }
  }

  async function loadReplyPage(comment: ShownComment) {
    const asked = { page: comment.reply_page + 1, limit: pageSizeOf(props.replyPageSize, REPLY_PAGE_SIZE) }
    const answer = await props.loadReplies!(comment, asked)
    const came = recordsOf<CommentItem>(answer?.replies)
    const known = new Set([...deletedReplies, ...comment.replies.map(({ id }) => id)])
    comment.replies.push(...came.filter(({ id }) => !known.has(id)).map(reply => read(reply, true)))
    comment.reply_page += 1
    comment.reply_count = Math.max(numberOf(answer?.pagination?.total) ?? comment.reply_count, comment.replies.length)
    comment.reply_has_more = came.length > 0 && comment.reply_count > comment.replies.length
  }

  return {
    comments,
    commentTotal,
    state: computed(() => (canLoad() ? list.state.value : 'empty')),
    fetchComments,
    fetchMoreComments: list.loadMore,
    fetchMoreReplies,
    applyTotalDelta,
    add,
    remove,
    find,
    change: list.change,
  }
}
