import { computed, reactive } from 'vue'

import { now } from '../clock'
import { failure } from '../failure'
import { log } from '../log'
import type { Phone } from '../types'
import { openConnection, type ChatConnection, type OpenLine } from './connection'
import { isAnswer, isReadable, makeConversation, OPEN_GATE } from './conversation'
import { friendlyTime } from './friendly-time'
import type {
  ChatClient,
  ChatConversation,
  ChatConversationQuery,
  ChatConversationRecord,
  ChatEvent,
  ChatHooks,
  ChatLogin,
  ChatLoginReply,
  ChatMessage,
  ChatNews,
  ChatReply,
  ChatSendReply,
  ChatState,
  ChatToken,
} from './types'

const HEARTBEAT = 30_000
const RETRY_AFTER = [500, 1000, 2000, 4000, 8000, 15_000, 30_000]
const CHAT_MESSAGE = 'chat-message'

/** The chat over a socket. After a cut it connects again by itself and fetches what came meanwhile. */
export function socketChat(openLine: OpenLine, network: Phone['network'], appId: string): ChatClient {
  let hooks: ChatHooks
  let address = ''
  let connection: ChatConnection | undefined
  let token: ChatToken | undefined
  let seq = 0
  let tries = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let offline = false
  /** Another number after each sign-out: answers for the user before count no more. */
  let session = 0
  /** The last message that was read in conversations of which the service couldn't be told. */
  const untold = new Map<string, string>()
  /** Conversations that were asked for haven't come. */
  let missed = false
  const messageListeners = new Set<(event: ChatEvent) => void>()
  const dataListeners = new Set<() => void>()

  const state = reactive({
    user: null as { _id: string } | null,
    tokenExpires: 0,
    dataArrived: false,
    heartbeat: 0,
    unread: {} as Record<string, number>,
    muted: [] as string[],
    hidden: new Set<string>(),
    held: new Map<string, ChatConversation>(),
    bootstrapped: false,
    loading: false,
    hasMore: true,
    oldest: undefined as number | undefined,
  })

  const service = {
    ask: request,
    unread: (id: string) => state.unread[id] ?? 0,
    isMuted: (id: string) => state.muted.includes(id),
    isHidden: (id: string) => state.hidden.has(id),
    async hide(id: string, hidden: boolean) {
      await request('hide', { conversation_id: id, hidden })
      keepHidden(id, hidden)
    },
    clearUnread(id: string) {
      const last = state.held.get(id)?.messages.all.findLast(({ _id }) => _id)?._id
      if (!last) return
      delete state.unread[id]
      void tellRead(id, last)
    },
  }

  async function tellRead(id: string, last: string) {
    const asked = session
    untold.delete(id)
    try {
      await ask('read', { conversation_id: id, last })
    } catch (error) {
      log.warn('the chat could not be marked as read', error)
      if (asked === session) untold.set(id, last)
    }
  }

  function connect(): ChatConnection {
    clearTimeout(retry)
    const own = openConnection(openLine, address, takeNews, () => {
      if (connection !== own) return
      connection = undefined
      if (!token || offline) return
      retry = setTimeout(() => void resume().catch(() => {}), RETRY_AFTER[Math.min(tries, RETRY_AFTER.length - 1)])
      tries += 1
    })
    connection = own
    return own
  }

  /** The line is open and the service knows who speaks. */
  let resuming: Promise<void> | undefined
  const resume = () => (resuming ??= resumeNow().finally(() => (resuming = undefined)))

  async function resumeNow() {
    const asked = session
    if (!token) throw failure('请先登录')
    if (offline) throw failure('网络不可用，请稍后重试')
    const own = connect()
    try {
      const answer = await own.ask<ChatNews & ChatReply>('resume', { token: token.token, after: seq })
      if (asked !== session) return
      if (answer.errCode) {
        forgetToken()
        own.close()
        throw failure(answer.errMsg ?? '')
      }
      tries = 0
      takeNews(answer)
      tellLateReads()
      if (missed) loadMore().catch((error: unknown) => log.warn('the conversations could not be loaded', error))
    } catch (error) {
      log.warn('the chat is not connected', error)
      throw error
    }
  }

  function tellLateReads() {
    for (const [id, last] of untold) void tellRead(id, last)
  }

  function forgetToken() {
    token = undefined
    state.tokenExpires = 0
  }

  async function ask<Answer>(call: string, data: object): Promise<Answer & ChatReply> {
    if (!connection || resuming) await resume()
    if (!connection) throw failure('网络连接已断开，请稍后重试')
    const answer = await connection.ask<Answer & ChatReply>(call, data)
    if (answer.errCode === 'SESSION_ENDED') forgetToken()
    return answer
  }

  /** A refusal counts as a failure. */
  async function request<Answer>(call: string, data: object): Promise<Answer> {
    const answer = await ask<Answer>(call, data)
    if (answer.errCode) throw failure(answer.errMsg || '操作失败')
    return answer
  }

  function takeState(news: ChatState) {
    seq = Math.max(seq, news.seq)
    // What was read here isn't unread again because the service hears of it only now.
    state.unread = Object.fromEntries(Object.entries(news.unread).filter(([id]) => !untold.has(id)))
    state.muted = news.muted
  }

  function takeNews(given: unknown) {
    const news = given as ChatNews
    takeState(news)
    for (const record of news.conversations) takeConversation(record)
    for (const message of news.messages) {
      const held = state.held.get(message.conversation_id)
      held?.messages.add(message)
      if (held && isAnswer(message, state.user?._id)) Object.assign(held, OPEN_GATE)
      const event = { data: { payload: { type: CHAT_MESSAGE, data: message, title: message.nickname } } }
      for (const listener of messageListeners) {
        try {
          listener(event)
        } catch (error) {
          log.error('a listener of the chat failed', error)
        }
      }
    }
  }

  const fetchNews = (after: number) =>
    request('sync', { after })
      .then(takeNews)
      .catch((error: unknown) => log.warn('the conversations could not be read again', error))

  const keepHidden = (id: string, hidden: boolean) => void (hidden ? state.hidden.add(id) : state.hidden.delete(id))

  function takeConversation({ hidden, ...record }: ChatConversationRecord): ChatConversation {
    keepHidden(record.id, hidden)
    const known = state.held.get(record.id)
    if (known) return Object.assign(known, record)
    state.held.set(record.id, makeConversation(record, service))
    return state.held.get(record.id)!
  }

  function heldFor({ conversation_id: id, user_id, to_uid, friend_uid }: ChatConversationQuery): ChatConversation | undefined {
    if (id) return state.held.get(String(id))
    const friend = String(user_id ?? to_uid ?? friend_uid)
    return [...state.held.values()].find(one => one.friend_uid === friend)
  }

  async function loadMore() {
    if (state.loading || !state.hasMore) return
    const asked = session
    state.loading = true
    missed = true
    try {
      const answer = await request<{ conversations: ChatConversationRecord[]; hasMore: boolean }>('conversations', { before: state.oldest })
      if (asked !== session) return
      for (const record of answer.conversations) takeConversation(record)
      state.oldest = answer.conversations.at(-1)?.order ?? state.oldest
      state.hasMore = answer.hasMore
      state.bootstrapped = true
      missed = false
    } finally {
      if (asked === session) state.loading = false
    }
  }

  const client = reactive({
    start(given: ChatHooks, at: string) {
      hooks = given
      address = at
      setInterval(() => {
        state.heartbeat += 1
        // A line that only looks open closes when no answer comes.
        if (connection && token) void fetchNews(seq)
      }, HEARTBEAT)
      let left = now()
      document.addEventListener('visibilitychange', () => {
        // A phone that slept has counted no time, and its line may lead nowhere.
        state.heartbeat += 1
        if (document.visibilityState === 'hidden') left = now()
        else if (now() - left > HEARTBEAT) connection?.close()
      })
      network.onChange(type => {
        offline = type === 'none'
        // Some browsers leave a socket open that leads nowhere.
        if (offline) connection?.close()
        else if (token && !connection) resume().catch(() => {})
      })
    },

    async login(params: ChatLogin) {
      const asked = session
      const reply = await hooks.login(params)
      if (asked !== session) throw failure('登录状态已变化')
      return reply
    },

    async logout() {
      session += 1
      clearTimeout(retry)
      forgetToken()
      connection?.close()
      connection = undefined
      seq = 0
      untold.clear()
      missed = false
      for (const { messages } of state.held.values()) messages.reset()
      state.held.clear()
      state.hidden.clear()
      Object.assign(state, {
        user: null,
        dataArrived: false,
        unread: {},
        muted: [],
        bootstrapped: false,
        loading: false,
        hasMore: true,
        oldest: undefined,
      })
      client.currentConversationId = ''
      await hooks.logout()
    },

    cloud: {
      async login(params: ChatLogin): Promise<ChatLoginReply> {
        const asked = session
        const own = connection ?? connect()
        const reply = await own.ask<ChatLoginReply & ChatState & { user_id: string }>('login', params)
        if (reply.errCode || asked !== session) {
          if (!token) own.close()
          return reply
        }
        token = reply.newToken
        state.tokenExpires = token?.tokenExpired ?? 0
        state.user = { _id: reply.user_id }
        tries = 0
        const known = seq
        takeState(reply)
        // Signed in once more without a sign-out between: what came meanwhile is still missing.
        if (known) fetchNews(known)
        tellLateReads()
        state.dataArrived = true
        for (const listener of dataListeners) listener()
        return { newToken: reply.newToken }
      },
      send: (message: ChatMessage) => ask<ChatSendReply>('send', message),
      registerPushClient: (id: string) => request<void>('push', { push_clientid: id }),
    },

    // The heartbeat makes it look at the clock again.
    hasValidSession: computed(() => state.heartbeat >= 0 && state.user !== null && state.tokenExpires > now()),
    ext: {},
    currentUser: computed(() => state.user),
    currentConversationId: '',
    heartbeat: computed(() => state.heartbeat),

    onInitialData(listener: () => void) {
      dataListeners.add(listener)
      if (state.dataArrived) queueMicrotask(() => dataListeners.has(listener) && listener())
      return () => void dataListeners.delete(listener)
    },
    onMessage(listener: (event: ChatEvent) => void) {
      messageListeners.add(listener)
      return () => void messageListeners.delete(listener)
    },
    isReadable,
    isMuted: (message: ChatMessage) => state.muted.includes(message.conversation_id),

    conversations: {
      list: computed(() => [...state.held.values()].toSorted((one, other) => other.order - one.order)),
      bootstrapped: computed(() => state.bootstrapped),
      loading: computed(() => state.loading),
      hasMore: computed(() => state.hasMore),
      loadMore,
    },
    findConversation: (id: string) => state.held.get(id) ?? null,
    async getConversation(query: ChatConversationQuery) {
      const asked = request<{ conversation?: ChatConversationRecord }>('conversation', query).then(({ conversation }) =>
        conversation ? takeConversation(conversation) : null,
      )
      const known = heldFor(query)
      if (!known) return asked
      // It opens at once, also without a connection, and takes the answer when that comes.
      asked.catch((error: unknown) => log.warn('a conversation could not be read again', error))
      return known
    },
    unreadTotal: computed(() => Object.entries(state.unread).reduce((sum, [id, count]) => sum + (state.muted.includes(id) ? 0 : count), 0)),
    cloudUnread: computed(() => state.unread),
    syncConversations: (done: () => void) => void fetchNews(seq).finally(done),
    friendlyTime,
    async tempFileUrl(fileId: string) {
      return (await request<{ url: string }>('file', { id: fileId })).url
    },
    systemInfo: { appId },
  }) as unknown as ChatClient
  return client
}
