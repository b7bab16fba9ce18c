import { beforeEach, expect, it, vi } from 'vitest'

import type { ChatConversationRecord, ChatMessage, ChatNews } from '../../src/phone/chat/types'
import { call } from '../../test/backend'
import { openSession } from '../user/sessions'
import { users } from '../user/users'
import { connect } from './service'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))

type Answer = { errCode?: string; errMsg?: string; data?: Record<string, unknown> } & Record<string, unknown>

function open(nickname?: string) {
  const said: { id?: number; answer?: Answer; news?: ChatNews }[] = []
  let closed = false
  const line = connect({ send: text => said.push(JSON.parse(text)), close: () => (closed = true) })
  let id = 0
  const ask = (what: string, data: object = {}): Answer => {
    id += 1
    line.receive(JSON.stringify({ id, call: what, data }))
    return said.find(one => one.id === id)!.answer!
  }
  const session = nickname ? openSession(users.find(user => user.nickname === nickname)!) : undefined
  const login = session && ask('login', { token: session.token, user_id: 3 })
  return {
    ask,
    login,
    heard: () => said.flatMap(one => one.news?.messages ?? []).map(({ body }) => body),
    isClosed: () => closed,
    leave: () => line.closed(),
    talkTo: (user_id: number, source?: object) =>
      (ask('conversation', { user_id, source }) as { conversation: ChatConversationRecord }).conversation,
    say: (conversation_id: string, unique_id: string, more: Partial<ChatMessage> = {}) =>
      ask('send', { type: 'text', body: unique_id, conversation_id, unique_id, from_uid: '3', ...more }),
  }
}

it('knows who speaks from the session alone, and lets nobody else read along', () => {
  const [kiki, ning, guest] = [open('Kiki'), open('准备养猫的阿宁'), open()]
  expect(guest.ask('conversations')).toMatchObject({ errCode: 'SESSION_ENDED' })
  expect(kiki.login).toMatchObject({ user_id: '5' })

  const { id } = kiki.talkTo(8)
  expect(ning.ask('history', { conversation_id: id })).toEqual({ messages: [], hasMore: false })
  expect(ning.say(id, 'x')).toMatchObject({ errCode: 'NOT_FOUND' })
  kiki.say(id, 'hello')
  const mother = open('豆豆妈')
  expect(mother.ask('history', { conversation_id: id })).toMatchObject({ messages: [{ body: 'hello', from_uid: '5', to_uid: '8' }] })
  expect(kiki.say(id, 'card', { type: 'action-card', body: { title: '官方' } })).toMatchObject({ errCode: 'BAD_MESSAGE' })
  expect(kiki.say(id, 'long', { body: '🐶'.repeat(2501) })).toMatchObject({ errMsg: '消息不能超过5000个字' })
  for (const one of [kiki, ning, guest, mother]) one.leave()
})

it('lets either side write first', () => {
  const [kiki, aze] = [open('Kiki'), open('阿泽医生')]
  kiki.talkTo(7)
  expect(aze.say(aze.talkTo(5).id, 'first').errCode).toBeUndefined()
  expect(kiki.heard()).toEqual(['first'])
  for (const one of [kiki, aze]) one.leave()
})

it('brings a message to both at once, and one that is sent again only once', () => {
  const [kiki, ning] = [open('Kiki'), open('准备养猫的阿宁')]
  const { id } = kiki.talkTo(10)
  const first = kiki.say(id, 'one')
  expect(kiki.say(id, 'one')).toEqual(first)
  expect([kiki.heard(), ning.heard()]).toEqual([['one'], ['one']])

  ning.leave()
  kiki.say(id, 'two')
  const back = open()
  const token = (ning.login as { newToken?: { token: string } }).newToken!.token
  expect(back.ask('resume', { token, after: Number(first.data!._id) })).toMatchObject({ messages: [{ body: 'two' }], unread: { [id]: 2 } })
  for (const one of [kiki, back]) one.leave()
})

it('lets nobody write over the message of another, nor answer for who only lost the connection', async () => {
  const [kiki, ning] = [open('Kiki'), open('准备养猫的阿宁')]
  const { id } = kiki.talkTo(10)
  kiki.say(id, 'mine')
  expect(ning.say(id, 'mine', { body: 'forged' })).toMatchObject({ errCode: 'BAD_MESSAGE' })
  ning.leave()
  kiki.say(id, 'are you there?')
  await vi.advanceTimersByTimeAsync(5000)
  expect(kiki.heard()).toEqual(['mine', 'are you there?'])
  kiki.leave()
})

it('holds back who asks about an animal until the other side answers', () => {
  const [asking, giver] = [open('林间有只猫'), open('豆豆妈')]
  const { id } = asking.talkTo(8, { scene: 'adoption', post_id: 7 })
  const gate = { reply_gate_active: true, reply_gate_scene: 'adoption', reply_gate_owner_uid: '4', reply_gate_post_id: 7 }
  expect(asking.say(id, 'first').data).toMatchObject(gate)
  expect(asking.say(id, 'second')).toMatchObject({ errCode: 'REPLY_GATE' })
  expect(asking.say(id, 'first').data).toMatchObject(gate)
  expect(giver.say(id, 'answer').data).toMatchObject({ reply_gate_active: false })
  expect(asking.say(id, 'third').data).toMatchObject({ reply_gate_active: false })
  for (const one of [asking, giver]) one.leave()
})

it('lets nobody write to whom they have blocked, or who has blocked them, and plays no answer then', async () => {
  const kiki = open('Kiki')
  const { id } = kiki.talkTo(3)
  await call('小满', 'POST', '/user/blocks/5')
  expect(kiki.say(id, 'hello')).toMatchObject({ errCode: 'BLOCKED', errMsg: '对方已将你拉黑，消息无法送达' })
  await call('小满', 'DELETE', '/user/blocks/5')
  expect(kiki.say(id, 'hello').errCode).toBeUndefined()
  await call('Kiki', 'POST', '/user/blocks/3')
  expect(kiki.say(id, 'more')).toMatchObject({ errCode: 'BLOCKED', errMsg: '你已拉黑对方，取消拉黑后可重新聊天' })
  await vi.advanceTimersByTimeAsync(5000)
  expect(kiki.heard()).toEqual(['hello'])
  kiki.leave()
})

it('lets the customer service greet, and people answer who are not there', async () => {
  const kiki = open('Kiki')
  const { id } = kiki.talkTo(90_003)
  expect(kiki.heard()).toEqual([expect.stringContaining('客服小爪')])
  kiki.say(id, '在吗')
  await vi.advanceTimersByTimeAsync(5000)
  expect(kiki.heard()).toHaveLength(3)
  kiki.leave()
})

it('tells people who liked, answered and followed, but not of their own hand', async () => {
  const { data } = await call<{ posts: { id: number }[] }>('Kiki', 'GET', '/community/users/1/posts')
  const amy = open('艾米')
  const post = `/community/posts/${data.posts[0]!.id}`
  for (const who of ['艾米', 'Kiki']) {
    for (const reaction of ['up', 'none', 'up']) await call(who, 'POST', `${post}/like`, { reaction })
    await call(who, 'POST', `${post}/comments`, { content: `${who}的评论` })
  }
  for (const method of ['POST', 'DELETE', 'POST']) expect((await call('Kiki', method, '/user/follows/1')).code).toBe('OK')
  vi.advanceTimersByTime(10_000)
  expect(amy.heard()).toMatchObject([
    { event: 'like', title: 'Kiki 点赞了你的分享', actor: { nickname: 'Kiki' } },
    { event: 'follow', action: { url: '/pages/community/author-profile?userId=5' } },
    { event: 'comment', comment: { summary: 'Kiki的评论' } },
  ])
  amy.leave()
})

it('brings nothing of somebody to whoever has blocked them, nor word of a post that they may not read', async () => {
  const aze = open('阿泽医生')
  await call('阿泽医生', 'POST', '/user/blocks/8')
  const postBy = async (id: number) =>
    (await call<{ posts: { id: number }[] }>('', 'GET', `/community/users/${id}/posts`)).data.posts[0]!.id
  const own = await postBy(7)
  const { pets } = (await call<{ pets: { id: number }[] }>('豆豆妈', 'GET', '/pets')).data
  const animal = { photos: ['/uploads/scenes/cat-1.svg'], pet_name: '桂圆' }
  const { post } = (await call<{ post: { id: number } }>('阿泽医生', 'POST', '/adoption/posts', animal)).data
  const { diary } = (await call<{ diary: { id: number } }>('Kiki', 'POST', '/diaries', { content: '秘密' })).data

  const codes: string[] = []
  for (const [path, body] of [
    [`/community/posts/${own}/like`, { reaction: 'up' }],
    [`/community/posts/${await postBy(101)}/comments`, { content: '@阿泽医生 看这里', mention_user_ids: [7] }],
    [`/community/posts/${own}/comments`, { content: '看这里' }],
    ['/user/follows/7', {}],
    [`/pets/${pets[0]!.id}/invitations`, { targetUserId: 7, inviteMessage: '一起来' }],
    [`/adoption/posts/${post.id}/intentions`, {}],
  ] as const)
    codes.push((await call('豆豆妈', 'POST', path, body)).code)
  expect(codes).toEqual(['OK', 'OK', ...Array(4).fill('BLOCKED_BY_USER')])

  await call('Kiki', 'POST', `/community/posts/${diary.id}/comments`, { content: '@阿泽医生', mention_user_ids: [7] })
  vi.advanceTimersByTime(10_000)
  expect(aze.heard()).toEqual([])
  aze.leave()
})

it('brings an invited carer the link, once for each time that it is sent', async () => {
  const kiki = open('Kiki')
  const { data } = await call<{ pets: { id: number }[] }>('艾米', 'GET', '/pets')
  const invite = () => call('艾米', 'POST', `/pets/${data.pets[0]!.id}/invitations`, { targetUserId: 5, inviteMessage: '周末来喂猫吗？' })
  const { invitation } = (await invite()).data as { invitation: { code: string } }
  await invite()
  const card = {
    content: '周末来喂猫吗？',
    payload: { scene: 'pet-collab-invite' },
    action: { url: `/pages/pet/invite-accept?code=${invitation.code}` },
  }
  expect(kiki.heard()).toMatchObject([card])
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000)
  await invite()
  vi.restoreAllMocks()
  expect(kiki.heard()).toMatchObject([card, card])
  kiki.leave()
})
