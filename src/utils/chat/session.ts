import { bus, phone, type ChatReply } from '@/phone'
import { isPhoneFailure } from '@/utils/errors'
import { fieldsOf } from '@/utils/record'
import { firstText } from '@/utils/text'

interface Wait {
  source?: string
  timeoutMs?: number
}

const WAIT = 8000
const LOOK_AGAIN = 160

export const hasValidChatSession = () => phone.chat.hasValidSession

/** How it ends is told by "im:session-ready" or "im:session-failed". */
export const requestChatLogin = (source = '') => bus.emit('im:login-required', source)

/** True once the chat can be used; false when the sign-in fails or takes too long. */
export const ensureChatSessionReady = async (wait: Wait = {}): Promise<boolean> => hasValidChatSession() || waitForChatSession(wait)

let waiting: Promise<boolean> | undefined

export function waitForChatSession({ source, timeoutMs = WAIT }: Wait = {}): Promise<boolean> {
  waiting ??= new Promise<boolean>(resolve => {
    const look = () => finish(hasValidChatSession())
    const fail = () => finish(false)
    const timer = setTimeout(look, timeoutMs)
    const looking = setInterval(() => hasValidChatSession() && finish(true), LOOK_AGAIN)
    const events = [
      ['im:session-ready', look],
      ['im:session-failed', fail],
      ['auth:logged-out', fail],
    ] as const
    for (const [event, heard] of events) bus.on(event, heard)

    function finish(ready: boolean) {
      clearTimeout(timer)
      clearInterval(looking)
      for (const [event, heard] of events) bus.off(event, heard)
      waiting = undefined
      resolve(ready)
    }
    // Its outcome may come at once, when "waiting" isn't set yet.
    queueMicrotask(() => requestChatLogin(source))
  })
  return waiting
}

/** Runs a request of the chat once somebody is signed in to it; what the service refuses fails in its own words. */
export async function runChatRequest<Answer extends ChatReply>(
  request: () => Promise<Answer>,
  { source, fallback = '操作失败' }: { source: string; fallback?: string },
): Promise<Answer> {
  await ensureChatSessionReady({ source })
  const answer = await request()
  if (answer.errCode) throw new Error(answer.errMsg || fallback)
  return answer
}

/** What to tell the user of a failure; nothing where only the phone has words for it. */
export function describeChatError(error: unknown): string {
  const { errMsg, message } = fieldsOf(error)
  const words = firstText(errMsg, message)
  return isPhoneFailure(words) ? '' : words
}
