import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const post = { id: 7, pet_name: '团子', photos: ['/a.jpg'], remark: '乖', pet_type_id: 2, pet_breed_id: 204 }

it('keeps the breed of an edited post when the pet types are missing', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/adoption/publish?id=7',
    answers: {
      'GET /adoption/posts/*': () => ({ post }),
      'GET /pets/options': () => new Error('offline'),
      'PUT /adoption/posts/*': () => null,
    },
  })
  await app.type('输入宠物的名字', '汤圆')
  await app.tap('保存修改')
  expect(app.requests('PUT')[0]?.body).toMatchObject({ pet_name: '汤圆', pet_breed_id: 204, require_verified_applicants: false })
  expect(app.sees('领养信息已更新！')).toBe(true)
})

it('shows an edited post anew on the page that it was edited from', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/detail?id=9001' })
  await app.go('/pages/adoption/publish?id=9001')
  await app.type('输入宠物的名字', '汤圆')
  await app.tap('保存修改')
  await app.tap('返回上一页')
  await app.wait(400)
  expect([app.route(), app.sees('汤圆')]).toEqual(['pages/adoption/detail', true])
})

it('can be shared before anything was published, and words a badly stored option by itself', async () => {
  const app = await startApp({
    phone: 'miniprogram',
    open: '/pages/adoption/square',
    answers: {
      'GET /adoption/posts/*': () => ({ post: { ...post, require_verified_applicants: true, assurance_snapshot: { benefits: '实名' } } }),
    },
  })
  await app.signInAnew('13800000001')
  await app.go('/pages/adoption/publish?id=7')
  expect(app.sees('申请人需先完成平台实名档案核验')).toBe(true)
  await app.tap('转发此页')
  await app.tap('发送给朋友')
  expect(app.sees('已分享：宠物领养信息（/pages/adoption/square）')).toBe(true)
})

it('counts in numbers, whatever the backend sends', async () => {
  const counted = { ...post, is_owner: true, intention_count: '0', favorite_count: '3' }
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/adoption/detail?id=7',
    answers: { 'GET /adoption/posts/*': () => ({ post: counted }) },
  })
  expect(app.sees('编辑领养信息')).toBe(true)
  app.answer('GET /adoption/posts/*', () => ({ post: { ...counted, is_owner: false } }))
  app.answer('POST /adoption/posts/*/favorite', () => ({ favorited: true }))
  await app.go('/pages/adoption/detail?id=7')
  await app.tap('收藏')
  expect(app.sees('4收藏')).toBe(true)
})

it('saves an animal that another phone has saved already', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/adoption/detail?id=9001' })
  const { apiClient } = await import('@/utils/api/client')
  await apiClient.post('/adoption/posts/9001/favorite')
  await app.tap('收藏')
  const { post: saved } = await apiClient.get<{ post: { is_favorited: boolean } }>('/adoption/posts/9001')
  expect([app.sees('已收藏'), saved.is_favorited]).toEqual([true, true])
})

it('takes a saved animal out of the list also when saving it got no answer', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/adoption/detail?id=9001' })
  app.answer('POST /adoption/posts/*/favorite', (_, own) => own().then(() => new Error('the line breaks')))
  await app.tap('收藏')
  app.answer('POST /adoption/posts/*/favorite', (_, own) => own())
  await app.go('/pages/adoption/records?section=favorites')
  await app.tap('取消收藏')
  const { apiClient } = await import('@/utils/api/client')
  expect(await apiClient.get('/adoption/my/favorites')).toMatchObject({ posts: [] })
})

it('shows no form for a post that could not be loaded', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/adoption/publish?id=7',
    answers: { 'GET /adoption/posts/*': () => refusal(500, 'INTERNAL_ERROR', '稍后再来') },
  })
  expect(app.seen('重新加载', '保存修改')).toEqual({ 重新加载: true, 保存修改: false })
  app.answer('GET /adoption/posts/*', () => ({ post }))
  await app.tap('知道了')
  await app.wait(300)
  await app.tap('重新加载')
  expect(app.sees('保存修改')).toBe(true)
})

it('keeps an application that fails, and offers its answers with the next one', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/adoption/square' })
  app.answer('GET /user/info', async (_, own) => {
    const answer = (await (await own()).json()) as { data: { ip_location: object } }
    return { ...answer.data, ip_location: { ...answer.data.ip_location, latitude: 30, longitude: 104 } }
  })
  const applyFor = async (name: string) => {
    await app.tap(name)
    await app.tap('立即领养')
    await app.tap('确认，继续申请')
  }
  await applyFor('桂花')
  for (const answer of ['自己的房子', '第一次养', '家人']) await app.tap(answer)
  await app.type('为什么想领养TA？', '团团缺个伴')
  // The second of two quick taps isn't meant for the button of the next step.
  await app.tapTwice('下一步', '提交领养申请')
  expect(app.requests('POST', '/adoption/posts/*/intentions')).toEqual([])

  app.answer('POST /adoption/posts/*/intentions', () => refusal(500, 'INTERNAL_ERROR', '稍后再来'))
  await app.tap('提交领养申请')
  await app.tap('知道了')
  await app.wait(300)
  app.answer('POST /adoption/posts/*/intentions', (_, own) => own().then(() => new Error('the line breaks')))
  await app.tap('提交领养申请')
  app.answer('POST /adoption/posts/*/intentions', (_, own) => own())
  await app.tap('提交领养申请')
  expect(app.sees('领养意向已提交！')).toBe(true)
  await app.tap('返回详情页')
  expect(app.find('已提交意向').closest('button')?.disabled).toBe(true)

  await app.back()
  await applyFor('年年')
  await app.tap('直接一键提交')
  expect(app.requests('POST', '/adoption/posts/*/intentions').at(-1)?.body).toMatchObject({
    answers: [{ value: '自己的房子' }, { value: '第一次养' }, { value: ['家人'] }, { value: '团团缺个伴' }, {}],
  })
})

it('takes a saved animal out once, however often it is tapped', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/records?section=favorites' })
  const { arrived, release } = app.hold('POST /adoption/posts/*/favorite')
  app.find('取消收藏', 'button').click()
  app.find('取消收藏', 'button').click()
  await arrived
  release()
  await app.settle()
  expect(app.requests('POST', '/adoption/posts/*/favorite')).toHaveLength(1)
  expect(app.seen('灰灰', '黑豆', '老白')).toEqual({ 灰灰: true, 黑豆: true, 老白: false })
})

it('does one thing at a time to an application', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/inbox' })
  const { arrived, release } = app.hold('PUT /adoption/intentions/*/status')
  const card = app.find('豆豆妈').closest('section')!
  const button = (text: string) => [...card.querySelectorAll('button')].find(one => one.textContent?.trim() === text)!
  button('接受').click()
  await arrived
  button('签署承诺书').click()
  button('拒绝').click()
  release()
  await app.settle()
  expect(app.requests('POST', '/adoption/intentions/*/agreement/start')).toEqual([])
  button('签署承诺书').click()
  await app.settle()
  expect(app.requests('POST', '/adoption/intentions/*/agreement/start')).toHaveLength(1)
})

it('leaves an application that was just decided in its place until the list is asked for anew', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/inbox' })
  await app.tap('待处理')
  const cards = () => [...document.querySelectorAll('.page:not([inert]) .card-list section')].map(card => card.textContent ?? '')
  const before = cards().length
  await app.tap('拒绝')
  await app.wait(400)
  expect(cards()).toHaveLength(before)
  expect(cards().at(-1)).toContain('已拒绝')
  await app.tap('待处理')
  expect(cards()).toHaveLength(before - 1)
})

it('shows a hand-over at once, also when the applications can’t be read again', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/inbox' })
  app.answer('GET /adoption/intentions/inbox', () => new Error('the line is cut'))
  await app.tap('确认TA领养了')
  await app.tap('确认')
  await app.wait(400)
  expect(app.sees('确认TA领养了')).toBe(false)
})

it('leads an adopter without an agreement to the follow-ups', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/records?section=intentions' })
  await app.tap('我已接回家')
  await app.tap('确认')
  await app.wait(400)
  const card = app.find('瓜瓜').closest('section')!
  expect(card.textContent).toContain('已领养')
  expect(card.textContent).toContain('回访记录')
  expect(card.textContent).not.toContain('删除')
})

it('keeps what was written of a visit through a failure and a new sign-in, and tells the giver', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/records?section=intentions' })
  app.find('小灰').closest('section')!.querySelectorAll('button')[3]!.click()
  await app.settle()
  await app.tap('填写回访')
  await app.tap('提交回访')
  expect(app.sees('请填写回访内容')).toBe(true)
  await app.type('说说它最近的状态、饮食、作息，或者你想告诉送养方的话。', '会自己开门了')

  app.answer('PUT /adoption/followups/*/submit', () => new Error('offline'))
  await app.tap('提交回访')
  await app.signInAnew('13800000001')
  app.answer('PUT /adoption/followups/*/submit', (_, own) => own())
  await app.tap('提交回访')
  await app.wait(1000)
  expect(app.route()).toBe('pages/adoption/followups')
  expect(app.seen('会自己开门了', '请尽快填写宠物近况并上传照片。')).toEqual({
    会自己开门了: true,
    '请尽快填写宠物近况并上传照片。': false,
  })
})

it.each([
  ['a post', '/pages/adoption/publish?id=7', '保存修改'],
  ['a visit', '/pages/adoption/followup-submit?id=5', '提交回访'],
])('saves %s only with all of its photos, also when the session ended while they were stored', async (_, open, save) => {
  const followup = { id: 5, can_submit: true, response_content: '很好' }
  const app = await startApp({
    phone: 'harmony',
    signedIn: '艾米',
    open,
    answers: {
      'GET /adoption/posts/*': () => ({ post }),
      'GET /adoption/followups/*': () => ({ followup, viewer_role: 'adopter' }),
      'PUT *': () => null,
    },
  })
  const storage = app.hold('POST /uploads')
  for (const step of ['添加照片', '从相册选择', '照片 1', '完成']) {
    await app.tap(step)
    await app.wait(300)
  }
  await storage.arrived
  await app.signInAnew('13800000001')
  storage.release()
  await app.settle()
  app.answer('POST /uploads', () => new Error('offline'))
  await app.tap(save)
  expect([app.sees('上传失败'), app.requests('PUT').length]).toEqual([true, 0])
  app.answer('POST /uploads', (_request, own) => own())
  await app.tap(save)
  expect(JSON.stringify(app.requests('PUT')[0]?.body)).toContain('/uploads/')
})

it('reports an animal that is not what it seems', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/adoption/square' })
  await app.tap('桂花')
  await app.tap('更多')
  await app.tap('举报信息')
  await app.wait(400)
  await app.tap('虚假信息')
  await app.tap('提交', 'button')
  expect(app.requests('POST', '/adoption/posts/*/report')[0]?.body).toMatchObject({ reason: '虚假信息', source: 'adoption_detail' })
  expect(app.sees('错误')).toBe(false)
})

it('accepts who was accepted, and takes offline what was taken offline', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/inbox' })
  const card = (name: string) => app.find(name).closest('section')!
  const press = async (name: string, button: string) => {
    ;[...card(name).querySelectorAll('button')].find(one => one.textContent?.trim() === button)!.click()
    await app.settle()
  }
  const told = () => document.querySelector('[role="alert"]')?.textContent
  await press('豆豆妈', '接受')
  expect(told()).toContain('已接受')
  expect([card('豆豆妈').textContent, card('准备养猫的阿宁').textContent]).toEqual([
    expect.stringContaining('已接受'),
    expect.stringContaining('待处理'),
  ])
  await press('准备养猫的阿宁', '拒绝')
  expect([told(), card('准备养猫的阿宁').textContent]).toEqual([expect.stringContaining('已拒绝'), expect.stringContaining('已拒绝')])
  await app.go('/pages/adoption/records')
  await press('桂花', '下架')
  expect(card('桂花').textContent).toContain('已暂停')
  await press('桂花', '上架')
  expect(app.requests('PUT', '/adoption/posts/*/status').map(({ body }) => body)).toEqual([{ status: 'paused' }, { status: 'active' }])
})

it('begins the profile of an adopted animal with what its giver knew', async () => {
  const post = {
    id: 7,
    pet_name: '糖 & 盐',
    pet_type_id: 2,
    pet_type_name: '猫猫',
    pet_breed_name: '橘猫',
    gender: 'male',
    birth_date: '2025-11-02',
  }
  const app = await startApp({
    signedIn: '老陈',
    open: '/pages/adoption/welcome?postId=7',
    answers: { 'GET /adoption/posts/7': () => ({ post }) },
  })
  await app.tap('为TA建立宠物档案')
  await app.tap('保存档案')
  expect(app.requests('POST', '/pets/add')[0]?.body).toMatchObject({ name: '糖 & 盐', gender: '弟弟', birth_date: '2025-11-02' })
})
