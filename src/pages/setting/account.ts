import { reLaunch } from '@/phone'
import { mayAct, requireSignIn } from '@/utils/page/sign-in'

/** A page about the account itself: a guest is told why the sign-in opens. */
export function requireAccount(run?: () => unknown) {
  requireSignIn(run, { onGuest: () => mayAct('请先登录') })
}

/** Once the session has ended here, no page of it may stay: not even when the user has gone on meanwhile. */
export const startOver = (url: string, after: number) => void setTimeout(() => reLaunch(url), after)
