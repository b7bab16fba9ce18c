import { computed, ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'

export interface DailyKnowledgeStatus {
  completed_today?: boolean
  /** "no-knowledge": everything has been learnt. */
  reason?: string
  reward_experience?: number
  knowledge?: { id?: number | string; content?: string }
}

const PATH = '/pet-knowledge/daily-task'
const QUIET = { silentError: true }

/** One piece of knowledge a day: the card's state, and the piece in its sheet. */
export function useDailyKnowledge() {
  const auth = useAuthStore()
  const open = ref(false)
  const failure = ref('')

  const ask = async (path: string) => (await apiClient.get<DailyKnowledgeStatus | undefined>(path, {}, false, QUIET)) ?? {}
  const {
    value: status,
    state: statusState,
    reload: loadStatus,
  } = useLoaded(
    () => ask(PATH),
    // What was true yesterday isn't claimed today.
    () => void (status.value = undefined),
  )
  const {
    value: piece,
    state,
    reload: loadPiece,
  } = useLoaded(
    async () => (status.value = await ask(`${PATH}/preview`)),
    error => (failure.value = errorText(error, '学习内容加载失败', ['message'])),
  )

  const learnt = computed(() => auth.isLoggedIn && status.value?.completed_today === true)
  const allLearnt = computed(() => status.value?.reason === 'no-knowledge')
  const content = computed(() => piece.value?.knowledge?.content?.trim() ?? '')

  const { run: complete, busy: completing } = useSubmit(
    async () => {
      const id = piece.value?.knowledge?.id
      if (!id) throw new Error('学习内容加载失败')
      return apiClient.post<DailyKnowledgeStatus | undefined>(`${PATH}/view`, { knowledge_item_id: id }, false, QUIET)
    },
    {
      done: '已完成学习',
      failed: error => errorText(error, '学习失败', ['message']),
      follow(answer) {
        status.value = answer ?? {}
        open.value = false
        void loadStatus()
      },
    },
  )

  return {
    open,
    state,
    content,
    learnt,
    completing,
    loadStatus: () => (auth.isLoggedIn ? loadStatus() : undefined),
    card: computed(() => {
      if (!auth.isLoggedIn) return { title: '登录学习', state: '待登录' }
      if (allLearnt.value) return { title: '全部学完', state: '已通关' }
      if (statusState.value === 'loading') return { title: '每日一学', state: '同步中' }
      return { title: '每日一学', state: learnt.value ? '已学习' : '未学习' }
    }),
    /** Shown in place of a piece. */
    emptyText: computed(() => failure.value || (content.value ? '' : allLearnt.value ? '全部知识已学完' : '今日暂无知识')),
    reward: computed(() => {
      const experience = piece.value?.reward_experience ?? 0
      return experience > 0 ? `完成学习 · 成长值 +${experience}` : '今日宠物知识'
    }),
    openSheet() {
      if (!mayAct('登录后学习宠物知识')) return
      failure.value = ''
      open.value = true
      void loadPiece({ clear: true })
    },
    act() {
      if (state.value === 'loading' || completing.value) return
      if (content.value && !learnt.value) void complete()
      else open.value = false
    },
  }
}
