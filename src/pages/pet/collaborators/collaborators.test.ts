import { expect, it, vi } from 'vitest'

import { startApp } from '../../../../test/start-app'
import { formatJoinDate, formatPendingMeta, resolveIdentifierParams } from './collaborators'

const MILK_TEA = 1005
const page = `/pages/pet/collaborators?petId=${MILK_TEA}`

it('tells phone numbers, user ids and names apart', () => {
  const cases: [string, object | null][] = [
    [' 13800000003 ', { phone: '13800000003' }],
    ['\u202d13800000003\u202c', { phone: '13800000003' }],
    ['1380000000', { userId: '1380000000' }],
    ['３', { userId: '3' }],
    ['138000000031', { userId: '138000000031' }],
    ['+8613800000003', { identifier: '+8613800000003' }],
    ['👩\u200d🦰阿May', { identifier: '👩\u200d🦰阿May' }],
    ['  ', null],
  ]
  for (const [text, params] of cases) expect(resolveIdentifierParams(text), text).toEqual(params)
})

it('rounds the days of an invitation up', () => {
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00') })
  const cases: [number, string][] = [
    [1, '剩余 1 天过期'],
    [36 * 3600_000, '剩余 2 天过期'],
    [0, '邀请已过期'],
  ]
  for (const [ms, text] of cases) expect(formatPendingMeta({ id: 1, expiresAt: new Date(Date.now() + ms).toISOString() })).toBe(text)
  for (const expiresAt of [undefined, 'soon']) expect(formatPendingMeta({ id: 1, expiresAt })).toBe('等待对方接受')
  expect([formatJoinDate('2026-03-01T00:30:00'), formatJoinDate('soon')]).toEqual(['2026-03-01', '未知时间'])
})

it('finds a user, invites and reminds them, and starts anew for the next one', async () => {
  const app = await startApp({ signedIn: '艾米', open: page })
  await app.type('输入手机号或用户ID', '13800000010')
  await app.tap('匹配好友')
  await app.type('想对协作者说的话（可选）', '来一起喂猫')
  await app.tap('发送站内信邀请')
  expect(app.requests('POST', `/pets/${MILK_TEA}/invitations`)[0]?.body).toEqual({ targetUserId: 10, inviteMessage: '来一起喂猫' })
  expect(app.seen('待接受邀请 2', '成功发送邀请')).toEqual({
    '待接受邀请 2': true,
    成功发送邀请: true,
  })
  await app.wait(61_000)
  await app.tap('重新发送邀请')
  expect(app.seen('已重新发送邀请', '待接受邀请 2')).toEqual({
    已重新发送邀请: true,
    '待接受邀请 2': true,
  })

  await app.type('输入手机号或用户ID', '13800000001')
  await app.tap('匹配好友')
  expect(app.seen('不能邀请自己加入哦～', '成功发送邀请')).toEqual({
    '不能邀请自己加入哦～': true,
    成功发送邀请: false,
  })
  expect((app.find('无法邀请自己', 'button') as HTMLButtonElement).disabled).toBe(true)
  expect((app.find('想对协作者说的话（可选）', 'textarea') as HTMLTextAreaElement).value).toBe('')
})

it('leaves whoever was looked up meanwhile alone when an invitation has been sent', async () => {
  const app = await startApp({ signedIn: '艾米', open: page })
  await app.type('输入手机号或用户ID', '13800000010')
  await app.tap('匹配好友')
  const invitation = app.hold('POST /pets/*/invitations')
  app.find('发送站内信邀请').click()
  await invitation.arrived
  await app.type('输入手机号或用户ID', '13800000011')
  await app.tap('匹配好友')
  invitation.release()
  await app.settle()
  expect(app.seen('待接受邀请 2', 'ID：11', '成功发送邀请')).toEqual({ '待接受邀请 2': true, 'ID：11': true, 成功发送邀请: false })
})

it('has a name for a co-carer without one', async () => {
  const collaborators = [{ id: 5, userId: 77, displayName: null }]
  const answers = { 'GET /pets/*/collaborators': () => ({ permissions: { canInvite: true }, collaborators }) }
  const app = await startApp({ signedIn: '艾米', open: page, answers })
  expect(app.sees('无昵称用户')).toBe(true)
  await app.tap('移除')
  expect(app.sees('确定要移除协作者「无昵称用户」吗？')).toBe(true)
})

it('removes the co-carer who was meant, and lets a co-carer remove nobody', async () => {
  const carers = [
    { id: 31, userId: 2, displayName: '老陈' },
    { id: 32, userId: 1, displayName: '艾米' },
    { id: 33, userId: 3, displayName: '小满' },
  ]
  const sharing = (role: string, collaborators: object[]) => () => ({
    pet: { collaborationRole: role },
    permissions: { canInvite: role === 'owner' },
    collaborators,
  })
  const call = 'GET /pets/*/collaborators'
  const app = await startApp({ signedIn: '艾米', open: page, answers: { [call]: sharing('collaborator', carers) } })
  const ways = [...document.querySelectorAll('button')].map(button => button.textContent?.trim())
  expect(ways.filter(way => way === '移除' || way === '退出协作')).toEqual(['退出协作'])

  app.answer(call, sharing('owner', [carers[0]!, carers[2]!]))
  app.answer('DELETE /pets/*/collaborators/*', () => ({}))
  await app.go(page)
  await app.tap('移除')
  expect(app.sees('确定要移除协作者「小满」吗？')).toBe(true)
  app.answer(call, sharing('owner', [carers[0]!]))
  await app.wait(400)
  await app.tap('移除', '[role="dialog"] button')
  await app.wait(400)
  expect(app.requests('DELETE').map(({ path }) => path)).toEqual([`/pets/${MILK_TEA}/collaborators/33`])
  expect(app.sees('协作者 1')).toBe(true)
})

it('offers to invite nobody when the next one could not be looked up', async () => {
  const app = await startApp({ signedIn: '艾米', open: page })
  await app.type('输入手机号或用户ID', '13800000010')
  await app.tap('匹配好友')
  expect(app.sees('ID：10')).toBe(true)
  app.answer('GET /pets/*/collaborators/lookup', () => new Error('offline'))
  await app.type('输入手机号或用户ID', '13800000011')
  await app.tap('匹配好友')
  expect(app.sees('ID：')).toBe(false)
})

it('shows the owner that a co-carer has left meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: page })
  const { call } = await import('../../../../test/backend')
  await call('老陈', 'DELETE', `/pets/${MILK_TEA}/collaborators/self`)
  await app.tap('移除')
  await app.wait(400)
  await app.tap('移除', '[role="dialog"] button')
  await app.wait(400)
  expect(app.sees('老陈')).toBe(false)
})

it('leads away a co-carer whom the owner has removed meanwhile', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/pet/index' })
  await app.tap('奶茶')
  const { call } = await import('../../../../test/backend')
  await call('艾米', 'DELETE', `/pets/${MILK_TEA}/collaborators/2`)
  await app.tap('退出协作')
  await app.wait(400)
  await app.tap('退出')
  await app.wait(2000)
  expect([app.route(), app.sees('奶茶')]).toEqual(['pages/pet/index', false])
})

it('lets a co-carer leave; the pet is then gone from all screens', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/pet/index' })
  await app.tap('奶茶')
  await app.tap('退出协作')
  await app.wait(400)
  await app.tap('退出')
  await app.wait(300)
  expect(app.requests('DELETE').map(({ path }) => path)).toEqual([`/pets/${MILK_TEA}/collaborators/self`])
  expect({ 已退出协作: app.sees('已退出协作'), route: app.route() }).toEqual({ 已退出协作: true, route: 'pages/pet/collaborators' })
  await app.wait(600)
  expect(app.route()).toBe('pages/pet/index')
  expect(JSON.stringify(app.phone.storage.get('auth'))).not.toContain('奶茶')
})
