import { onScopeDispose, ref, type Ref } from 'vue'

import { log, type ChatConversation } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { goBack } from '@/utils/page/leave'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { blockUser, unblockUser } from '@/utils/user/blocks'

/** Whether two people want to talk, as the service answers it for the signed-in one. */
export interface BlockStatus {
  is_blocked?: boolean
  is_blocked_by_target?: boolean
}

const BLOCK = {
  title: '拉黑对方',
  content: '拉黑后将不再收到对方消息，会话也会被隐藏。',
  confirmText: '确认拉黑',
}
const UNBLOCK = { title: '取消拉黑', content: '取消拉黑后可重新聊天。', confirmText: '取消拉黑' }

export function useBlocking(conversation: Readonly<Ref<ChatConversation | undefined>>) {
  const blockedByMe = ref(false)
  const friend = () => conversation.value!.friend_uid
  const asked = latestRun()
  let blocked: ChatConversation | undefined
  // Its messages stay in sight until the page has left.
  onScopeDispose(() => blocked?.messages.reset())
  const failed = (error: unknown) => errorText(error, '操作失败')

  /** Newer than whatever is still on its way. */
  function keep(blocked: boolean) {
    asked.cancel()
    blockedByMe.value = blocked
  }

  const block = useSubmit(
    async () => {
      await blockUser(friend())
      keep(true)
      await conversation.value?.hide()
      blocked = conversation.value
    },
    { ask: () => BLOCK, done: '已拉黑并隐藏会话', failed, logged: 'a block from a chat was not taken', leave: () => goBack(), after: 300 },
  )

  const unblock = useSubmit(
    async () => {
      await unblockUser(friend())
      keep(false)
      if (conversation.value) conversation.value.hidden = false
    },
    { ask: () => UNBLOCK, done: '已取消拉黑', failed, logged: 'a block could not be taken back from a chat' },
  )

  return {
    blockedByMe,
    toggleBlacklist: () => (blockedByMe.value ? unblock : block).run(),

    async fetchBlockStatus() {
      const isLatest = asked.begin()
      try {
        const status = await apiClient.get<BlockStatus>(apiPath`/user/blocks/${friend()}/status`, {}, false, { silentError: true })
        if (isLatest()) blockedByMe.value = Boolean(status?.is_blocked)
      } catch (error) {
        log.warn('getBlacklistStatus failed', error)
      }
    },
  }
}
