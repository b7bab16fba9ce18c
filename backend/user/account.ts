import type { UserInfo } from '../../src/stores/auth'
import { area, bodyOf, caller, ok, oneOf, refuse, signedIn, textOf } from '../http'
import { ownRecord } from './records'
import { endSessions } from './sessions'
import { SMS_CODE, textCode } from './sign-in'

export const account = area()

account.put('/user/info', signedIn, async call => {
  const user = caller(call)
  const input = await bodyOf(call)
  if ('nickname' in input) user.nickname = textOf(input.nickname, { name: '昵称', min: 1, max: 20 })
  if ('avatar' in input) user.avatar = textOf(input.avatar, { name: '头像' })
  if ('background' in input) user.background = textOf(input.background, { name: '背景' })
  if ('intro' in input) user.intro = textOf(input.intro, { name: '简介', max: 80 })
  if ('gender' in input) user.gender = oneOf(input.gender, ['unknown', 'male', 'female'], '性别')
  if ('birthday' in input) user.birthday = textOf(input.birthday, { name: '生日' })
  return ok<UserInfo>(call, ownRecord(user))
})

account.post('/user/logout', signedIn, call => {
  endSessions(caller(call), call.get('token'))
  return ok(call)
})

account.post('/user/password/set', signedIn, async call => {
  const user = caller(call)
  const { newPassword, confirmPassword, currentPassword } = await bodyOf(call)
  const password = String(newPassword ?? '')
  if (user.password && user.password !== currentPassword) refuse(400, 'WRONG_PASSWORD', '当前密码不正确')
  if (password.length < 6 || password.length > 20) refuse(400, 'INVALID_INPUT', '密码需包含 6-20 位字符')
  if (password !== confirmPassword) refuse(400, 'INVALID_INPUT', '两次输入的密码不一致')
  user.password = password
  endSessions(user)
  return ok(call)
})

account.post('/user/account/delete/sms/send', signedIn, call => {
  textCode(call)
  return ok<{ waitInterval: number }>(call, { waitInterval: 60 }, '验证码已发送')
})

account.post('/user/account/delete', signedIn, async call => {
  if ((await bodyOf(call)).code !== SMS_CODE) refuse(400, 'INVALID_CODE', '验证码不正确')
  const user = caller(call)
  endSessions(user)
  // The phone number may sign up anew.
  Object.assign(user, { closed: true, nickname: '已注销用户', avatar: '', intro: '', phone: '', password: undefined })
  return ok(call)
})
