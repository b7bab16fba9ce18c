import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'
import { foodRules, levelOf, sanitizeThoughtText, type VirtualPet, type VirtualPetFood } from './virtual'

it('counts levels in steps of a hundred', () => {
  const cases = [undefined, 250, 300].map(exp => Object.values(levelOf(exp)))
  expect(cases).toEqual([
    [1, 0, 100],
    [3, 50, 50],
    [4, 0, 100],
  ])
})

it('offers what a food allows, and says why not', () => {
  const alive = { isDead: false } as VirtualPet
  const dead = { isDead: true } as VirtualPet
  const full = { remainingClaims: 1, quantity: 1 }
  const cases: [Partial<VirtualPetFood>, VirtualPet, boolean, string][] = [
    [full, alive, false, '可领取 可喂养 | 领取 喂食'],
    [{}, alive, false, '今日已领完 库存不足 | -不可领取 -不可喂食'],
    [full, dead, false, '可领取 宠物已饿死 | 领取 -无法喂食'],
    [{ ...full, vipOnly: true }, alive, false, 'VIP专属 仅VIP可领 | 领取 -VIP专属'],
    [{ ...full, vipOnly: true }, dead, false, 'VIP专属 仅VIP可领 | 领取 -VIP专属'],
    [{ ...full, vipOnly: true }, alive, true, 'VIP专属 可领取 | 领取 喂食'],
  ]
  for (const [food, pet, isVip, expected] of cases) {
    const rules = foodRules({ id: 1, name: '小鱼干', ...food }, pet, isVip)
    const button = (enabled: boolean, text: string) => (enabled ? text : `-${text}`)
    const buttons = [button(rules.claimEnabled, rules.claimText), button(rules.feedable, rules.feedText)]
    expect(`${rules.flags.map(({ text }) => text).join(' ')} | ${buttons.join(' ')}`).toBe(expected)
  }
})

it('says a line without the quotes and the sigh around it', () => {
  const cases = { ' 嗯嗯 ， 你好 ': '你好', '“哈哈！真好”': '真好', '嗯啊，好': '啊，好', "''": '' }
  for (const [line, said] of Object.entries(cases)) expect(sanitizeThoughtText(line), line).toBe(said)
  expect(sanitizeThoughtText('好'.repeat(121))).toHaveLength(120)
})

it('thanks for a feeding for three seconds, and shows what it did', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/virtual' })
  await app.tap('喂食')
  expect(app.seen('饱腹值 +10，成长值 +8。', '72/100', '库存 1')).toEqual({
    '饱腹值 +10，成长值 +8。': true,
    '72/100': true,
    '库存 1': true,
  })
  await app.wait(3300)
  expect(app.sees('谢谢你喂我')).toBe(false)
})

it('claims and feeds the food that was tapped, and leads to the membership for what only members get', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/pet/virtual' })
  const pet = { id: 7, name: '可乐', isDead: false }
  const foods = [
    { id: 1, name: '鸡肉粒', quantity: 1, remainingClaims: 1 },
    { id: 2, name: '小鱼干', quantity: 1, remainingClaims: 1 },
  ]
  const salmon = { id: 3, name: '三文鱼', vipOnly: true, quantity: 1, remainingClaims: 1 }
  app.answer('GET /virtual-pets/current', () => ({ pet, foods }))
  app.answer('POST *', () => ({}))
  await app.go('/pages/pet/virtual')
  await app.tap('领取')
  await app.tap('喂食')
  expect(
    app
      .requests('POST')
      .filter(({ path }) => path.startsWith('/virtual-pets'))
      .map(({ path, body }) => [path, body]),
  ).toEqual([
    ['/virtual-pets/foods/2/claim', {}],
    ['/virtual-pets/7/feed', { foodId: 2, quantity: 1 }],
  ])
  app.answer('GET /virtual-pets/current', () => ({ pet, foods: [salmon] }))
  await app.go('/pages/pet/virtual')
  await app.tap('领取')
  expect(app.route()).toBe('pages/vip/index')
})

it('brings a starved pet back for a member, who may also adopt another', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/virtual' })
  app.answer('GET /virtual-pets/current', () => ({ pet: { id: 7, name: '可乐', isDead: true }, permissions: { isVip: true } }))
  app.answer('POST *', () => ({}))
  await app.go('/pages/pet/virtual')
  await app.tap('VIP复活')
  expect(app.requests('POST', '/virtual-pets/7/revive').length).toBe(1)
  await app.tap('重新领养')
  await app.tap('下一步')
  await app.type('请输入宠物名字', '布丁')
  await app.tap('下一步')
  await app.tap('妹妹')
  await app.tap('确认领养')
  expect(app.requests('POST', '/virtual-pets/adopt')[0]?.body).toMatchObject({ petType: 'cat', name: '布丁', gender: '妹妹' })
})

it('offers no adoption to whom it could not show their pet', async () => {
  const call = 'GET /virtual-pets/current'
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/virtual', answers: { [call]: () => new Error('offline') } })
  expect(app.sees('还没有虚拟宠物')).toBe(false)
  app.answer(call, () => undefined)
  await app.tap('重新加载')
  expect(app.sees('布丁')).toBe(true)
})

it('adopts once, and shows the new pet', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/pet/virtual' })
  await app.tap('立即领养')
  await app.tap('狗狗')
  await app.tap('下一步')
  await app.type('请输入宠物名字', '  ')
  await app.tap('下一步')
  expect(app.sees('给 TA 起个名字')).toBe(true)
  await app.type('请输入宠物名字', ' 可乐 ')
  await app.tap('下一步')
  await app.tap('妹妹')
  await app.tap('上一步')
  await app.tap('下一步')
  const skip = app.find('跳过', 'button')
  skip.click()
  skip.click()
  await app.settle()
  expect(app.requests('POST', '/virtual-pets/adopt').map(({ body }) => body)).toEqual([
    { petType: 'dog', name: '可乐', gender: '', avatar: expect.stringContaining('/uploads/app/xn_dog.png') },
  ])
  await app.wait(800)
  expect({ route: app.route(), 可乐: app.sees('可乐') }).toEqual({ route: 'pages/pet/virtual', 可乐: true })
})
