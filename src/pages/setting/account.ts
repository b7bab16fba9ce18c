import { reLaunch } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { mayAct, requireSignIn } from '@/utils/page/sign-in'
import { fieldsOf } from '@/utils/record'

/** A page about the account itself: a guest is told why the sign-in opens. */
export function requireAccount(run?: () => unknown) {
  requireSignIn(run, { onGuest: () => mayAct('请先登录') })
}

/** What to tell when something fails that ends the session: without an answer, as after a gateway's 502 to 504, it may have worked. */
export const endingFailed = (failed: string, mayHaveWorked: string) => (error: unknown) =>
  Number(fieldsOf(error).statusCode) < 502 ? errorText(error, failed, ['message']) : `没能确认结果，${mayHaveWorked}`

/**
 * Once the session has ended here, no page of it may stay: not even when the user has gone on meanwhile. A toast closes with
 * its page, so the next one tells it again.
 */
export function startOver(title: string, url: string, after: number) {
  const tell = () => void showAppToast({ title, type: 'success' })
  tell()
  setTimeout(() => void reLaunch(url).then(tell), after)
}
