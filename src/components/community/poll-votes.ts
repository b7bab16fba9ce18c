import type { CommunityPost, PollOption } from '@/utils/community/post'
import { refreshPoll, votePoll } from '@/utils/community/post-actions'
import { tellPostChange } from '@/utils/community/post-changes'
import { errorText } from '@/utils/errors'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'

/** The polls of a list: one vote of a post at a time. The answer goes to the post that the list holds by then. */
export function usePollVotes(posts: () => CommunityPost[]) {
  const { run, isBusy } = useSubmit(({ id }: CommunityPost, option: PollOption) => votePoll(id, option), {
    failed: error => errorText(error, '投票失败，请稍后重试'),
    logged: 'a vote was not taken',
    refused: ({ id }) => refreshPoll(id),
    follow(poll, { id }) {
      const post = posts().find(one => one.id === id)
      if (poll && post) post.poll = poll
      if (poll) tellPostChange({ id, poll })
    },
  })
  return { isVoting: isBusy, vote: (post: CommunityPost, option: PollOption) => post.id && mayAct() && run(post, option) }
}
