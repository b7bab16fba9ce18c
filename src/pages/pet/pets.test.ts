import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const MILK_TEA = 1005

it('lists own and shared pets, each with what may be done with it', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index' })
  await app.tap('面包的更多操作')
  expect(app.seen('协作管理', '删除宠物')).toEqual({ 协作管理: true, 删除宠物: false })
  await app.tap('取消')
  await app.wait(400)

  await app.tap('奶茶的更多操作')
  await app.tap('删除宠物')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  expect(app.requests('DELETE').map(({ path }) => path)).toEqual([`/pets/${MILK_TEA}`])
  expect(app.sees('奶茶')).toBe(false)
  // The selected pet was the deleted one: the next takes its place everywhere.
  expect(app.phone.storage.get('auth')).toMatchObject({ selectedPet: { name: '小灰' } })
})

it('offers to try again when the pets could not be loaded', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index', answers: { 'GET /pets': () => new Error('offline') } })
  expect(app.sees('还没有宠物档案')).toBe(false)
  app.answer('GET /pets', () => ({ pets: [{ id: 1, name: '小白' }] }))
  await app.tap('重新加载')
  expect(app.sees('小白')).toBe(true)
})

it('never saves a pet that it could not read, and keeps what was typed when saving fails', async () => {
  const broken = await startApp({
    signedIn: '艾米',
    open: `/pages/pet/edit?id=${MILK_TEA}`,
    answers: { [`GET /pets/${MILK_TEA}`]: () => refusal(500, 'DOWN', '服务繁忙') },
  })
  expect(broken.sees('保存资料')).toBe(false)

  const app = await startApp({ signedIn: '艾米', open: `/pages/pet/edit?id=${MILK_TEA}` })
  await app.type('给它起个名字', ' 奶盖 ')
  app.answer(`PUT /pets/${MILK_TEA}`, () => refusal(500, 'DOWN', '服务繁忙'))
  await app.tap('保存资料')
  await app.wait(400)
  await app.tap('知道了')
  await app.wait(400)
  expect((app.find('给它起个名字', 'input') as HTMLInputElement).value).toBe(' 奶盖 ')
  app.answer(`PUT /pets/${MILK_TEA}`, () => ({}))
  await app.tap('保存资料')
  expect(app.requests('PUT').at(-1)?.body).toMatchObject({ name: '奶盖', type: '猫猫', breed: '橘猫', birth_date_precision: 'day' })
})

it('begins a new pet with what is known of it, and needs no catalogue to be typed in', async () => {
  let answerOptions: (options: object) => void = () => {}
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/pet/add?name=%E5%B0%8F%E7%99%BD&gender=%E5%A6%B9%E5%A6%B9&type_id=70&birth_date=2021-01-01T00:00',
    answers: { 'GET /pets/options': () => new Promise(resolve => (answerOptions = resolve)) },
  })
  await app.type('给它起个名字', '小白白')
  answerOptions({ types: [{ id: 70, name: '猫' }] })
  await app.settle()
  await app.tap('保存档案')
  expect(app.requests('POST', '/pets/add')[0]?.body).toEqual({
    name: '小白白',
    type: '猫',
    breed: '',
    gender: '妹妹',
    birth_date: '2021-01-01',
    birth_date_precision: 'year',
    avatar: '',
  })
})

it('saves the breed, birthday and gender that were chosen last', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/add' })
  const choose = async (...rows: string[]) => {
    for (const row of rows) await app.tap(row)
    await app.wait(400)
  }
  await app.type('给它起个名字', '布丁')
  await choose('品种请选择', '柯基')
  await app.tap('猫猫')
  expect(app.sees('柯基')).toBe(false)
  await app.tap('品种请选择')
  await app.type('搜索或添加品种', '英国短毛猫')
  await choose('添加/匹配“英国短毛猫”')
  await choose('生日请选择', '2021 年', '3 月', '只记得年月')
  await app.tap('妹妹')
  await app.tap('保存档案')
  expect(app.requests('POST', '/pets/add').map(({ body }) => body)).toEqual([
    { name: '布丁', type: '猫猫', breed: '英短', gender: '妹妹', birth_date: '2021-03-01', birth_date_precision: 'month', avatar: '' },
  ])
})

it('saves neither a name that is too long nor a birthday that nobody remembers', async () => {
  const app = await startApp({ signedIn: '艾米', open: `/pages/pet/add?name=${'a'.repeat(21)}&birth_date=2021-03-04` })
  await app.tap('保存档案')
  expect(app.sees('宠物名称需为1-20个字符')).toBe(true)
  await app.type('给它起个名字', 'a'.repeat(20))
  await app.tap('生日2021 年 3 月 4 日')
  await app.tap('不记得啦')
  await app.wait(400)
  await app.tap('保存档案')
  const [body] = app.requests('POST', '/pets/add').map(sent => sent.body)
  expect(body).toMatchObject({ name: 'a'.repeat(20), birth_date: '' })
  expect(body).not.toHaveProperty('birth_date_precision')
})

it('leaves everything of a pet as it was but what its owner changes, also when they sign in anew meanwhile', async () => {
  const pet = { name: '奶茶', type: '兔兔', breed: '安哥拉兔', gender: '妹妹', birth_date: '2021-01-01', birth_date_precision: 'day' }
  const stored = { id: MILK_TEA, ...pet, avatar: 'https://img.example/1.png' }
  const answers = { [`GET /pets/${MILK_TEA}`]: () => ({ pet: stored }) }
  // A link to the form of new pets that names one leads to it.
  const app = await startApp({ signedIn: '艾米', open: `/pages/pet/add?id=${MILK_TEA}`, answers })
  await app.type('给它起个名字', '奶盖')
  await app.signInAnew('13800000001')
  await app.tap('保存资料')
  expect(app.requests('PUT').map(({ body }) => body)).toEqual([{ ...pet, name: '奶盖', avatar: stored.avatar }])
})

it('shows a pet whose saving nobody waited for', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index' })
  await app.tap('添加宠物')
  await app.type('给它起个名字', '布丁')
  let save = () => {}
  app.answer('POST /pets/add', () => new Promise(resolve => (save = () => resolve(undefined))))
  await app.tap('保存档案')
  await app.back()
  expect({ route: app.route(), 布丁: app.sees('布丁') }).toEqual({ route: 'pages/pet/index', 布丁: false })
  app.answer('GET /pets', () => ({ pets: [{ id: 1, name: '布丁' }] }))
  save()
  await app.settle()
  expect(app.sees('布丁')).toBe(true)
})

it('saves a pet with the photo that the phone still makes smaller', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/add' })
  const { keepFile } = await import('@/phone/browser/files')
  app.phone.permissions!.check = names => ({ allGranted: true, grantedList: names }) as never
  let arrive = () => {}
  app.phone.images.choose = options => {
    options.onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: [keepFile(new File(['photo'], 'a.png'))] })))
  }
  await app.type('给它起个名字', '布丁')
  await app.tap('添加照片')
  await app.tap('从相册选择')
  await app.wait(400)
  await app.tap('保存档案')
  expect(app.requests('POST', '/pets/add')).toHaveLength(0)
  arrive()
  await app.settle()
  expect(app.requests('POST', '/pets/add')[0]?.body).toMatchObject({ avatar: expect.stringContaining('/uploads/') })
})

it('keeps the breed sheet open when the service knows no such breed', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/add' })
  await app.tap('品种请选择')
  await app.type('搜索或添加品种', '奥特曼')
  await app.tap('添加/匹配“奥特曼”')
  expect(app.seen('不像狗狗的品种', '添加/匹配“奥特曼”')).toEqual({
    不像狗狗的品种: true,
    '添加/匹配“奥特曼”': true,
  })
  await app.type('搜索或添加品种', '马尔济斯')
  await app.tap('添加/匹配“马尔济斯”')
  await app.wait(400)
  expect(app.seen('选择品种', '品种马尔济斯')).toEqual({ 选择品种: false, 品种马尔济斯: true })
})

it.each<[string, string, object, (app: Awaited<ReturnType<typeof startApp>>) => unknown]>([
  [
    '/pages/pet/add',
    'POST /pets/types/*/breeds/ai-check',
    { decision: 'created', breed: { id: 900, name: '马尔济斯' } },
    async app => {
      await app.tap('品种请选择')
      await app.type('搜索或添加品种', '马尔济斯')
      await app.tap('添加/匹配“马尔济斯”')
    },
  ],
  [
    `/pages/pet/collaborators?petId=${MILK_TEA}`,
    'GET /pets/*/collaborators/lookup',
    { lookupStatus: 'user_not_found' },
    async app => {
      await app.type('输入手机号或用户ID', '13999999999')
      await app.tap('匹配好友')
    },
  ],
  ['/pages/pet/album-preview?id=9', 'GET /pet-album/photos/*', {}, () => {}],
])('tells nothing more of %s once it is left', async (page, call, answer, ask) => {
  let release!: (answer: object) => void
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  app.answer(call, () => new Promise(resolve => (release = resolve)))
  await app.go(page)
  await ask(app)
  await app.back()
  await app.wait(400)
  release(answer)
  await app.settle()
  expect(document.querySelector('.toast')?.textContent).toBeUndefined()
})

it.each([
  ['/pages/pet/edit?id=', 'GET /pets/*', '资料更新'],
  ['/pages/pet/detail?id=', 'GET /pets/*', '奶茶'],
  ['/pages/pet/collaborators?petId=', 'GET /pets/*/collaborators', '奶茶'],
])('loads %s again after a failure, and leaves it when there is no pet', async (page, call, shown) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  app.answer(call, () => new Error('offline'))
  await app.go(`${page}${MILK_TEA}`)
  app.answer(call, () => undefined)
  await app.tap('重新加载')
  expect(app.sees(shown)).toBe(true)
  await app.back()
  await app.go(page)
  await app.wait(1500)
  expect(app.route()).toBe('pages/setting/block-list')
})

it('lets only the owner delete a pet on its page, then leaves it', async () => {
  const shared = await startApp({ signedIn: '老陈', open: `/pages/pet/detail?id=${MILK_TEA}` })
  expect(shared.seen('宠物相册', '删除宠物')).toEqual({ 宠物相册: true, 删除宠物: false })

  const app = await startApp({ signedIn: '艾米', open: `/pages/pet/detail?id=${MILK_TEA}` })
  await app.tap('删除宠物从列表中移除该宠物')
  await app.wait(400)
  expect(app.sees('确定要删除宠物"奶茶"吗？')).toBe(true)
  await app.tap('删除')
  await app.wait(900)
  expect([app.requests('DELETE').length, app.route()]).toEqual([1, 'pages/index/index'])
})

it('leads from a pet to its own album and profile, and nowhere to one that was deleted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index' })
  await app.tap('小灰的更多操作')
  await app.tap('宠物相册')
  await app.wait(400)
  expect(app.find('', '.tabs [aria-pressed="true"]').textContent).toContain('小灰')
  await app.go(`/pages/pet/detail?id=${MILK_TEA}`)
  await app.tap('宠物详情查看并编辑宠物信息')
  expect((app.find('给它起个名字', 'input') as HTMLInputElement).value).toBe('奶茶')
  await app.back()
  await app.tap('删除宠物从列表中移除该宠物')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(900)
  expect(JSON.stringify(app.phone.storage.get('auth'))).not.toContain('奶茶')
})

it('takes no other endpoint from the address', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/detail?id=..%2Fadoption%2Fposts%2F9' })
  expect(app.sees('未找到宠物信息')).toBe(true)
  expect(app.requests('GET').filter(({ path }) => path.includes('adoption'))).toEqual([])
})
