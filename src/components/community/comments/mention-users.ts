import { shallowRef, watch } from 'vue'

import { log } from '@/phone'
import type { MentionUser } from '@/utils/community/mentions'
import { latestRun } from '@/utils/latest'
import { fieldsOf, recordsOf } from '@/utils/record'

import type { CommentSectionProps } from './section'

const MOST = 200

/** Who can be named under this target; nobody where that is switched off. */
export function useMentionUsers(props: Readonly<CommentSectionProps>) {
  const mentionUsers = shallowRef<MentionUser[]>()
  const runs = latestRun()

  async function loadMentionUsers() {
    const isLatest = runs.begin()
    mentionUsers.value = props.enableMention ? [] : undefined
    if (!props.enableMention || !props.fetchMentionUsers || !props.targetId) return
    try {
      const answer = await props.fetchMentionUsers({ limit: MOST })
      if (isLatest()) mentionUsers.value = recordsOf<MentionUser>(fieldsOf(answer).users ?? answer).filter(({ id }) => id)
    } catch (error) {
      log.warn('加载@用户失败', error)
    }
  }

  watch([() => props.targetId, () => props.isLoggedIn], loadMentionUsers, { immediate: true })
  return { mentionUsers }
}
