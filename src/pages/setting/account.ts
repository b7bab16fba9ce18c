import { reLaunch } from '@/phone'
import { errorText } from '@/utils/errors'
import { mayAct, requireSignIn } from '@/utils/page/sign-in'
import { fieldsOf } from '@/utils/record'

/** A page about the account itself: a guest is told why the sign-in opens. */
export function requireAccount(run?: () => unknown) {
  requireSignIn(run, { onGuest: () => mayAct('请先登录') })
}

/** What to tell when something fails that ends the session: without an answer it may have worked, and the next try leads to the sign-in. */
export const endingFailed = (failed: string, mayHaveWorked: string) => (error: unknown) =>
  fieldsOf(error).statusCode ? errorText(error, failed, ['message']) : `没能确认结果，${mayHaveWorked}`

/** Once the session has ended here, no page of it may stay: not even when the user has gone on meanwhile. */
export const startOver = (url: string, after: number) => void setTimeout(() => reLaunch(url), after)
