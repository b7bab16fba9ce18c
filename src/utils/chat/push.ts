import { bus, log, phone } from '@/phone'
import { oncePending } from '@/utils/pending'

import { hasValidChatSession } from './session'

/** Under which id the service knows this phone for its signed-in user. */
let registered = ''
let signOuts = 0

/** Keeps the phone within reach of push messages: its id can come late, and change. */
export function followPushClient() {
  const register = () => void (hasValidChatSession() && oncePending(`push-client-${signOuts}`, registerPushClient))
  bus.on('im:session-ready', register)
  phone.lifecycle.onShow(register)
  bus.on('auth:logged-out', () => {
    registered = ''
    signOuts += 1
  })
}

async function registerPushClient() {
  const before = signOuts
  try {
    const id = await phone.runtime?.pushClientId()
    if (!id || id === registered || before !== signOuts) return
    await phone.chat.cloud.registerPushClient(id)
    if (before === signOuts) registered = id
  } catch (error) {
    log.warn('the phone could not be registered for push messages', error)
  }
}
