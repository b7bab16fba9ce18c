import { expect, it, vi } from 'vitest'

import type { UserInfo } from '../../src/stores/auth'
import type { TaskSection } from '../../src/pages/user/tasks/tasks'
import { call, callWith } from '../../test/backend'
import { DAY } from '../times'
import { did } from './deeds'
import { gainsOf } from './ladder'
import { addUser } from './users'

/** Somebody who signs up with a new number. */
async function signUp(phone: string) {
  await callWith('POST', '/user/login/sms/send', { phone })
  const { data } = await callWith<{ token: string; user: UserInfo }>('POST', '/user/login/sms/verify', { phone, code: '246810' })
  const ask = async <Data>(method: string, path: string, body?: object) => (await callWith<Data>(method, path, body, data.token)).data
  const done = async () =>
    (await ask<{ sections: TaskSection[] }>('GET', '/tasks')).sections
      .flatMap(({ tasks = [] }) => tasks)
      .flatMap(({ name, is_completed }) => (is_completed ? name : []))
  return { user: data.user, ask, done }
}

it('starts a new account at zero, and counts what its user does, for others too', async () => {
  const { user, ask, done } = await signUp('13911110001')
  const counts = { followers_count: 0, following_count: 0, liked_count: 0, community_reputation: 0 }
  expect(user).toMatchObject({ ...counts, level_info: { current_level: 1, current_experience: 0 } })
  expect([await done(), await ask('GET', '/user-level/experience-records')]).toEqual([[], { records: [] }])
  expect(await ask('GET', '/stickers')).toMatchObject({ owned_count: 0 })

  for (let times = 0; times < 2; times += 1) await ask('GET', '/app/loading?include=checkin')
  const { pet } = await ask<{ pet: { id: number } }>('POST', '/pets/add', { name: '芝麻', type: '猫猫', gender: '妹妹' })
  await ask('POST', `/pets/${pet.id}/weights`, { weight: 3.2, recorded_at: new Date().toISOString() })
  const recordDate = new Date().toISOString().slice(0, 10)
  await ask('POST', `/pets/${pet.id}/health-records`, { category: 'vaccine', itemName: '猫三联', doseNumber: 1, recordDate })
  const { posts } = await ask<{ posts: { id: number }[] }>('GET', '/community/posts')
  const react = (at: number, reaction: string) => ask('POST', `/community/posts/${posts[at]!.id}/like`, { reaction })
  for (const reaction of ['up', 'none', 'up']) await react(0, reaction)
  await react(1, 'up')
  expect(await done()).not.toContain('给三条分享点个赞')
  await react(2, 'up')

  expect(await done()).toEqual(['每日签到', '给三条分享点个赞', '记录一次体重', '给疫苗本添一笔', '添加第一只宠物'])
  expect(await ask('GET', '/stickers')).toMatchObject({ owned_count: 1 })
  const { records } = await ask<{ records: { experience: number }[] }>('GET', '/user-level/experience-records')
  expect(records.map(({ experience }) => experience).toSorted((one, other) => one - other)).toEqual([5, 6, 20, 20])
  const seen = await call('艾米', 'GET', `/user/${user.id}/follow-stats`)
  expect([seen.data.user, await ask('GET', '/user/info')]).toEqual([
    expect.objectContaining({ level_info: expect.objectContaining({ current_experience: 51 }) }),
    expect.objectContaining({ level_info: expect.objectContaining({ current_experience: 51 }) }),
  ])
})

it('rewards every day anew, and a week in a row', () => {
  const user = addUser('13911110002')
  const start = Date.now()
  for (const day of [0, 1, 2, 3, 4, 5, 6, 8]) {
    vi.useFakeTimers({ now: start + day * DAY, toFake: ['Date'] })
    did(user, 'consecutive_check_in', day)
  }
  expect(gainsOf(user).map(({ experience }) => experience)).toEqual([5, 5, 15, 5, 5, 5, 5, 5, 5])
})

it('tells the growth records apart, also once others have come', async () => {
  const { ask } = await signUp('13911110004')
  const records = async () =>
    (await ask<{ records: { id: number; description: string }[] }>('GET', '/user-level/experience-records')).records
  await ask('GET', '/app/loading?include=checkin')
  const [first] = await records()
  await new Promise(resolve => setTimeout(resolve, 2))
  const { pet } = await ask<{ pet: { id: number } }>('POST', '/pets/add', { name: '芝麻', type: '猫猫', gender: '妹妹' })
  await ask('POST', `/pets/${pet.id}/weights`, { weight: 3.2, recorded_at: new Date().toISOString() })
  expect((await records()).filter(({ id }) => id === first!.id)).toEqual([first])
})

it('lets nobody be followed who has only just come', async () => {
  const { user, ask } = await signUp('13911110003')
  expect(await ask('GET', `/user/${user.id}/follows?type=followers`)).toMatchObject({ list: [] })
  await call('老陈', 'POST', `/user/follows/${user.id}`)
  expect(await ask('GET', `/user/${user.id}/follows?type=followers`)).toMatchObject({ list: [{ nickname: '老陈' }] })
  expect((await call('小满', 'GET', '/user/info')).data).toMatchObject({ followers_count: 0, following_count: 0, liked_count: 0 })
})
