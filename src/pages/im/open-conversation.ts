import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'

import { log, nextFrame, onHide, phone, usePage, type ChatConversation, type ChatMessage } from '@/phone'
import { ensureChatSessionReady } from '@/utils/chat/session'
import { keepAlive, letGo } from '@/utils/chat/trimming'
import { onAppEvent } from '@/utils/page/events'
import { requireSignIn } from '@/utils/page/sign-in'

interface Options {
  /** Names the page in the log of the chat. */
  source: string
  /** Nothing when there is no such conversation. */
  find(): Promise<ChatConversation | null>
  /** Which messages the page shows; all of them without it. */
  shows?(message: ChatMessage): boolean
  /** Once the conversation and its latest messages are there. */
  opened?(conversation: ChatConversation): void
  /** A message of this conversation has come, an own one too. */
  heard?(message: ChatMessage): void
  /** The page shows again. */
  shown?(): void
}

/** The one conversation that a page shows, with its messages as far back as they were read. */
export function useOpenConversation({ source, find, shows, opened, heard, shown }: Options) {
  const { chat } = phone
  const page = usePage()
  const conversation = shallowRef<ChatConversation>()
  /** The account has no such conversation. */
  const missing = ref(false)
  const failed = ref(false)
  const loadingOlder = ref(false)
  /** True only while older messages are put in front. */
  const prepending = ref(false)
  let finding = false
  let left = false
  let history: Promise<void> = Promise.resolve()

  const messages = computed(() => {
    const all = conversation.value?.messages.visible ?? []
    return shows ? all.filter(shows) : all
  })
  const state = computed((): 'loading' | 'failed' | 'empty' | 'ready' => {
    if (messages.value.length) return 'ready'
    if (failed.value) return 'failed'
    return missing.value || conversation.value?.messages.hasMore === false ? 'empty' : 'loading'
  })

  /** Whatever is missing: the conversation, or its first messages. */
  async function load() {
    if (finding || left) return
    if (conversation.value) return void ((failed.value || !messages.value.length) && loadOlder())
    finding = true
    failed.value = false
    try {
      if (!(await ensureChatSessionReady({ source }))) throw new Error('nobody is signed in to the chat')
      const found = await find()
      if (left || !chat.currentUser) return
      missing.value = !found
      if (!found) return
      keepAlive(found.id)
      conversation.value = found
      if (page.shown) enter(found)
      await loadOlder()
      opened?.(found)
    } catch (error) {
      log.warn('a conversation could not be opened', error)
      failed.value = true
    } finally {
      finding = false
    }
  }

  function enter(own: ChatConversation) {
    chat.currentConversationId = own.id
    read(own)
  }

  const read = (own: ChatConversation) => void ((own.unread_count || own.is_temp) && own.clearUnread())

  async function loadOlder() {
    const own = conversation.value
    if (!own || loadingOlder.value || !own.messages.hasMore) return
    loadingOlder.value = true
    failed.value = false
    history = putOlderInFront(own).catch((error: unknown) => {
      log.warn('loadMoreMessages failed', error)
      failed.value = true
    })
    await history
    loadingOlder.value = false
    if (page.shown && own === conversation.value) read(own)
  }

  async function putOlderInFront({ messages }: ChatConversation) {
    const older = await messages.loadOlder()
    prepending.value = true
    await messages.addFront(older)
    await nextFrame()
    prepending.value = false
  }

  function leave() {
    const id = conversation.value?.id
    conversation.value = undefined
    missing.value = false
    // What is still on its way belongs in front of what is held.
    if (id) void history.then(() => letGo(id))
  }

  requireSignIn(() => {
    if (conversation.value) enter(conversation.value)
    void load()
    shown?.()
  })
  onHide(() => {
    if (chat.currentConversationId === conversation.value?.id) chat.currentConversationId = ''
  })
  onAppEvent('im:session-ready', load)
  onAppEvent('auth:logged-out', leave)

  const stopListening = chat.onMessage(({ data }) => {
    const message = data.payload.data
    const own = conversation.value
    if (!own || message.conversation_id !== own.id) return
    if (page.shown && message.from_uid !== chat.currentUser?._id) own.clearUnread()
    heard?.(message)
  })
  const stopWaiting = phone.network.onChange(type => type !== 'none' && failed.value && void load())
  // Not earlier: a page that closes slides away with its messages.
  onScopeDispose(() => {
    left = true
    stopListening()
    stopWaiting()
    leave()
  })

  // The latest messages may be none that the page shows.
  watch([state, loadingOlder], () => state.value === 'loading' && void loadOlder())
  return { conversation, missing, messages, state, failed, load, loadOlder, loadingOlder, prepending }
}
