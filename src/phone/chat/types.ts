/** Who talks to whom: the phone's own client of the chat service. All of its state and records are reactive. */
export interface ChatClient {
  /** `address` is where the service answers. */
  start(hooks: ChatHooks, address: string): void
  /** Signs in through `hooks.login`; rejects with what that throws. */
  login(params: ChatLogin): Promise<ChatLoginReply>
  logout(): Promise<void>
  cloud: {
    login(params: ChatLogin): Promise<ChatLoginReply>
    send(message: ChatMessage): Promise<ChatSendReply>
    /** Where the service finds the phone while the app is closed. */
    registerPushClient(id: string): Promise<void>
  }
  /** A user, and a token that hasn't expired and that the service hasn't refused. */
  readonly hasValidSession: boolean
  /** Left to the app. */
  ext: { disableLoginRedirect?: boolean; imAuthEpoch?: number; aliveChatConversationIds?: string[] }
  readonly currentUser: { _id: string } | null
  /** The conversation that is being read; "" for none. */
  currentConversationId: string
  /** Changes now and then, so that friendly times stay true. */
  readonly heartbeat: number
  /** Also calls back when the data is there already. Answers how to stop listening. */
  onInitialData(listener: () => void): () => void
  onMessage(listener: (event: ChatEvent) => void): () => void
  isReadable(message: ChatMessage): boolean
  isMuted(message: ChatMessage): boolean
  conversations: ChatConversationList
  findConversation(id: string): ChatConversation | null
  /** Finds a conversation, or makes one with a person. */
  getConversation(query: ChatConversationQuery): Promise<ChatConversation | null>
  readonly unreadTotal: number
  readonly cloudUnread: Record<string, number>
  syncConversations(done: () => void): void
  friendlyTime(ms: number): string
  tempFileUrl(fileId: string): Promise<string>
  systemInfo: { appId: string }
}

export interface ChatHooks {
  toChat(query: Record<string, unknown>): void
  login(params: ChatLogin): Promise<ChatLoginReply>
  logout(): Promise<void>
}

export interface MainAppInfo {
  device_id: string
  push_clientid: string
  appid: string
}

export interface ChatLogin {
  /** The app's access token. */
  token: string
  user_id?: number | string
  mainAppInfo?: MainAppInfo
}

export interface ChatToken {
  token: string
  tokenExpired: number
}

/** A refusal carries `errCode`. */
export interface ChatReply {
  errCode?: string
  errMsg?: string
}
export interface ChatLoginReply extends ChatReply {
  newToken?: ChatToken
}
export interface ChatSendReply extends ChatReply {
  data?: { _id?: string; create_time?: number } & Partial<ReplyGate>
}

/** Holds somebody back until the other side has answered. */
export interface ReplyGate {
  reply_gate_active: boolean
  reply_gate_scene: string
  reply_gate_owner_uid: string
  reply_gate_post_id: number | null
  reply_gate_set_at: number | string | null
}

export interface ChatSource {
  scene?: string
  post_id?: number
}

export interface ChatConversationQuery {
  user_id?: unknown
  to_uid?: unknown
  friend_uid?: unknown
  group_id?: unknown
  conversation_id?: unknown
  source?: ChatSource
}

export interface ChatMessage {
  _id?: string
  unique_id: string
  /** "text", "image", "action-card" and others. */
  type: string
  body: unknown
  from_uid: string
  to_uid: string
  conversation_id: string
  group_id: string
  nickname?: string
  client_create_time: number
  create_time?: number | string
  /** 0 while it is sent, 100 once it has been, below 0 when that failed. */
  state: number
  appId?: string
  chat_source?: ChatSource
  isRetries?: boolean
}

export interface ChatEvent {
  /** "click" when it comes from a tapped notification. */
  type?: string
  data: { payload: { type: string; data: ChatMessage; title?: string; content?: string } }
}

export interface ChatUser {
  _id: string
  id?: number | string
  user_id?: number | string
  nickname?: string
  avatar?: string
  avatar_file?: { url?: string }
}

/** What the service tells about a conversation, as one of its members sees it. */
export interface ChatConversationRecord extends ReplyGate {
  id: string
  friend_uid: string
  group_id: string
  title: string
  user_info?: ChatUser
  source?: ChatSource
  hidden: boolean
  /** Later talk has a higher number. */
  order: number
  last_msg_create_time: number
  last?: { type: string; body: unknown }
  is_temp?: boolean
}

export interface ChatConversation extends ChatConversationRecord {
  avatar_file?: { url?: string }
  /** The last message in a few words. */
  readonly note: string
  readonly time: number
  readonly unread_count: number
  readonly mute: boolean
  hide(): Promise<void>
  clearUnread(): void
  messages: ChatMessages
}

/** The messages that were loaded, oldest first. */
export interface ChatMessages {
  all: ChatMessage[]
  readonly visible: ChatMessage[]
  byId: Map<string, ChatMessage>
  hasMore: boolean
  loadOlder(): Promise<ChatMessage[]>
  addFront(list: ChatMessage[]): Promise<void>
  /** Answers the record that is shown. */
  add(message: ChatMessage): ChatMessage
  reset(): void
}

export interface ChatConversationList {
  readonly list: ChatConversation[]
  readonly bootstrapped: boolean
  readonly loading: boolean
  readonly hasMore: boolean
  loadMore(): Promise<void>
}

/** What the service is asked, and what it tells by itself. */
export interface ChatState {
  /** Of the latest message that the service knows. */
  seq: number
  unread: Record<string, number>
  muted: string[]
}
export interface ChatNews extends ChatState {
  messages: ChatMessage[]
  conversations: ChatConversationRecord[]
}
