import { watch } from 'vue'

import { chatUrl } from '@/config/settings'
import { bus, log, phone } from '@/phone'
import { ensureSessionRestored } from '@/utils/api/session'

import { chatKitHooks, loginChatIfReady, logoutChat } from './login'
import { announceNewMessages, forgetWaitingPopups } from './popups'
import { followPushClient } from './push'
import { trimLeftConversationMessages } from './trimming'

/** The signed-in user is signed in to the chat too, whichever page is open. */
export function startChat() {
  phone.chat.ext.disableLoginRedirect = true
  phone.chat.start(chatKitHooks, chatUrl())
  bus.on('auth:logged-in', () => void loginChatIfReady('auth-login'))
  bus.on('auth:logged-out', () => {
    forgetWaitingPopups()
    void logoutChat('auth-logout')
  })
  bus.on('im:login-required', source => void loginChatIfReady(String(source || 'im-login-required')))
  followPushClient()
  announceNewMessages()
  trimLeftConversationMessages()
  // The service has ended the session of a running chat.
  watch(
    () => phone.chat.hasValidSession,
    valid => !valid && phone.chat.currentUser && void loginChatIfReady('im-session-ended'),
  )
  ensureSessionRestored()
    .then(() => loginChatIfReady('auth-init'))
    .catch((error: unknown) => log.error('the chat could not wait for the session', error))
}
