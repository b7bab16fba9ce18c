import { computed } from 'vue'

import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'
import { followUser, unfollowUser } from '@/utils/user/follows'

/** The button that follows a person, or ends that after a question. */
export function useFollow(changed: (followed: boolean) => void) {
  const follow = useSubmit(followUser, {
    done: '关注成功',
    failed: error => errorText(error, '关注失败'),
    logged: 'a person could not be followed',
    follow: () => changed(true),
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
    failed: error => errorText(error, '取消关注失败'),
    logged: 'a person could not be let go',
    follow: () => changed(false),
  })
  const busy = computed(() => follow.busy.value || unfollow.busy.value)

  return {
    followBusy: busy,
    toggleFollow: (id: number, followed: boolean) => (busy.value ? undefined : (followed ? unfollow : follow).run(id)),
  }
}
