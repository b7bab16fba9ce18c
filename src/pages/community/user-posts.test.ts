import { describe, expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const open = (signedIn = '艾米') => startApp({ signedIn, open: '/pages/community/user-posts' })
type App = Awaited<ReturnType<typeof open>>

it('shows one pet at a time, and none of the former when its posts do not come', async () => {
  const app = await open()
  expect([app.sees('奶茶和小灰今天第一次'), app.sees('共发布 0 条')]).toEqual([true, false])
  app.answer('GET /community/users/1/posts', () => refusal(500, 'NO', ''))
  await app.tap('豆包')
  await app.tap('知道了')
  await app.wait(400)
  expect(app.seen('奶茶和小灰今天第一次', '共发布 0 条分享', '加载失败')).toEqual({
    奶茶和小灰今天第一次: false,
    '共发布 0 条分享': true,
    加载失败: true,
  })
  expect(app.requests('GET', '/community/users/1/posts').map(({ query }) => query.pet_id)).toEqual(['1005', '1007'])
})

it('asks for the posts of all pets without naming one, also back from another page', async () => {
  const app = await open()
  await app.tap('全部宠物')
  await app.go('/pages/setting/index')
  await app.back()
  await app.swipe('全部宠物', 0, 300)
  const [, ...asked] = app.requests('GET', '/community/users/1/posts').map(({ query }) => query)
  expect(asked).toEqual(Array(2).fill({ page: '1', limit: '10' }))
})

it('shows nothing of who has signed out, and asks for nothing more', async () => {
  const app = await open()
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().logout()
  await app.settle()
  expect(app.seen('奶茶和小灰今天第一次', '加载失败')).toEqual({ 奶茶和小灰今天第一次: false, 加载失败: false })
  expect(app.requests('GET', '/community/users/*/posts')).toHaveLength(1)
})

it('asks for no posts once it was left while the pets were on their way', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().setPetList([])
  const { release } = app.hold('GET /pets')
  await app.go('/pages/community/user-posts')
  await app.back()
  release()
  await app.settle()
  expect(app.requests('GET', '/community/users/1/posts')).toEqual([])
})

it('counts without a deleted post, also while older posts are on their way', async () => {
  const app = await open()
  const count = () => Number(/共发布 (\d+) 条/.exec(app.text())?.[1])
  const before = count()
  const { arrived, release } = app.hold('GET /community/users/1/posts')
  app.modules.phone.bus.emit('diaryPublished')
  await arrived
  await app.tap('更多')
  await app.tap('删除分享')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  release()
  await app.settle()
  expect(count()).toBe(before - 1)
})

it('hides what was removed, but not what is under review', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const post = (id: number, fields: object) => ({ id, content: `第 ${id} 条`, ...fields })
  const posts = [
    post(1, { status: 0 }),
    post(2, { status: 0, audit_status: 'rejected' }),
    post(3, { deleted_at: '2026-01-01' }),
    post(4, {}),
  ]
  app.answer('GET /community/users/1/posts', () => ({ posts, pagination: { total: 4 } }))
  await app.wait(3000)
  await app.go('/pages/community/user-posts')
  expect(app.seen('第 1 条', '第 2 条', '第 3 条', '第 4 条', '共发布 4 条分享')).toEqual({
    '第 1 条': false,
    '第 2 条': true,
    '第 3 条': false,
    '第 4 条': true,
    '共发布 4 条分享': true,
  })
})

describe('the quick sheet', () => {
  const TEXT = '记录今天的状态、护理经验，或想提醒宠友的事'
  const typed = (app: App) => (app.find(TEXT, 'textarea') as HTMLTextAreaElement).value

  async function write(app: App, text: string) {
    await app.tap('写养宠分享')
    await app.wait(400)
    await app.type(TEXT, text)
  }
  async function keepPrivate(app: App) {
    await app.tap('谁可以看')
    await app.tap('仅自己可见')
    await app.wait(400)
  }

  it('saves a diary entry once, however often it is tapped, and keeps it after a failure', async () => {
    const app = await open()
    await write(app, '今天没拆家')
    await keepPrivate(app)
    app.answer('POST /diaries', () => new Error('lost'))
    await app.tap('发布分享')
    expect([typed(app), app.sees('发布失败，请稍后重试')]).toEqual(['今天没拆家', true])
    app.answer('POST /diaries', (_, own) => own())
    await app.tap('发布分享')
    await app.tap('发布分享')
    await app.wait(200)
    expect(app.requests('POST', '/diaries')).toHaveLength(2)
    expect(app.sees('日记已保存')).toBe(true)
    await app.wait(400)
    await app.tap('写养宠分享')
    await app.wait(400)
    expect(typed(app)).toBe('')
  })

  it('hands a public post to the publish page, with its poll', async () => {
    const app = await open()
    await write(app, '谁家的狗也这样 ')
    await app.tap('投票')
    await app.type('想问宠友什么？', '你家呢')
    await app.type('选项 1', '也是')
    await app.type('选项 2', '不是')
    await app.tap('发布分享')
    expect(app.sees('请选择社区后发布')).toBe(true)
    await app.wait(400)
    expect(app.route()).toBe('pages/community/publish')
    expect([...document.querySelectorAll<HTMLInputElement>('.page:not([inert]) .poll input')].map(({ value }) => value)).toEqual([
      '你家呢',
      '也是',
      '不是',
    ])
    expect(document.querySelector<HTMLTextAreaElement>('.page:not([inert]) textarea')!.value).toBe('谁家的狗也这样 ')
  })

  async function addPhoto(app: App, made: Promise<unknown> = Promise.resolve(), photo = 'https://photos.example/1.jpg') {
    app.phone.permissions!.check = names => ({ allGranted: true, grantedList: names }) as never
    app.phone.images.choose = async ({ onChosen }) => {
      onChosen?.()
      await made
      return { tempFilePaths: [photo] }
    }
    await app.tap('添加照片')
    await app.tap('从相册选择')
    await app.wait(400)
  }

  it('hands over a photo that is still being made smaller', async () => {
    const app = await open()
    await write(app, '看它')
    let make = () => {}
    await addPhoto(app, new Promise<void>(resolve => (make = resolve)))
    await app.tap('发布分享')
    await app.wait(400)
    expect(app.route()).toBe('pages/community/user-posts')
    make()
    await app.wait(400)
    expect([app.route(), app.sees('1/9')]).toEqual(['pages/community/publish', true])
  })

  it('saves an entry with its photo for the pet that was picked, and begins the next one empty', async () => {
    const app = await open()
    await write(app, '看它')
    await addPhoto(app, undefined, 'data:image/png;base64,AAAA')
    await app.tap('宠物')
    await app.wait(400)
    await app.tap('豆包柯基')
    await app.wait(400)
    await keepPrivate(app)
    await app.tap('发布分享')
    await app.wait(1000)
    await write(app, '没有照片')
    await keepPrivate(app)
    await app.tap('发布分享')
    expect(app.requests('POST', '/diaries').map(({ body }) => body)).toEqual([
      { title: '看它', content: '看它', images: [expect.stringContaining('/uploads/')], pet_id: 1007 },
      { title: '没有照片', content: '没有照片', images: [], pet_id: 1007 },
    ])
  })

  it('saves no entry without its poll, and takes that and the pet along to the publish page', async () => {
    const app = await open()
    await write(app, '谁家的狗也这样')
    await app.tap('投票')
    await app.type('想问宠友什么？', '你家呢')
    await app.type('选项 1', '也是')
    await app.type('选项 2', '不是')
    await keepPrivate(app)
    await app.tap('发布分享')
    expect([app.sees('日记不支持投票'), app.requests('POST', '/diaries').length]).toEqual([true, 0])
    await app.tap('谁可以看')
    await app.tap('公开')
    await app.wait(400)
    await app.tap('发布分享')
    await app.wait(400)
    expect([app.route(), app.sees('奶茶 · 橘猫')]).toEqual(['pages/community/publish', true])
  })

  it('keeps new photos out of the album when that was switched off', async () => {
    const app = await open()
    await write(app, '看它')
    await addPhoto(app)
    await app.tap('同步到相册', '[role="switch"]')
    await app.tap('发布分享')
    await app.wait(400)
    await app.tap('选择发布到的社区')
    await app.tap('柯基短腿俱乐部')
    await app.tap('发布到该社区')
    await app.wait(400)
    await app.tap('发布')
    expect(app.requests('POST', '/community/posts')[0]?.body).toMatchObject({ content: '看它', sync_to_album: false })
  })

  it('keeps the text of a writer whose session has ended until they are back', async () => {
    const app = await open()
    await write(app, '写到一半')
    const { useAuthStore } = await import('@/stores/auth')
    const user = useAuthStore().userInfo
    useAuthStore().logout()
    await app.tap('发布分享')
    await app.wait(400)
    expect(app.route()).toBe('pages/login/index')
    useAuthStore().setUserInfo(user)
    await app.back()
    expect([app.route(), typed(app)]).toEqual(['pages/community/user-posts', '写到一半'])
  })

  it('offers topics while one is typed, and refuses what is too long', async () => {
    const app = await open()
    await write(app, '看 #猫')
    expect(app.sees('相关话题')).toBe(true)
    await app.wait(200)
    expect(app.requests('GET', '/community/topics/suggest').map(({ query }) => query)).toEqual([{ keyword: '猫', limit: '12' }])
    document.querySelector<HTMLElement>('.panel__topic')!.click()
    await app.settle()
    expect([typed(app), app.sees('相关话题')]).toEqual(['看 #猫咪日常 ', false])
    await app.type(TEXT, '长'.repeat(601))
    expect([typed(app), app.sees('内容不能超过600个字符')]).toEqual(['看 #猫咪日常 ', true])
  })
})
