import type { AccountUser, CustomerServiceConfig, SystemAccountConfig } from '../../src/stores/im'
import { pictures } from '../pictures'
import { findUser } from '../user/users'

interface Account extends AccountUser {
  id: number
  nickname: string
  avatar: string
}

const account = (id: number, nickname: string, avatar: string): Account => ({ id, nickname, avatar })

export const HELPER = account(90001, 'Pawlyra 助手', '')
export const COMMUNITY = account(90002, '互动消息', '')
export const AGENT = account(90003, '客服小爪', pictures.person(90003))

export const WELCOME = '你好，我是客服小爪。有什么可以帮你和毛孩子的？'

const officials = [HELPER, COMMUNITY]
const accounts = [...officials, AGENT]

/** Whoever can take part in a chat: the platform's own accounts, and every user. */
export const memberOf = (uid: unknown) => accounts.find(({ id }) => String(id) === String(uid)) ?? findUser(uid)

export const systemAccounts: SystemAccountConfig = {
  systemAccounts: { helper: HELPER.id, community: COMMUNITY.id },
  systemAccountIds: officials.map(({ id }) => id),
  systemAccountId: HELPER.id,
  user: HELPER,
  users: officials,
}

export const customerService: CustomerServiceConfig = { agentIds: [AGENT.id], users: [AGENT], welcomeMessage: WELCOME }
