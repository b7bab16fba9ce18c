import { computed, ref, watch } from 'vue'

import { log, phone, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { useImStore } from '@/stores/im'
import { ensureChatSessionReady } from '@/utils/chat/session'
import { errorText } from '@/utils/errors'
import { keptFresh } from '@/utils/fresh'
import { onAppEvent } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'
import { oncePending } from '@/utils/pending'

import { avatarOf, buildConversationUiModel, peerIdOf, type ConversationRowModel } from './rows'

const IM_READY_TIMEOUT_MS = 8000
const SYNC_TIMEOUT = 1500
/** Rows on the tallest phone. */
const SCREENFUL = 14

const withinReason = (work: Promise<unknown>) => Promise.race([work, new Promise(resolve => setTimeout(resolve, SYNC_TIMEOUT))])

/** The user's conversations, and the one of the interaction notices apart from them. */
export function useConversations() {
  const page = usePage()
  const auth = useAuthStore()
  const store = useImStore()
  const { chat } = phone
  const failed = ref(false)

  /** What happens while the page is out of sight is caught up when it shows. */
  async function refresh(source: string) {
    if (!auth.token || !page.shown) return
    failed.value = false
    failed.value = !(await oncePending('im-index-refresh', () => load(source)))
  }

  async function load(source: string): Promise<boolean> {
    void store.ensureImMetadata()
    try {
      if (!(await ensureChatSessionReady({ source, timeoutMs: IM_READY_TIMEOUT_MS }))) throw new Error('nobody is signed in to the chat')
      // Or the interaction notices would stand among the conversations for a moment.
      if (!store.interactionAccountId) await withinReason(store.loadedSystemAccount())
      if (!chat.conversations.bootstrapped) await chat.conversations.loadMore()
      else {
        await withinReason(new Promise<void>(chat.syncConversations))
        fillScreen()
      }
      return true
    } catch (error) {
      log.warn('the conversations could not be loaded', error)
      return false
    }
  }

  async function loadMore() {
    if (!chat.conversations.bootstrapped || !auth.token) return
    await chat.conversations.loadMore().catch((error: unknown) => log.warn('more conversations could not be loaded', error))
  }

  onAppEvent('im:session-ready', () => void (!chat.conversations.bootstrapped && refresh('im-index-resume')))
  onAppEvent('im:session-failed', () => (failed.value = true))
  watch(
    () => auth.token,
    token => token && refresh('im-index-auth-ready'),
  )

  const isInteraction = (uid: string) => uid !== '' && uid === store.interactionAccountId
  const rows = keptFresh(() =>
    auth.token
      ? chat.conversations.list
          .filter(one => !one.hidden && !isInteraction(peerIdOf(one)))
          .map(one => buildConversationUiModel(one, store, one.time ? chat.friendlyTime(one.time) : ''))
      : [],
  )

  /** A short list can't be scrolled to its end, and hidden conversations take no place in it. */
  const fillScreen = () => void (rows.value.length < SCREENFUL && loadMore())
  watch([() => chat.conversations.list.length, () => rows.value.length], fillScreen)

  const interaction = keptFresh(() => {
    const conversation = auth.token ? chat.conversations.list.find(one => isInteraction(peerIdOf(one))) : undefined
    const users = [...store.systemAccountUsers, ...store.customerServiceUsers, store.systemAccount]
    const account = users.find(user => user && isInteraction(String(user.id ?? user._id))) ?? conversation?.user_info
    const note = conversation?.note.trim() ?? ''
    return {
      avatar: avatarOf(account) || avatarOf(conversation) || avatarOf(conversation?.user_info),
      unread: conversation?.unread_count ?? 0,
      timeText: conversation?.time ? chat.friendlyTime(conversation.time) : '—',
      preview: !note || note === '[卡片消息]' ? '查看点赞、评论与 @ 提醒' : note,
      warm: Boolean(conversation && (conversation.unread_count || note || conversation.time)),
    }
  })

  const state = computed(() => {
    if (!auth.token) return 'guest'
    if (rows.value.length) return 'list'
    if (chat.conversations.bootstrapped) return 'empty'
    return failed.value ? 'failed' : 'loading'
  })

  const { run: hide, isBusy: isHiding } = useSubmit(
    async ({ id }: ConversationRowModel) => {
      const conversation = chat.findConversation(id)
      if (!conversation) throw new Error('会话不存在')
      await conversation.hide()
    },
    {
      ask: () => ({
        title: '删除会话',
        content: '删除后会话将从列表隐藏，有新消息时会重新出现。',
        confirmText: '删除',
        confirmColor: '#FF5A5F',
      }),
      done: '已删除会话',
      failed: error => errorText(error, '删除失败，请稍后重试'),
      logged: 'a conversation could not be hidden',
    },
  )

  return { rows, interaction, state, refresh, loadMore, hide, isHiding }
}
