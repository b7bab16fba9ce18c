import { describe, expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

async function open(draft?: object, signedIn = '艾米') {
  const app = await startApp({ signedIn })
  await app.wait(3000)
  if (draft) {
    const { usePetAlbumStore } = await import('@/stores/pet-album')
    usePetAlbumStore().setPublishDraft(draft)
  }
  await app.go('/pages/community/publish')
  return app
}
type App = Awaited<ReturnType<typeof open>>

const TEXT = '分享你家宝贝的日常～今天它又做了什么有趣的事？'
const written = (app: App) => (app.find(TEXT, 'textarea') as HTMLTextAreaElement).value
const sent = (app: App, path = '/community/posts') => app.requests('POST', path).map(({ body }) => body as Record<string, unknown>)

async function choose(app: App, place: string, confirm: string, before = '选择发布到的社区') {
  await app.tap(before)
  await app.tap(place)
  await app.tap(confirm)
  await app.wait(400)
}

it('publishes to a community with topics and a poll, once, and opens the post', async () => {
  const app = await open()
  await choose(app, '柯基短腿俱乐部', '发布到该社区')
  await app.type(TEXT, ' 今天很乖 ')
  await app.tap('话题')
  await app.type('搜索或自定义话题（可选）', '#遛弯')
  await app.tap('添加')
  await app.tap('完成')
  await app.wait(400)
  await app.tap('添加投票', '[role="switch"]')
  await app.type('想问宠友什么？', '去哪儿')
  await app.type('选项 1', '公园')
  expect((app.find('发布', 'button') as HTMLButtonElement).disabled).toBe(true)
  await app.type('选项 2', '河边')
  await app.tap('发布')
  await app.tap('发布')
  expect(sent(app)).toEqual([
    {
      title: '今天很乖',
      content: '今天很乖',
      images: [],
      pet_id: 1005,
      visibility: 'public',
      topics: [{ name: '遛弯' }],
      album_photo_ids: [],
      community_id: 2,
      poll: { question: '去哪儿', options: ['公园', '河边'] },
    },
  ])
  await app.wait(500)
  expect([app.route(), app.seen('审核中', '去哪儿')]).toEqual(['pages/community/detail', { 审核中: true, 去哪儿: true }])
})

it('keeps everything when the network is cut, and saves a diary entry the next time', async () => {
  const app = await open({ visibility: 'private' })
  await app.type(TEXT, '偷偷记一下')
  app.answer('POST /diaries', () => new Error('lost'))
  await app.tap('发布')
  expect([written(app), app.sees('发布失败，请稍后重试')]).toEqual(['偷偷记一下', true])
  app.answer('POST /diaries', (_, own) => own())
  await app.tap('发布')
  await app.wait(500)
  expect(sent(app, '/diaries')[1]).toEqual({ title: '偷偷记一下', content: '偷偷记一下', images: [], pet_id: null })
  expect(app.route()).toBe('pages/index/index')
})

it('publishes once, also when the answer does not say as what', async () => {
  const app = await open({ community_id: 2, content: '一' })
  const save = app.hold('POST /community/posts')
  const field = app.find(TEXT, 'textarea')
  field.focus()
  await app.tap('发布')
  expect(document.activeElement).not.toBe(field)
  save.release()
  await app.wait(500)
  expect(app.route()).toBe('pages/community/detail')

  const other = await open({ community_id: 2, content: '一' })
  other.answer('POST /community/posts', () => ({ post: { id: null } }))
  await other.tap('发布')
  await other.wait(500)
  await other.tap('发布')
  expect([other.route(), sent(other).length]).toEqual(['pages/community/publish', 1])
  await other.type(TEXT, '二')
  await other.tap('发布')
  expect(sent(other).map(({ content }) => content)).toEqual(['一', '二'])
})

it('leaves when the new post can’t be opened', async () => {
  const app = await open({ community_id: 2, content: '一' })
  const { pageTable } = await import('@/config/pages')
  delete pageTable['pages/community/detail']
  await app.tap('发布')
  await app.wait(400)
  expect([sent(app).length, app.route()]).toEqual([1, 'pages/index/index'])
})

describe('photos', () => {
  const LOCAL = 'data:image/png;base64,AAAA'

  it('go out in part when some fail, and not at all when none is left', async () => {
    const app = await open({ community_id: 2, images: [LOCAL, 'https://a/1.jpg'] })
    app.answer('GET /upload/oss-credentials', () => refusal(500, 'NO', ''))
    await app.tap('发布')
    expect([sent(app)[0]?.images, app.sees('发布成功，审核通过后其他人可见，1张照片上传失败')]).toEqual([['https://a/1.jpg'], true])
    await app.wait(500)
    expect([app.route(), app.sees('1张照片上传失败')]).toEqual(['pages/community/detail', true])

    const other = await open({ community_id: 2, images: [LOCAL] })
    other.answer('GET /upload/oss-credentials', () => refusal(500, 'NO', ''))
    await other.tap('发布')
    expect([sent(other), other.sees('发布失败，请稍后重试'), other.sees('1/9')]).toEqual([[], true, true])
  })

  it('of a diary entry go along, the new ones by their new address', async () => {
    const app = await open({ visibility: 'private', images: [LOCAL, 'https://a/1.jpg'] })
    await app.tap('发布')
    expect(sent(app, '/diaries')[0]?.images).toEqual(['https://a/1.jpg', expect.stringMatching(/^http.*\/uploads\//)])
  })
})

it('asks before it lets go of what was written', async () => {
  const app = await open()
  await app.type(TEXT, '一')
  await app.tap('取消')
  await app.tap('继续编辑')
  await app.wait(400)
  expect(written(app)).toBe('一')
  app.modules.phone.closeUppermost()
  await app.settle()
  expect(app.sees('放弃这条动态？'), "the phone's back asks too").toBe(true)
  await app.tap('继续编辑')
  await app.wait(400)
  await app.type(TEXT, '')
  await app.tap('取消')
  expect(app.route()).toBe('pages/index/index')
})

it('tells of a changed post that it was updated, also of one that only its writer may read', async () => {
  const post = { id: 12, content: '一', visibility: 'private' }
  const app = await startApp({
    signedIn: '艾米',
    answers: { 'GET /community/posts/12': () => ({ post }), 'PUT /community/posts/12': () => ({ post }) },
  })
  await app.go('/pages/community/publish?mode=edit&id=12')
  await app.tap('保存')
  expect(app.sees('更新成功，审核通过后其他人可见')).toBe(true)
})

it('asks nothing while the post to change is still on its way', async () => {
  const app = await startApp({ signedIn: '艾米', answers: { 'GET /community/posts/12': () => new Promise(() => {}) } })
  await app.go('/pages/community/publish?mode=edit&id=12')
  await app.tap('取消')
  expect([app.route(), app.sees('放弃这条动态？')]).toEqual(['pages/index/index', false])
})

it('counts a draft of the quick sheet as not saved yet', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  usePetAlbumStore().setPublishDraft({ source: 'help', content: '写好了' })
  await app.go('/pages/community/publish?from=quickSheet')
  await app.tap('取消')
  expect(app.sees('放弃这条动态？')).toBe(true)
})

it('offers another try when the communities could not be loaded', async () => {
  const list = 'GET /community/communities'
  const app = await startApp({ signedIn: '艾米', answers: { [list]: () => new Error('lost') } })
  await app.wait(3000)
  await app.go('/pages/community/publish')
  await app.tap('选择发布到的社区')
  expect(app.seen('我的养宠日记', '我加入的社区')).toEqual({ 我的养宠日记: true, 我加入的社区: false })
  app.answer(list, (_, own) => own())
  await app.tap('加载失败，点击重试')
  expect(app.sees('我加入的社区')).toBe(true)
})

it('takes a topic only when there is a name in it', async () => {
  const app = await open()
  await app.tap('话题')
  for (const name of ['！！', '#遛弯']) {
    await app.type('搜索或自定义话题（可选）', name)
    await app.tap('添加')
  }
  expect(app.sees('已选 1 / 3 个话题')).toBe(true)
})

it('sends a late join nowhere once the diary was chosen', async () => {
  const app = await open()
  const join = app.hold('POST /community/communities/3/members')
  await app.tap('选择发布到的社区')
  await app.tap('橘猫联盟')
  await app.tap('加入并发布')
  await join.arrived
  await app.tap('返回')
  await app.tap('我的养宠日记')
  await app.tap('发布到这里')
  join.release()
  await app.wait(400)
  expect(app.seen('这条养宠日记仅你自己可见。', '将公开发布到')).toEqual({ '这条养宠日记仅你自己可见。': true, 将公开发布到: false })
})

it('goes on with the whole record of the pet that a draft names', async () => {
  const app = await open({ pet: { id: 1007, name: '豆包' } })
  const { useAuthStore } = await import('@/stores/auth')
  expect([useAuthStore().selectedPet?.birth_date, app.sees('豆包 · 柯基')]).toEqual([expect.stringMatching(/^\d{4}/), true])
})

it('leaves the pet of the app alone for a post about one that is gone', async () => {
  const app = await startApp({ signedIn: '艾米' })
  await app.wait(3000)
  const { useAuthStore } = await import('@/stores/auth')
  const post = { id: 12, content: '旧的', community: { id: 2, name: '柯基短腿俱乐部' }, pet: { id: 7, name: '阿福', type: '狗狗' } }
  app.answer('GET /community/posts/12', () => ({ post }))
  app.answer('PUT /community/posts/12', () => ({}))
  await app.go('/pages/community/publish?mode=edit&id=12')
  expect([useAuthStore().selectedPet?.name, app.sees('阿福 · 狗狗')]).toEqual(['奶茶', true])
  await app.type(TEXT, '新的')
  await app.tap('保存')
  expect(app.requests('PUT')[0]?.body).toMatchObject({ pet_id: 7 })
})

it('takes the pet that the app chooses after a sign-in, however late', async () => {
  const app = await startApp()
  await app.go('/pages/community/publish')
  const pets = app.hold('GET /pets')
  await app.go('/pages/login/account')
  await app.type('请输入账号ID或手机号', '13800000001')
  await app.type('请输入密码', 'pawlyra123')
  await app.tap('登录', 'button')
  await app.wait(1000)
  expect([app.route(), app.sees('选择一只')]).toEqual(['pages/community/publish', true])
  pets.release()
  await app.settle()
  expect(app.sees('奶茶 · 橘猫')).toBe(true)
  await app.tap('取消')
  expect(app.route(), 'nothing was written').toBe('pages/index/index')
})

it('changes a post, but not its poll', async () => {
  const app = await startApp({ signedIn: '艾米' })
  await app.wait(3000)
  const post = {
    id: 12,
    content: '旧的',
    community: { id: 2, name: '柯基短腿俱乐部' },
    poll: { question: '吃', options: [{ text: 'A' }, { text: 'B' }] },
  }
  app.answer('GET /community/posts/12', () => ({ post }))
  app.answer('PUT /community/posts/12', () => ({}))
  await app.go('/pages/community/publish?mode=edit&id=12&from=detail')
  expect((app.find('想问宠友什么？', 'input') as HTMLInputElement).disabled).toBe(true)
  await app.tap('添加投票', '[role="switch"]')
  expect(app.sees('投票发布后不可修改')).toBe(true)
  await app.type(TEXT, '新的')
  await app.tap('保存')
  const [body] = app.requests('PUT').map(request => request.body as Record<string, unknown>)
  expect([body?.content, body?.community_id, 'poll' in body!]).toEqual(['新的', 2, false])
  await app.wait(500)
  expect(app.route()).toBe('pages/index/index')
})

it('leaves the pet of the app alone when the post to change comes too late', async () => {
  const app = await startApp({ signedIn: '艾米' })
  await app.wait(3000)
  const { useAuthStore } = await import('@/stores/auth')
  const pet = useAuthStore().selectedPet
  let answer = () => {}
  const post = { id: 12, pet: { id: 1007 } }
  app.answer('GET /community/posts/12', () => new Promise(resolve => (answer = () => resolve({ post }))))
  await app.go('/pages/community/publish?mode=edit&id=12')
  await app.back()
  answer()
  await app.settle()
  expect(useAuthStore().selectedPet).toEqual(pet)
})

it('keeps text and destination for a writer whose session ends', async () => {
  const app = await open()
  await choose(app, '柯基短腿俱乐部', '发布到该社区')
  await app.type(TEXT, '写到一半')
  await app.signInAnew('13800000001')
  expect([written(app), app.sees('将公开发布到「柯基短腿俱乐部」')]).toEqual(['写到一半', true])
})

it('changes a post with everything that belongs to it, and comes back to its page', async () => {
  const post = {
    id: 12,
    content: '旧的',
    author: { id: 1, nickname: '艾米' },
    is_public: 0,
    images: ['https://a/1.jpg', 'https://a/2.jpg', 'https://a/3.jpg'],
    topics: [
      { id: 1, name: '猫咪日常' },
      { id: 2, name: '遛弯' },
    ],
    pet: { id: 1007, name: '豆包' },
  }
  const app = await startApp({
    signedIn: '艾米',
    answers: { 'GET /community/posts/12': () => ({ post }), 'PUT /community/posts/12': () => ({}) },
  })
  await app.wait(3000)
  await app.go('/pages/community/detail?id=12')
  await app.tap('更多')
  await app.tap('编辑分享')
  await app.wait(400)
  await app.type(TEXT, '新的')
  await app.tap('移除第 2 张')
  await app.tap('移除话题 遛弯')
  await app.tap('保存')
  expect(app.requests('PUT').map(({ body }) => body)).toEqual([
    {
      title: '新的',
      content: '新的',
      images: ['https://a/1.jpg', 'https://a/3.jpg'],
      pet_id: 1007,
      visibility: 'private',
      topics: [{ name: '猫咪日常' }],
      album_photo_ids: [],
    },
  ])
  await app.wait(500)
  app.answer('GET /community/posts/12', () => ({ post: { ...post, is_public: 1, community: { id: 2, name: '柯基短腿俱乐部' } } }))
  await app.tap('更多')
  await app.tap('编辑分享')
  await app.wait(400)
  await app.tap('保存')
  expect(app.requests('PUT')[1]?.body).toMatchObject({ visibility: 'public', community_id: 2 })
  await app.wait(500)
  expect(app.route()).toBe('pages/community/detail')
  await app.back()
  expect(app.route()).toBe('pages/index/index')
})

it('offers no empty form in place of a post that did not come', async () => {
  const app = await startApp({ signedIn: '艾米', answers: { 'GET /community/posts/12': () => new Error('cut') } })
  await app.wait(3000)
  await app.go('/pages/community/publish?mode=edit&id=12')
  await app.wait(1000)
  expect(app.route()).toBe('pages/index/index')
})

it('writes where the last one went, the diary or a community, about the pet that was picked', async () => {
  const app = await open()
  async function publish(text: string) {
    await app.type(TEXT, text)
    await app.tap('发布')
    await app.wait(500)
    if (app.route() !== 'pages/index/index') await app.back()
    await app.go('/pages/community/publish')
  }
  await choose(app, '我的养宠日记', '发布到这里')
  await app.tap('关联宠物')
  await app.tap('豆包')
  await app.wait(400)
  await publish('只给自己看')
  await publish('也只给自己看')
  await choose(app, '柯基短腿俱乐部', '发布到该社区', '我的养宠日记')
  await publish('给大家看')
  await publish('也给大家看')
  expect(sent(app, '/diaries').map(({ content, pet_id }) => [content, pet_id])).toEqual([
    ['只给自己看', 1007],
    ['也只给自己看', 1007],
  ])
  expect(sent(app).map(({ content, visibility, community_id }) => [content, visibility, community_id])).toEqual([
    ['给大家看', 'public', 2],
    ['也给大家看', 'public', 2],
  ])
})

it('sends the photos and options that are left, and tells the album of its own', async () => {
  const albumImages = [1, 2].map(id => ({ id, url: `https://a/${id}.jpg` }))
  const app = await open({
    community_id: 2,
    albumImages,
    poll: { question: '哪张好', options: ['一', '二', '三'].map(text => ({ text })) },
  })
  await app.tap('移除第 1 张')
  await app.tap('取消')
  await app.tap('继续编辑')
  await app.wait(400)
  await app.tap('删除选项 2')
  await app.tap('发布')
  expect(sent(app)).toMatchObject([
    { images: ['https://a/2.jpg'], album_photo_ids: [2], poll: { question: '哪张好', options: ['一', '三'] } },
  ])
  const { usePetAlbumStore } = await import('@/stores/pet-album')
  expect(usePetAlbumStore().pendingPhotoRefreshIds).toEqual([2])
})

it('stays when a photo turns out to be unreadable while it is published', async () => {
  const app = await open({ community_id: 2, content: '三张照片' })
  let arrive = () => {}
  app.phone.images.choose = ({ onChosen }) => {
    onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: [], unreadable: 1 })))
  }
  for (const text of ['添加照片', '从相册选择', '继续', '允许']) {
    await app.tap(text)
    await app.wait(400)
  }
  await app.tap('发布')
  arrive()
  await app.wait(2000)
  expect([sent(app), app.route(), app.sees('1 张照片无法读取')]).toEqual([[], 'pages/community/publish', true])
  await app.tap('发布')
  expect(sent(app)).toMatchObject([{ content: '三张照片', images: [] }])
})

it('goes on without its poll to a community that takes none', async () => {
  const app = await open({
    content: '谁来接它',
    poll: { question: '哪天', options: [{ text: '周六' }, { text: '周日' }] },
  })
  await choose(app, '领养互助', '加入并发布')
  expect(app.sees('该社区暂不支持投票帖')).toBe(true)
  await app.tap('发布')
  expect(sent(app).map(body => [body.community_id, 'poll' in body])).toEqual([[7, false]])
})

it('keeps the topics that were added to a text full of its own', async () => {
  const topics = ['甲', '乙', '丙', '丁'].map((name, index) => ({ id: index + 1, name }))
  const post = { id: 12, content: '#甲 #乙 #丙 出门', topics, community: { id: 2, name: '柯基短腿俱乐部' } }
  const app = await startApp({
    signedIn: '艾米',
    answers: { 'GET /community/posts/12': () => ({ post }), 'PUT /community/posts/12': () => ({ post }) },
  })
  await app.go('/pages/community/publish?mode=edit&id=12')
  await app.tap('保存')
  expect(app.requests('PUT')[0]?.body).toMatchObject({ topics: expect.arrayContaining([{ name: '丁' }]) })
})
