import { watch } from 'vue'

import { chatUrl } from '@/config/settings'
import { bus, log, phone } from '@/phone'
import { ensureSessionRestored, resolveAuthToken } from '@/utils/api/session'

import { chatKitHooks, loginChatIfReady, logoutChat } from './login'
import { announceNewMessages, forgetWaitingPopups } from './popups'
import { followPushClient } from './push'
import { trimLeftConversationMessages } from './trimming'
import { keepUnsent } from './unsent'

/** The service has ended the session of a running chat. Only a new token tells whether the app's own is over too. */
async function comeBack() {
  await resolveAuthToken({ forceRefresh: true }).catch(() => {})
  void loginChatIfReady('im-session-ended')
}

/** The signed-in user is signed in to the chat too, whichever page is open. */
export function startChat() {
  phone.chat.ext.disableLoginRedirect = true
  phone.chat.start(chatKitHooks, chatUrl())
  bus.on('auth:logged-in', () => void loginChatIfReady('auth-login'))
  bus.on('auth:logged-out', () => {
    forgetWaitingPopups()
    keepUnsent()
    void logoutChat('auth-logout')
  })
  bus.on('im:login-required', source => void loginChatIfReady(String(source || 'im-login-required')))
  followPushClient()
  announceNewMessages()
  trimLeftConversationMessages()
  watch(
    () => phone.chat.hasValidSession,
    valid => !valid && phone.chat.currentUser && void comeBack(),
  )
  ensureSessionRestored()
    .then(() => loginChatIfReady('auth-init'))
    .catch((error: unknown) => log.error('the chat could not wait for the session', error))
}
