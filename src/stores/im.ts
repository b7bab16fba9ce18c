import { defineStore } from 'pinia'
import { watch } from 'vue'

import { log, now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { fieldsOf, recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

import { useAuthStore } from './auth'

type Uid = number | string

export interface AccountUser {
  id?: Uid
  _id?: Uid
  nickname?: string
  avatar?: string
  avatar_file?: { url?: string }
}

export interface SystemAccountConfig {
  systemAccounts?: Record<string, Uid>
  systemAccountIds?: Uid[]
  systemAccountId?: Uid
  user?: AccountUser
  users?: AccountUser[]
}

export interface CustomerServiceConfig {
  agentIds?: Uid[]
  users?: AccountUser[]
  user?: AccountUser
  welcomeMessage?: string
}

const uniqueIds = (values: unknown[]) => [...new Set(values.map(trimmed).filter(Boolean))]
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const usersOf = ({ users, user }: { users?: AccountUser[]; user?: AccountUser }) =>
  Array.isArray(users) ? recordsOf<AccountUser>(users) : recordsOf<AccountUser>([user])

const initial = () => ({
  systemAccountId: '',
  systemAccountIds: [] as string[],
  /** Role to uid; the account with the role "community" delivers the interaction notices. */
  systemAccounts: {} as Record<string, string>,
  systemAccountUsers: [] as AccountUser[],
  systemAccount: null as AccountUser | null,
  loading: false,
  loaded: false,
  error: null as unknown,
  lastLoadedAt: 0,
  customerServiceIds: [] as string[],
  customerServiceUsers: [] as AccountUser[],
  customerServiceWelcomeMessage: '',
  customerServiceLoading: false,
  customerServiceLoaded: false,
  customerServiceError: null as unknown,
  customerServiceLastLoadedAt: 0,
})

/** Which people in the chat are the platform's own: its official accounts and the agents of the customer service. */
export const useImStore = defineStore('im', {
  state: initial,

  persist: {
    omit: ['loading', 'loaded', 'error', 'customerServiceLoading', 'customerServiceLoaded', 'customerServiceError'],
  },

  getters: {
    isSystemAccount: state => (uid: unknown) => {
      const id = String(uid ?? '')
      return id !== '' && (state.systemAccountIds.includes(id) || state.systemAccountId === id)
    },
    isCustomerServiceAccount: state => (uid: unknown) => state.customerServiceIds.includes(String(uid ?? '')),
    isVerifiedAccount(): (uid: unknown) => boolean {
      return uid => this.isSystemAccount(uid) || this.isCustomerServiceAccount(uid)
    },
    systemAccountUid: state => state.systemAccountId,
    hasSystemAccount: state => state.systemAccountId !== '' || state.systemAccountIds.length > 0,
    /** The account whose messages are likes, comments and mentions. */
    interactionAccountId: state => trimmed(state.systemAccounts.community || state.systemAccountId || state.systemAccountIds[0]),
  },

  actions: {
    async ensureSystemAccount(force = false): Promise<AccountUser | null> {
      if (this.loading || (this.loaded && !force) || !useAuthStore().token) return this.systemAccount
      this.loading = true
      this.error = null
      try {
        const answer = (await apiClient.get<SystemAccountConfig>('/system-config/uni-im/system-account')) ?? {}
        const roles = Object.entries(fieldsOf(answer.systemAccounts))
        const ids = listOf(answer.systemAccountIds)
        const mainId = answer.systemAccountId ?? answer.user?.id ?? ids[0] ?? roles[0]?.[1] ?? ''
        this.systemAccountIds = uniqueIds([...ids, ...roles.map(([, uid]) => uid), mainId])
        this.systemAccounts = Object.fromEntries(
          roles.map(([role, uid]) => [role.trim(), trimmed(uid)]).filter(([role, uid]) => role && uid),
        )
        this.systemAccountId = String(mainId) || this.systemAccountIds[0] || ''
        this.systemAccountUsers = usersOf(answer)
        this.systemAccount = answer.user ?? this.systemAccountUsers.find(({ id }) => String(id) === this.systemAccountId) ?? null
        this.loaded = true
        this.lastLoadedAt = now()
      } catch (error) {
        log.warn('the official accounts could not be loaded', error)
        this.error = error
        this.loaded = false
      } finally {
        this.loading = false
      }
      return this.systemAccount
    },

    /** Also waits for a load that somebody else has begun; when that fails, as at the end of its session, asks anew. */
    async loadedSystemAccount() {
      await this.ensureSystemAccount()
      if (!this.loading) return
      await new Promise<void>(resolve => {
        const stop = watch(
          () => this.loading,
          () => {
            stop()
            resolve()
          },
        )
      })
      await this.ensureSystemAccount()
    },

    async ensureCustomerService(force = false): Promise<AccountUser[]> {
      if (this.customerServiceLoading || (this.customerServiceLoaded && !force) || !useAuthStore().token) return this.customerServiceUsers
      this.customerServiceLoading = true
      this.customerServiceError = null
      try {
        const answer = (await apiClient.get<CustomerServiceConfig>('/system-config/customer-service')) ?? {}
        this.customerServiceIds = uniqueIds(listOf(answer.agentIds))
        this.customerServiceUsers = usersOf(answer)
        this.customerServiceWelcomeMessage = trimmed(answer.welcomeMessage)
        this.customerServiceLoaded = true
        this.customerServiceLastLoadedAt = now()
      } catch (error) {
        log.warn('the customer service could not be loaded', error)
        this.customerServiceError = error
        this.customerServiceLoaded = false
      } finally {
        this.customerServiceLoading = false
      }
      return this.customerServiceUsers
    },

    async ensureImMetadata(force = false) {
      await Promise.all([this.ensureSystemAccount(force), this.ensureCustomerService(force)])
    },
  },
})
