import { computed, reactive, ref, shallowRef } from 'vue'

import { log, now, phone } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { DAY, formatTime, momentOf } from '@/utils/dates'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { useLoaded } from '@/utils/page/loaded'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { apiPath } from '@/utils/paths'
import { ensurePetSelection } from '@/utils/pet/selection'
import { seenText } from '@/utils/text'

type Id = number | string

type PetCollaborationRole = 'owner' | 'collaborator'

interface PetCollaborator {
  /** Of the collaboration, not of the user. */
  id: Id
  userId: Id
  displayName?: string
  avatar?: string
  acceptedAt?: string
}

/** The owner sees whom it is for and how long it holds, the invited user the rest. */
export interface PetInvitation {
  id: Id
  status?: 'pending' | 'accepted' | 'expired' | 'revoked'
  pet?: { name?: string; avatar?: string; breed?: string; type?: string }
  inviter?: { nickname?: string; phone?: string }
  inviteMessage?: string
  targetUser?: { avatar?: string; nickname?: string }
  expiresAt?: string
}

export interface PetCollaborationInfo {
  pet?: { name?: string; type?: string; avatar?: string; collaborationRole?: PetCollaborationRole }
  owner?: { id: Id }
  permissions?: { canInvite?: boolean }
  collaborators?: PetCollaborator[]
  pendingInvitations?: PetInvitation[]
}

interface Candidate {
  id: Id
  nickname?: string
  avatar?: string
  phone?: string
}

type LookupStatus = '' | 'ok' | 'pending' | 'self' | 'already_collaborator' | 'user_not_found' | 'failed'

export interface CollaboratorLookupResult {
  lookupStatus?: LookupStatus
  collaborator?: Candidate
  pendingInvitation?: PetInvitation
}

export interface InvitationSendResult {
  inviteStatus?: 'created' | 'resent' | 'pending_existing' | LookupStatus
  collaborator?: Candidate
  invitation?: PetInvitation
}

type Tone = 'success' | 'error' | 'warning' | 'info'

/** What each outcome of a lookup says under the field and on the send button. */
export const LOOKUP_HINTS: Partial<Record<LookupStatus, { tone: Tone; hint: string; button: string }>> = {
  user_not_found: { tone: 'error', hint: '该账号尚未注册，请邀请对方先完成注册。', button: '用户未注册' },
  self: { tone: 'warning', hint: '不能邀请自己加入哦～', button: '无法邀请自己' },
  already_collaborator: { tone: 'info', hint: '对方已经是协作者，无需再次邀请。', button: '对方已是协作者' },
  pending: {
    tone: 'info',
    hint: '邀请已发送，请提醒对方登录程序，在站内信中打开邀请并点击接受。如对方未看到邀请，可稍后重新发送提醒。',
    button: '重新发送邀请',
  },
}

const LOOKUP_TOASTS: Partial<Record<LookupStatus, [string, Tone]>> = {
  user_not_found: ['该用户尚未注册', 'info'],
  self: ['不能邀请自己', 'warning'],
  already_collaborator: ['对方已是协作者', 'info'],
}

const SEND_TOASTS: Record<string, [string, Tone]> = {
  created: ['邀请已发送', 'success'],
  resent: ['已重新发送邀请', 'success'],
  pending_existing: ['已发送邀请，请等待对方接受', 'success'],
  already_collaborator: ['对方已经是协作者', 'info'],
  user_not_found: ['用户未注册', 'info'],
  failed: ['邀请失败，请稍后重试', 'error'],
}

export const UNNAMED = '无昵称用户'

const SENT = new Set(['created', 'resent', 'pending_existing'])
const NOT_INVITABLE = new Set<LookupStatus>(['user_not_found', 'self', 'already_collaborator'])

const toast = ([title, type]: [string, Tone]) => void showAppToast({ title, type })
const sameId = (one?: Id | null, other?: Id | null) => Boolean(one) && String(one) === String(other)

/** Eleven digits are a phone number, other digits a user id. */
export function resolveIdentifierParams(text: string): Record<string, string> | null {
  const identifier = seenText(text)
  if (!identifier) return null
  const plain = identifier.normalize('NFKC')
  if (/^\d{11}$/.test(plain)) return { phone: plain }
  return /^\d+$/.test(plain) ? { userId: plain } : { identifier }
}

export function formatPendingMeta({ expiresAt }: PetInvitation): string {
  const days = Math.ceil((momentOf(expiresAt) - now()) / DAY)
  if (Number.isNaN(days)) return '等待对方接受'
  return days <= 0 ? '邀请已过期' : `剩余 ${days} 天过期`
}

export const formatJoinDate = (acceptedAt: string | undefined) => formatTime(acceptedAt, 'YYYY-MM-DD') || '未知时间'

/** Who shares a pet's records, and the owner's way to invite somebody. */
export function useCollaborators(petId: () => number, leave: () => unknown) {
  const auth = useAuthStore()
  const timers = usePageTimers()
  const invite = reactive({ identifier: '', message: '' })
  const candidate = shallowRef<Candidate>()
  const lookupStatus = ref<LookupStatus>('')
  const preview = shallowRef<PetInvitation>()
  const searching = ref(false)
  const lookups = latestRun()
  const removingId = ref<Id>()

  const {
    value: info,
    state,
    reload: loadCollaborators,
  } = useLoaded(
    async () => {
      const answer = (await apiClient.get<PetCollaborationInfo | null>(apiPath`/pets/${petId()}/collaborators`, {}, true)) ?? {}
      preview.value = answer.pendingInvitations?.find(({ id }) => sameId(id, preview.value?.id)) ?? preview.value
      return answer
    },
    error => {
      log.error('加载协作者信息失败:', error)
      toast(['加载失败，请稍后重试', 'error'])
    },
  )
  const canInvite = computed(() => info.value?.permissions?.canInvite === true)
  const pending = computed(() => info.value?.pendingInvitations ?? [])
  const collaborators = computed(() =>
    (info.value?.collaborators ?? []).map(entry => ({
      ...entry,
      roleLabel: sameId(entry.userId, info.value?.owner?.id) ? '宠物主人' : '协作者',
      isSelf: sameId(auth.userInfo?.id, entry.userId),
    })),
  )
  type Entry = (typeof collaborators.value)[number]

  async function lookupUser() {
    const identifier = resolveIdentifierParams(invite.identifier)
    if (!identifier) return toast(['请输入手机号或用户ID', 'warning'])
    if (searching.value) return
    phone.keyboard.hide()
    lookupStatus.value = ''
    candidate.value = preview.value = undefined
    invite.message = ''
    searching.value = true
    const isLatest = lookups.begin()
    try {
      const result = await apiClient.get<CollaboratorLookupResult>(apiPath`/pets/${petId()}/collaborators/lookup`, identifier, true)
      if (!isLatest()) return
      const status = result?.lookupStatus || 'ok'
      lookupStatus.value = status
      candidate.value = result?.collaborator
      preview.value = result?.pendingInvitation
      if (status === 'ok' || status === 'pending') invite.message = `嗨，想邀请你一起记录${info.value?.pet?.name || '宠物'}的日常。`
      const told = LOOKUP_TOASTS[status]
      if (told) toast(told)
    } catch (error) {
      log.error('查找协作者失败:', error)
      if (isLatest()) toast(['查找失败，请稍后再试', 'error'])
    } finally {
      searching.value = false
    }
  }

  const { run: inviteCandidate, busy: sending } = useSubmit(
    ({ id: targetUserId }: Candidate) =>
      apiClient.post<InvitationSendResult>(apiPath`/pets/${petId()}/invitations`, { targetUserId, inviteMessage: invite.message }, true),
    {
      failed: error => errorText(error, '发送失败，请稍后再试'),
      logged: '发送协作者邀请失败:',
      follow(result, invited) {
        const status = result?.inviteStatus || 'created'
        // The owner may be looking for somebody else by now.
        if (candidate.value === invited) {
          lookupStatus.value = SENT.has(status) ? 'pending' : (status as LookupStatus)
          candidate.value = result?.collaborator ?? invited
          preview.value = result?.invitation ?? preview.value
        }
        if (SEND_TOASTS[status]) toast(SEND_TOASTS[status])
        return loadCollaborators()
      },
    },
  )
  const canSend = computed(() => candidate.value !== undefined && !NOT_INVITABLE.has(lookupStatus.value) && !sending.value)

  async function sendInvitation() {
    if (canSend.value && candidate.value) await inviteCandidate(candidate.value)
  }

  const question = { confirmColor: '#ff3b30' }
  const failure = { failed: '操作失败，请稍后再试', logged: '移除协作者失败:' }
  const removeCarer = (id: Id) => {
    removingId.value = id
    return apiClient.del(apiPath`/pets/${petId()}/collaborators/${id}`, {}, true).finally(() => (removingId.value = undefined))
  }

  const removal = useSubmit(({ id }: Entry) => removeCarer(id), {
    ...failure,
    single: true,
    ask: ({ displayName }) => ({
      ...question,
      title: '移除协作者',
      content: `确定要移除协作者「${displayName || UNNAMED}」吗？`,
      confirmText: '移除',
    }),
    done: '移除成功',
    refused: () => loadCollaborators(),
    follow: () => loadCollaborators(),
  })
  const leaving = useSubmit(() => removeCarer('self'), {
    ...failure,
    ask: () => ({
      ...question,
      title: '退出协作',
      content: '退出后将无法继续访问该宠物的记录和提醒，确定要退出协作吗？',
      confirmText: '退出',
    }),
    done: '已退出协作',
    // The owner may have been quicker.
    async refused() {
      await ensurePetSelection(true)
      if (!auth.petList.some(({ id }) => sameId(id, petId()))) timers.after(1500, leave)
    },
    // Whoever has left may no longer read the pet, so no other screen goes on with it.
    follow: () => void ensurePetSelection(true),
    leave,
  })

  /** The owner removes anyone; a co-carer may only leave. */
  const isLeaving = (entry: Entry) => entry.isSelf && !canInvite.value
  const canRemoveCollaborator = (entry: Entry) =>
    canInvite.value || (entry.isSelf && !leaving.leaving.value && info.value?.pet?.collaborationRole === 'collaborator')
  const isRemoving = (entry: Entry) => removingId.value === (isLeaving(entry) ? 'self' : entry.id)
  const confirmRemoveCollaborator = (entry: Entry) => (isLeaving(entry) ? leaving.run() : removal.run(entry))

  return {
    info,
    state,
    invite,
    candidate,
    lookupStatus,
    preview,
    searching,
    sending,
    canInvite,
    canSend,
    pending,
    collaborators,
    loadCollaborators,
    lookupUser,
    sendInvitation,
    canRemoveCollaborator,
    isLeaving,
    isRemoving,
    confirmRemoveCollaborator,
  }
}
