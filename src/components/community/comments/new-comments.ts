import type { CommentItem, CommentPayload, ShownComment } from '@/utils/community/comments'
import type { MentionUser } from '@/utils/community/mentions'
import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'

import type { useCommentList } from './comment-list'
import type { CommentSectionProps } from './section'

interface Options {
  props: Readonly<CommentSectionProps>
  list: ReturnType<typeof useCommentList>
  ensureLoggedIn(): Promise<boolean>
}

interface Draft {
  /** Of whom it answers; each has a run of its own. */
  id: number
  content: string
  mentioned: MentionUser[]
}

interface ReplyDraft extends Draft {
  comment: ShownComment
  target: ShownComment
}

/** Sends comments and replies, and puts them where the writer sees them. */
export function useNewComments({ props, list, ensureLoggedIn }: Options) {
  async function create({ content, mentioned }: Draft, more: Partial<CommentPayload> = {}): Promise<CommentItem | undefined> {
    const mentions = props.enableMention && { mention_user_ids: mentioned.map(({ id }) => id) }
    const answer = await props.createComment!({ content, ...more, ...mentions })
    const created = answer && 'comment' in answer ? answer.comment : (answer as CommentItem | undefined)
    return created?.id ? { ...created, mention_users: created.mention_users ?? mentioned } : undefined
  }

  const { run: sendComment } = useSubmit((draft: Draft) => create(draft), {
    done: '评论已提交，审核通过后其他人可见',
    failed: error => errorText(error, '评论失败', ['message']),
    logged: 'a comment was not taken',
    follow: created => created && list.add(created),
  })

  const nameOf = ({ author, display_name }: ShownComment) => author?.nickname || display_name
  const { run: sendReply } = useSubmit(
    (draft: ReplyDraft) => create(draft, { parent_id: draft.comment.id, reply_to_user: nameOf(draft.target) }),
    {
      done: '回复已提交，审核通过后其他人可见',
      failed: error => errorText(error, '回复失败', ['message']),
      logged: 'a reply was not taken',
      follow: (created, { comment, target }) =>
        created && list.add({ ...created, reply_to_user: nameOf(target) || created.reply_to_user }, comment.id),
    },
  )

  const maySend = async () => Boolean(props.createComment) && (await ensureLoggedIn())

  return {
    submitComment: async (content: string, mentioned: MentionUser[]) =>
      (await maySend()) && (await sendComment({ id: 0, content, mentioned })),
    submitReply: async (draft: ReplyDraft) => (await maySend()) && (await sendReply(draft)),
  }
}
