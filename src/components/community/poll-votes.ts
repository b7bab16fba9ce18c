import { reactive } from 'vue'

import { log } from '@/phone'
import type { CommunityPost, PollOption } from '@/utils/community/post'
import { votePoll } from '@/utils/community/post-actions'
import { tellPostChange } from '@/utils/community/post-changes'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { mayAct } from '@/utils/page/sign-in'

/** The polls of a list: one vote of a post at a time. The answer goes to the post that the list holds by then. */
export function usePollVotes(posts: () => CommunityPost[]) {
  const voting = reactive(new Set<number>())

  async function vote({ id }: CommunityPost, option: PollOption) {
    if (!id || voting.has(id) || !mayAct()) return
    voting.add(id)
    try {
      const poll = await votePoll(id, option)
      const post = posts().find(one => one.id === id)
      if (poll && post) post.poll = poll
      if (poll) tellPostChange({ id, poll })
    } catch (error) {
      log.error('a vote was not taken', error)
      void showAppToast({ title: errorText(error, '投票失败，请稍后重试'), type: 'error' })
    } finally {
      voting.delete(id)
    }
  }

  return { voting, vote }
}
