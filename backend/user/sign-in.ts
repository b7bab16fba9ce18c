import type { UserInfo } from '../../src/stores/auth'
import type { LoginSessionGrant } from '../../src/utils/api/session'
import { area, bodyOf, caller, mobileIn, ok, refuse, signedIn, textOf, type Call, type Input } from '../http'
import { MINUTE } from '../times'
import { checkCaptcha } from './captcha'
import { ownRecord } from './records'
import { lastUserOn, openSession, renewSession } from './sessions'
import { addUser, users, type User } from './users'

/** Every phone gets the same code here. */
export const SMS_CODE = '246810'

/** The phone gets it as a text message. */
export const textCode = (call: Call) =>
  call.header('x-text-message', encodeURIComponent(`【Pawlyra】验证码 ${SMS_CODE}，5 分钟内有效，请勿告诉他人。`))
const SMS_WAIT = 60
const CODE_LIFE = 5 * MINUTE
/** More codes than this within ten minutes take a solved puzzle each. */
const FREE_CODES = 2
/** Takes one for every code. */
const CAREFUL_PHONE = '13800000002'
const TRIES = 5
const BLOCK = 10 * 60

/** When codes were sent to a number that hasn't signed in since. */
const codesSent = new Map<string, number[]>()
const wrongPasswords = new Map<string, { tries: number; until: number }>()

export const signIn = area()

const secondsLeft = (until: number) => Math.max(0, Math.ceil((until - Date.now()) / 1000))

const phoneOf = ({ phone }: Input) => mobileIn(textOf(phone, { name: '手机号' })) ?? refuse(400, 'INVALID_PHONE', '请输入正确的手机号')

const refuseDisabled = (user?: User) => user?.disabled && refuse(403, 'USER_DISABLED', '账号已被封禁', { reason: user.disabled })
const userWith = (phone: string) => users.find(user => user.phone === phone)

function grantTo(call: Call, user: User) {
  refuseDisabled(user)
  return ok<LoginSessionGrant>(call, { ...openSession(user, call.req.header('x-client-device-id')), user: ownRecord(user) })
}

signIn.post('/user/login/sms/send', async call => {
  const input = await bodyOf(call)
  const phone = phoneOf(input)
  refuseDisabled(userWith(phone))
  const recent = (codesSent.get(phone) ?? []).filter(sentAt => sentAt > Date.now() - 600_000)
  const waitSeconds = secondsLeft((recent.at(-1) ?? 0) + SMS_WAIT * 1000)
  if (waitSeconds) refuse(429, 'SMS_TOO_FREQUENT', `请 ${waitSeconds} 秒后再试`, { waitSeconds })
  if (phone === CAREFUL_PHONE || recent.length >= FREE_CODES) checkCaptcha(input.captchaToken)

  codesSent.set(phone, [...recent, Date.now()])
  textCode(call)
  return ok<{ waitInterval: number }>(call, { waitInterval: SMS_WAIT }, '验证码已发送')
})

signIn.post('/user/login/sms/verify', async call => {
  const input = await bodyOf(call)
  const phone = phoneOf(input)
  const sentAt = codesSent.get(phone)?.at(-1)
  if (!sentAt || textOf(input.code, { name: '验证码' }) !== SMS_CODE) return refuse(400, 'INVALID_CODE', '验证码不正确')
  if (sentAt + CODE_LIFE < Date.now()) refuse(400, 'CODE_EXPIRED', '验证码已过期，请重新获取')
  codesSent.delete(phone)
  return grantTo(call, userWith(phone) ?? addUser(phone))
})

signIn.post('/user/login/password', async call => {
  const input = await bodyOf(call)
  const typed = textOf(input.identifier, { name: '账号' }) || refuse(400, 'INVALID_IDENTIFIER', '请输入手机号或用户 ID')
  const identifier = mobileIn(typed) ?? typed
  const wrong = wrongPasswords.get(identifier) ?? { tries: 0, until: 0 }
  const retryAfter = secondsLeft(wrong.until)
  if (retryAfter) refuse(429, 'LOGIN_TEMP_BLOCKED', '尝试次数过多，请稍后再试', { retryAfter })

  const user = users.find(({ id, phone }) => phone === identifier || String(id) === identifier)
  if (!user?.password || user.password !== input.password) {
    const tries = wrong.tries + 1
    wrongPasswords.set(identifier, tries < TRIES ? { tries, until: 0 } : { tries: 0, until: Date.now() + BLOCK * 1000 })
    return refuse(401, 'INVALID_CREDENTIALS', '账号或密码不正确')
  }
  wrongPasswords.delete(identifier)
  return grantTo(call, user)
})

signIn.post('/user/token/refresh', async call =>
  ok<LoginSessionGrant>(call, renewSession((await bodyOf(call)).refreshToken, call.req.header('x-client-device-id'))),
)

signIn.post('/user/session/bootstrap', async call => {
  const known = textOf((await bodyOf(call)).wxCode, { name: '登录凭证', min: 1 }) && lastUserOn(call.req.header('x-client-device-id') ?? '')
  return grantTo(call, known || refuse(401, 'SESSION_NOT_FOUND', '请重新登录'))
})

signIn.get('/user/info', signedIn, call => ok<UserInfo>(call, ownRecord(caller(call))))
