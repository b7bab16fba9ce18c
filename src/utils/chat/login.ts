import { bus, log, navigateTo, phone, words, type ChatHooks, type MainAppInfo } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { resolveAuthToken } from '@/utils/api/session'
import { attempt } from '@/utils/attempt'
import { fieldsOf } from '@/utils/record'

import { hasValidChatSession } from './session'

/** Another number after each sign-out: a sign-in that began before one counts no more. */
let imAuthEpoch = 0
let imLoginPromise: Promise<boolean> | null = null
let imLoginPromiseEpoch = 0
let imLogoutPromise: Promise<void> | null = null
/** Whom the chat knows. */
let imLastLoginKey = ''

const chatError = (code: string, message: string, data?: unknown) =>
  Object.assign(new Error(message), { code, errCode: code, errMsg: message, data })

/** What the chat client calls in the app. */
export const chatKitHooks: ChatHooks = {
  toChat(query) {
    const pairs = Object.entries(query).map(([key, value]) => {
      const text = typeof value === 'object' ? JSON.stringify(value) : String(value)
      return `${key}=${encodeURIComponent(text)}&`
    })
    void navigateTo(`/pages/im/chat?${pairs.join('')}`)
  },

  async login(params) {
    const { ext, cloud } = phone.chat
    const epoch = ext.imAuthEpoch ?? 0
    const reply = await cloud.login(params)
    if (reply.errCode) throw chatError(reply.errCode, reply.errMsg || 'IM 登录失败', reply)
    if ((phone.chat.ext.imAuthEpoch ?? 0) !== epoch) throw chatError('IM_LOGIN_STALE', '登录期间账号已登出/切换，本次 IM 登录结果作废')
    return reply
  },

  async logout() {},
}

/** Nothing for a phone that takes no push messages. */
export async function buildMainAppInfo(): Promise<MainAppInfo | null> {
  const pushClientId = await phone.runtime?.pushClientId().catch(() => '')
  if (!pushClientId) return null
  const { deviceId, appId } = attempt('the chat could not learn which phone this is', () => phone.device.system()) ?? {}
  return { device_id: deviceId || phone.runtime?.deviceId() || '', push_clientid: pushClientId, appid: appId || '' }
}

/** Signs the app's user in to the chat, once for all who ask at the same time. */
export async function loginChatIfReady(source: string): Promise<boolean> {
  const epoch = imAuthEpoch
  if (imLoginPromise) {
    if (imLoginPromiseEpoch === epoch) return imLoginPromise
    await imLoginPromise.catch(() => {})
    return loginChatIfReady(source)
  }
  imLoginPromiseEpoch = epoch
  const started = login(source, epoch).finally(() => (imLoginPromise = null))
  imLoginPromise = started
  return started
}

async function login(source: string, epoch: number): Promise<boolean> {
  while (imLogoutPromise) await imLogoutPromise
  if (epoch !== imAuthEpoch) return false
  try {
    const token = await resolveAuthToken()
    if (epoch !== imAuthEpoch) return false
    if (!token) throw new Error('missing auth token')

    const userId = useAuthStore().userInfo?.id
    const key = `uid:${userId ?? ''}`
    if (key === imLastLoginKey && hasValidChatSession()) {
      bus.emit('im:session-ready', source || 'im-login-cached')
      return true
    }
    const mainAppInfo = await buildMainAppInfo()
    if (epoch !== imAuthEpoch) return false
    await phone.chat.login({ token, ...(userId && { user_id: userId }), ...(mainAppInfo && { mainAppInfo }) })
    if (epoch !== imAuthEpoch) return false
    imLastLoginKey = key
    bus.emit('im:session-ready', source || 'im-login')
    return true
  } catch (error) {
    const isGuest = fieldsOf(error).message === 'missing auth token'
    // Only its words: the error of a refusal holds all that the service said, tokens too.
    if (!isGuest) log.warn(`the sign-in to the chat failed (${source})`, words(error))
    if (epoch === imAuthEpoch) bus.emit('im:session-failed', { source: source || 'im-login', error })
    return false
  }
}

export async function logoutChat(source: string) {
  imAuthEpoch += 1
  phone.chat.ext.imAuthEpoch = imAuthEpoch
  const own = phone.chat
    .logout()
    .catch((error: unknown) => log.warn(`the sign-out from the chat failed (${source})`, error))
    .then(() => void (imLastLoginKey = ''))
  imLogoutPromise = own
  await own
  if (imLogoutPromise === own) imLogoutPromise = null
}
