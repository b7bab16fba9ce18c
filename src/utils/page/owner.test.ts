import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

type App = Awaited<ReturnType<typeof startApp>>

const [AMY, CHEN] = ['13800000001', '13800000002']

const field = () => document.querySelector<HTMLInputElement>('.page:not([inert]) :is(textarea, input:not([type="file"]))')!

async function write(app: App, words: string) {
  field().value = words
  field().dispatchEvent(new Event('input', { bubbles: true }))
  await app.settle()
}

it.each([
  ['a form', '/pages/pet/add'],
  ['a chat', '/pages/im/chat?user_id=3'],
  ['a post', '/pages/community/publish'],
  ['the address book', '/pages/address/edit'],
])('keeps what was written on %s for its user, and from the next one', async (_, address) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  await app.go(address)
  await write(app, '只有我知道')
  await app.signInAnew(AMY)
  expect(field().value).toBe('只有我知道')
  await app.signInAnew(CHEN)
  expect([app.route(), field().value]).toEqual([address.slice(1).split('?')[0], ''])
  await app.back()
  expect(app.route()).toBe('pages/about/index')
})

it('leaves a page that nobody owned to the first who signs in over it', async () => {
  const app = await startApp({ open: '/pages/mall/search' })
  await write(app, '猫粮')
  await app.signInAnew(AMY)
  expect(field().value).toBe('猫粮')
})

it('closes what was to hand something back, and what has a personal address', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  await app.modules.phone.navigateTo('/pages/address/index?mode=select', { selectAddress: () => {} })
  await app.go('/pages/verification/webview?url=secret')
  await app.go('/pages/mall/order-detail?id=5001')
  await app.signInAnew(CHEN)
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/about/index'])
})

it('keeps the photos that were picked for their user, and from the next one', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  const { keepPhotos } = await import('@/phone/browser/images')
  const { tempFilePaths } = await keepPhotos([new Blob(['picture'])])
  const read = () => app.phone.readFile(tempFilePaths[0]!).then(({ byteLength }) => byteLength, () => 'gone') // prettier-ignore
  await app.signInAnew(AMY)
  expect(await read()).toBe(7)
  await app.signInAnew(CHEN)
  expect(await read()).toBe('gone')
})

it('goes on with the pet that a form was filled in for', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  const { useAuthStore } = await import('@/stores/auth')
  const [first, second] = useAuthStore().petList
  await app.go(`/pages/weight/record?petId=${second!.id}`)
  useAuthStore().setSelectedPet(second!)
  await app.settle()
  await write(app, '5.2')
  await app.signInAnew(AMY)
  expect([useAuthStore().selectedPet?.name, field().value]).toEqual([second!.name, '5.2'])
  expect(first!.name).not.toBe(second!.name)
})

it.each([
  ['/pages/weight/reminder-list', '获取日程失败'],
  ['/pages/weight/bill-record', '请先添加宠物'],
  ['/pages/verification/index', '获取认证信息失败'],
  ['/pages/adoption/followup-create?intentionId=9006', '登录状态已变化'],
])('tells the next user nothing of what %s still waited for', async (address, words) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  const releases: (() => void)[] = []
  app.answer('GET *', (_, own) => own().then(answer => new Promise(resolve => releases.push(() => resolve(answer)))))
  await app.go(address)
  app.answer('GET *', (_, own) => own())
  await app.signInAnew(CHEN)
  for (const release of releases) release()
  await app.settle()
  expect(app.sees(words)).toBe(false)
})

it.each([
  ['an application', '/pages/adoption/apply?id=9045', 'GET /adoption/posts/*', '确认，继续申请'],
  ['a post to edit', '/pages/adoption/publish?id=9001', 'GET /adoption/posts/*', '保存修改'],
  ['a pet', '/pages/pet/edit?petId=1006&id=1006', 'GET /pets/*', '保存资料'],
  ['a visit', '/pages/adoption/followup-submit?id=9041', 'GET /adoption/followups/*', '提交回访'],
])('keeps the form of %s when a load of its user’s last session fails late', async (_, open, call, button) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  const { arrived, release } = app.hold(call)
  void app.go(open)
  await arrived
  app.answer(call, (_request, own) => own())
  await app.signInAnew(AMY)
  release()
  await app.settle()
  expect(app.seen(button, '加载失败')).toEqual({ [button]: true, 加载失败: false })
})
