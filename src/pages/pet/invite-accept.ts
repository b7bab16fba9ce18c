import { computed, ref, shallowRef } from 'vue'

import { log, switchTab } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { errorText, wasRefused } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { ensurePetSelection } from '@/utils/pet/selection'

import type { PetInvitation } from './collaborators/collaborators'

type ErrorState = 'none' | 'auth' | 'not-found' | 'failed'

const STATUS_LABELS: Record<string, string> = { accepted: '已加入', expired: '邀请已过期', revoked: '邀请已被撤回' }

export const goHome = () => switchTab('/pages/index/index')

/** An invitation to share a pet's records, as the invited user sees it. */
export function useInvitation() {
  const code = ref('')
  const invitation = shallowRef<PetInvitation>()
  const loading = ref(true)
  const errorState = ref<ErrorState>('none')

  const pet = computed(() => invitation.value?.pet ?? {})
  const inviterName = computed(() => invitation.value?.inviter?.nickname || invitation.value?.inviter?.phone || '宠物主人')
  const statusLabel = computed(() => STATUS_LABELS[invitation.value?.status ?? ''] ?? '邀请暂不可用')

  async function fetchInvitation() {
    loading.value = true
    errorState.value = 'none'
    try {
      const answer = await apiClient.get<{ invitation?: PetInvitation; status?: string }>(
        apiPath`/pets/invitations/${code.value}`,
        {},
        true,
      )
      invitation.value = answer?.invitation
      // A guest gets a good answer without an invitation.
      if (!invitation.value) errorState.value = answer?.status === 'error' ? 'auth' : 'not-found'
    } catch (error) {
      log.error('加载邀请失败:', error)
      errorState.value = wasRefused(error) ? 'not-found' : 'failed'
    } finally {
      loading.value = false
    }
  }

  const { run: acceptInvitation, busy: accepting } = useSubmit(
    () =>
      apiClient.post<{ invitation?: PetInvitation; alreadyAccepted?: boolean }>(apiPath`/pets/invitations/${code.value}/accept`, {}, true),
    {
      done: answer => (answer?.alreadyAccepted ? '您已是协作者' : '欢迎加入共同记录'),
      failed: error => errorText(error, '接受失败，请稍后再试'),
      logged: '接受邀请失败:',
      follow(answer) {
        invitation.value = answer?.invitation ?? invitation.value
        void ensurePetSelection(true)
      },
      leave: goHome,
      after: 1200,
    },
  )

  return { code, invitation, loading, accepting, errorState, pet, inviterName, statusLabel, fetchInvitation, acceptInvitation }
}
