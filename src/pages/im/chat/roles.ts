import { computed, type Ref } from 'vue'

import { phone, type ChatConversation } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { useImStore, type AccountUser } from '@/stores/im'
import { toTrimmedId } from '@/utils/chat/open-chat'
import { fieldsOf } from '@/utils/record'
import { firstText } from '@/utils/text'

const ROLES = {
  official: {
    name: '宠物助手',
    pill: '官方',
    subtitle: '官方服务账号',
    about: '官方系统账号',
    token: { text: '官', background: 'linear-gradient(135deg, #FFA015, #E07800)', color: '#FFFFFF' },
  },
  service: {
    name: '在线客服',
    pill: '客服',
    subtitle: '官方服务账号',
    about: '官方客服账号',
    token: { text: '服', background: 'linear-gradient(135deg, #0289C9, #005FA0)', color: '#FFFFFF' },
  },
  private: { name: '聊天', pill: '', subtitle: '普通用户', about: '', token: undefined },
}

const SKY = '#D6E8FF'
const MINT = '#D1F0C2'

function symbolOf(title: string) {
  if (/[狗犬汪]/.test(title)) return { text: '🐕', background: SKY }
  return /[猫喵]/.test(title) ? { text: '🐱', background: SKY } : { text: '🐾', background: MINT }
}

function picturesOf(one: unknown) {
  const { avatar, avatarUrl, avatar_url, avatar_file } = fieldsOf(one)
  return [avatar, avatarUrl, avatar_url, fieldsOf(avatar_file).url]
}

const isWholeId = (value: unknown) => Number.isSafeInteger(Number(value)) && Number(value) > 0

/** Whom the user talks to, and what follows from it. */
export function usePeer(conversation: Readonly<Ref<ChatConversation | undefined>>) {
  const store = useImStore()
  const auth = useAuthStore()

  const peerId = computed(() => {
    const { friend_uid: friend, user_info: user } = conversation.value ?? {}
    return toTrimmedId(friend || user?._id || user?.id)
  })
  const theme = computed(() => {
    if (store.isSystemAccount(peerId.value)) return 'official'
    return store.isCustomerServiceAccount(peerId.value) ? 'service' : 'private'
  })
  const role = computed(() => ROLES[theme.value])
  const title = computed(() => conversation.value?.title || conversation.value?.user_info?.nickname || role.value.name)

  const avatar = computed(() => {
    const accounts: Record<string, (AccountUser | null)[]> = {
      official: [...store.systemAccountUsers, store.systemAccount],
      service: store.customerServiceUsers,
    }
    const account = accounts[theme.value]?.find(user => user && [user.id, user._id].some(id => toTrimmedId(id) === peerId.value))
    return firstText(...[conversation.value, conversation.value?.user_info, account].flatMap(picturesOf))
  })

  /** Where a tap on the header leads: the id of a person. */
  const profileId = computed(() => {
    const user = conversation.value?.user_info
    return toTrimmedId([user?.id, user?.user_id, peerId.value, user?._id].find(isWholeId))
  })
  const isPrivate = computed(() => Boolean(conversation.value?.friend_uid && !conversation.value.group_id))

  return {
    theme,
    role,
    title,
    avatar,
    token: computed(() => role.value.token ?? symbolOf(title.value)),
    profileId,
    isOwnProfile: computed(() => profileId.value === toTrimmedId(phone.chat.currentUser?._id ?? auth.userInfo?.id)),
    isPrivate,
    /** Whom the menu can report or block. */
    showMenu: computed(() => isPrivate.value && theme.value === 'private'),
    reportId: computed(() => (isWholeId(conversation.value?.friend_uid) ? Number(conversation.value?.friend_uid) : undefined)),
  }
}
