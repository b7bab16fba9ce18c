import { computed, ref, type Ref } from 'vue'

import { log, now, phone, type ChatConversation, type ChatMessage, type ChatSendReply, type ChatSource } from '@/phone'
import { uploadImImage } from '@/utils/api/upload'
import { toTrimmedId } from '@/utils/chat/open-chat'
import { describeChatError, runChatRequest } from '@/utils/chat/session'
import { momentOf } from '@/utils/dates'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { pickPhoto } from '@/utils/device/photo-picker'
import { randomPart } from '@/utils/ids'
import { fieldsOf } from '@/utils/record'

import { applyReplyGateSnapshot } from './reply-gate'

interface Options {
  /** What the chat is about. */
  source(): ChatSource | undefined
  /** An own message stands in the thread now. */
  added(): void
}

const SENT = 100
const FAILED = -200

/** What the user writes into a conversation. */
export function useSending(conversation: Readonly<Ref<ChatConversation | undefined>>, { source, added }: Options) {
  const { chat } = phone
  const uploading = ref(false)

  /** Held back until the other side has answered. */
  const locked = computed(() => {
    const { reply_gate_active: active, reply_gate_owner_uid: owner } = conversation.value ?? {}
    return Boolean(active && chat.currentUser && toTrimmedId(owner) === chat.currentUser._id)
  })

  function mayWrite(): boolean {
    if (locked.value) void showAppToast({ title: '对方回复前仅可发送一条消息', type: 'info' })
    return !locked.value
  }

  function add(to: ChatConversation, type: string, body: unknown): ChatMessage {
    const own = chat.currentUser?._id ?? ''
    const time = now()
    const origin = source()
    const message = to.messages.add({
      unique_id: `${own || 'anon'}_${time}_${randomPart(8)}`,
      type,
      body,
      from_uid: own,
      to_uid: to.friend_uid,
      conversation_id: to.id,
      group_id: to.group_id,
      client_create_time: time,
      state: 0,
      appId: chat.systemInfo.appId,
      ...(origin && { chat_source: origin }),
    })
    added()
    return message
  }

  async function deliver(to: ChatConversation, message: ChatMessage, from: string, fallback: string) {
    try {
      const { data } = await runChatRequest<ChatSendReply>(() => chat.cloud.send(message), { source: from, fallback })
      message.state = SENT
      message.create_time = data?.create_time ?? message.create_time
      message._id = data?._id ?? message._id
      applyReplyGateSnapshot(to, data)
      to.last_msg_create_time = Math.max(to.last_msg_create_time, momentOf(data?.create_time) || 0)
    } catch (error) {
      // The service may have taken it all the same, and have said so since.
      if (message.state === SENT) return
      log.warn('send message failed', error)
      message.state = FAILED
      message.create_time ??= now()
      tellFailure(error, fallback)
    }
  }

  const tellFailure = (error: unknown, fallback: string) => void showAppToast({ title: describeChatError(error) || fallback, type: 'info' })

  return {
    locked,
    mayWrite,

    /** Answers whether the text was taken. */
    sendText(input: string): boolean {
      const to = conversation.value
      const text = input.trim()
      if (!to || !mayWrite() || !text) return false
      void deliver(to, add(to, 'text', text), 'im-chat-send-text', '发送失败')
      return true
    },

    async chooseImage() {
      const to = conversation.value
      if (uploading.value || !to || !mayWrite()) return
      const path = await pickPhoto()
      if (!path) return
      uploading.value = true
      void showAppLoading({ title: '上传中...' })
      try {
        const { url } = await uploadImImage(path)
        await deliver(to, add(to, 'image', { url }), 'im-chat-send-image', '图片发送失败')
      } catch (error) {
        log.warn('an image could not be uploaded', error)
        if (!fieldsOf(error).handled) tellFailure(error, '图片发送失败')
      } finally {
        void hideAppLoading()
        uploading.value = false
      }
    },

    /** The same message once more, in its place. */
    async retrySend(message: ChatMessage) {
      const to = conversation.value
      if (!to || message.state >= 0 || message.from_uid !== chat.currentUser?._id) return
      Object.assign(message, { isRetries: true, state: 0 })
      await deliver(to, message, 'im-chat-retry-send', '发送失败')
    },
  }
}
