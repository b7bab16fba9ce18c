/*
 * Joins two submit actions, follow and unfollow, into one toggle for buttons. Both are keyed by
 * the person's id, so one busy button need not lock those of other people, while `followBusy`
 * covers them all.
 */
import { computed } from 'vue'

import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'
import { followUser, unfollowUser } from '@/utils/user/follows'

interface Texts {
  follow: string
  unfollow: string
}

/** The buttons that follow people, or end that after a question. `onRelationChange` tells the pages what came of it. */
export function useFollow(failed: Texts = { follow: '关注失败', unfollow: '取消关注失败' }) {
  const follow = useSubmit(followUser, {
    done: '关注成功',
    failed: error => errorText(error, failed.follow),
    logged: 'a person could not be followed',
  })
  const unfollow = useSubmit(unfollowUser, {
    ask: () => ({
      title: '取消关注',
      content: '确定要取消关注吗？取消后将不再看到 TA 的分享提醒。',
      confirmText: '取消关注',
      confirmColor: '#FF7043',
      cancelText: '再想想',
    }),
    done: '已取消关注',
    failed: error => errorText(error, failed.unfollow),
    logged: 'a person could not be let go',
  })
  const isFollowBusy = (id: number) => follow.isBusy(id) || unfollow.isBusy(id)

  return {
    followBusy: computed(() => follow.busy.value || unfollow.busy.value),
    isFollowBusy,
    // While either action runs for this person, a further tap does nothing and returns undefined;
    // this keeps a follow and an unfollow from overlapping. `followed` is the state before the
    // tap: true starts the unfollow.
    toggleFollow: (id: number, followed: boolean) => (isFollowBusy(id) ? undefined : (followed ? unfollow : follow).run(id)),
  }
}
