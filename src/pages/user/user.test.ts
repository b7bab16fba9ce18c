import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'
import { describeGrowth } from './centre/growth'
import { buildMeta } from './follow-list/texts'
import { describeRung, resolveLevelState } from './level/ladder'
import { formatExperience } from './level/records'
import { maskContact } from './opinion-box/feedback'
import { formatRewardTag, normalizeTaskAction, taskDesc } from './tasks/tasks'

it('describes how somebody grows, also without anything known', () => {
  expect(describeGrowth(undefined, true)).toEqual({ level: 4, progress: 68, meta: '距 Lv.5 还差 320 成长值', value: '680 / 1000' })
  expect(describeGrowth(undefined, false)).toMatchObject({ level: 1, progress: 8, meta: '登录后开启成长等级', value: '0 / 1000' })
  const top = { current_level: 8, current_experience: 6100, is_max_level: true }
  expect(describeGrowth(top, true)).toMatchObject({ progress: 100, meta: '当前已满级', value: '6100 / 6100' })
})

it('knows where a level stands on the ladder', () => {
  const info = { current_level: 3, current_experience: 680 }
  expect([2, 3, 4].map(level => resolveLevelState({ id: level, level }, info))).toEqual(['done', 'current', 'locked'])
  expect(describeRung({ id: 4, level: 4, level_name: '梳毛匠', required_experience: 500 }, info)).toBe('还需 0 成长值即可升级到 梳毛匠')
  expect([12, 0, -5, 'x'].map(formatExperience)).toEqual(['+12', '0', '-5', '0'])
})

it('finds out where a task is done and what it brings', () => {
  expect(normalizeTaskAction({ id: 1, action_type: 'PAGE ', action_value: 'pages/pet/add?a=1' })).toEqual({
    type: 'page',
    target: 'pages/pet/add?a=1',
  })
  expect(normalizeTaskAction({ id: 1, action_type: 'page', jump_page: '/pages/pet/index' })).toEqual({
    type: 'page',
    target: '/pages/pet/index',
  })
  expect(normalizeTaskAction({ id: 1, trigger_event: 'consecutive_check_in' }).type).toBe('tab')
  expect(normalizeTaskAction({ id: 1, trigger_event: 'constructor' })).toEqual({ type: '', target: '' })
  expect(taskDesc({ id: 1, description: '点赞', progress_target: 3, progress_value: 2.7 })).toBe('点赞（完成了2次）')
  expect([undefined, { type: 'experience' }, { type: 'sticker' }, { type: 'car' }].map(formatRewardTag)).toEqual([
    '无奖励',
    '成长值 +0',
    '贴纸奖励',
    '任务奖励',
  ])
})

it('masks a number to call back, also a short one', () => {
  expect(['13800000001', '02155550001', '65550001', '5550001'].map(maskContact)).toEqual([
    '138****0001',
    '021****0001',
    '655****1',
    '5550001',
  ])
})

it('speaks of followers as their owner would', () => {
  expect([buildMeta('followers', true, true), buildMeta('followers', false, false), buildMeta('following', true, false)]).toEqual([
    '彼此关注，共享养宠日常',
    '他关注了TA',
    '与TA互相关注',
  ])
})

it('shows a guest the me tab with the way to sign in', async () => {
  const app = await startApp({ open: '/pages/user/index' })
  expect(app.seen('点击登录', '登录后查看', '开通 VIP')).toEqual({ 点击登录: true, 登录后查看: true, '开通 VIP': true })
  await app.tap('在线客服')
  expect({ route: app.route(), asked: app.requests('POST', '/customer-service/assign').length }).toEqual({
    route: 'pages/login/index',
    asked: 0,
  })
})

it('brings no deleted pet back with a list that was asked for before', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const pets = app.hold('GET /pets')
  await Promise.all([app.modules.phone.switchTab('/pages/user/index'), app.settle()])
  await pets.arrived
  app.answer('GET /pets', (_, own) => own())
  await app.go('/pages/pet/index')
  await app.tap('小灰的更多操作')
  await app.tap('删除宠物')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  pets.release()
  await app.go('/pages/user/profile-edit')
  expect(document.querySelector('.page:not([inert]) .tabs')!.textContent).toBe('全部奶茶豆包面包')
})

it('lets go of somebody on the own list, after a question', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/follow-list' })
  const before = Number(/正在关注(\d+)/.exec(app.text())?.[1])
  await app.tap('已关注')
  await app.tap('取消关注')
  await app.wait(400)
  expect(app.text()).toContain(`正在关注${before - 1}`)
})

it('counts whom the user follows, whatever the page shows meanwhile', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/user/follow-list',
    answers: { 'GET /user/1/follow-stats': () => ({ following_count: '12', followers_count: '3' }) },
  })
  const unfollowed = app.hold('DELETE /user/follows/*')
  await app.tap('已关注')
  await app.tap('取消关注')
  await app.tap('粉丝')
  unfollowed.release()
  await app.wait(400)
  await app.tap('关注')
  expect(app.text()).toContain('正在关注11')
})

it('keeps a follow that is newer than the list on its way', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/follow-list?type=followers' })
  const count = () => document.querySelectorAll('.page:not([inert]) .follows__mutual').length
  const before = count()
  const answers = ['GET /user/1/follows', 'GET /user/1/follow-stats'].map(app.hold)
  await app.swipe('老陈', 0, 300)
  await Promise.all(answers.map(({ arrived }) => arrived))
  await app.tap('回关')
  for (const { release } of answers) release()
  await app.wait(1000)
  expect(count()).toBe(before + 1)
  await app.tap('关注')
  expect(app.text()).toContain('正在关注7')
})

it('shows a guest who signs in whom they follow already', async () => {
  const app = await startApp({ open: '/pages/user/follow-list?userId=1&type=followers' })
  expect(app.sees('已关注')).toBe(false)
  await app.signInAnew('13800000001')
  expect(app.sees('已关注')).toBe(true)
})

it('puts the membership first on the own page only', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/profile-edit' })
  expect(app.text()).toContain('VIP已实名')
  await app.signInAnew('13800000002')
  await app.go('/pages/community/author-profile?userId=1')
  expect(app.text()).toContain('已实名VIP')
})

it('calls nobody a member or verified who is not', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/user/profile-edit' })
  expect(app.seen('老陈', 'VIP', '已实名')).toEqual({ 老陈: true, VIP: false, 已实名: false })
  await app.go('/pages/adoption/detail?id=9052')
  expect(app.seen('老陈', '已实名')).toEqual({ 老陈: true, 已实名: false })
  await app.go('/pages/setting/index')
  expect(app.seen('实名认证', '已认证')).toEqual({ 实名认证: true, 已认证: false })
})

it('shows its user’s own phone number only masked', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/user/index' })
  const numbers = () => app.seen('138****0002', '13800000002')
  const masked = { '138****0002': true, '13800000002': false }
  expect(numbers()).toEqual(masked)
  for (const page of ['/pages/setting/index', '/pages/setting/account-delete']) {
    await app.go(page)
    expect([page, numbers()]).toEqual([page, masked])
  }
})

it('keeps its user when the record comes empty', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/index', answers: { 'GET /user/info': () => ({}) } })
  await app.go('/pages/user/profile-info')
  expect(app.seen('重新加载', '昵称')).toEqual({ 重新加载: true, 昵称: false })
  await app.back()
  expect(app.sees('艾米')).toBe(true)
})

async function pickPhoto(app: Awaited<ReturnType<typeof startApp>>) {
  await app.wait(300)
  await app.tap('选择照片')
  for (const text of ['从相册选择', '继续', '允许', '照片 1', '完成']) {
    await app.wait(300)
    await app.tap(text)
  }
  await app.wait(500)
}

it('changes the picture of the own page', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/profile-edit', answers: { 'PUT /user/info': () => null } })
  await app.tap('更换头像')
  await pickPhoto(app)
  expect({ body: app.requests('PUT', '/user/info')[0]?.body, ...app.seen('头像已更新') }).toEqual({
    body: { avatar: expect.stringContaining('http') },
    头像已更新: true,
  })
})

it('shows on the own page the posts that still stand, all by their owner', async () => {
  const posts = [
    { id: 1, content: '已经删掉的分享', status: 0 },
    { id: 2, content: '没有署名的分享' },
  ]
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/user/profile-edit',
    answers: { 'GET /community/users/1/posts': () => ({ posts, pagination: { page: 1, pages: 1 } }) },
  })
  expect(app.seen('已经删掉的分享', '没有署名的分享', '萌宠星人')).toEqual({ 已经删掉的分享: false, 没有署名的分享: true, 萌宠星人: false })

  await app.go('/pages/user/profile-info')
  await app.type('请输入昵称', '艾米莉')
  await app.tap('保存资料')
  await app.wait(2000)
  expect([app.route(), document.querySelector('.post__author')?.textContent?.trim()]).toEqual(['pages/user/profile-edit', '艾米莉'])
})

it('sends somebody without a sign-in back from the feedback box', async () => {
  const app = await startApp({ open: '/pages/user/opinion-box' })
  expect(app.sees('请先登录后使用')).toBe(true)
  await app.wait(900)
  expect(app.route()).toBe('pages/user/index')
})

it('saves the whole profile as it stands in the form, and a new background once', async () => {
  const kept = { nickname: '艾米', avatar: '/me.jpg', background: '/old.jpg', gender: 'male', birthday: '1990-05-04' }
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/user/profile-info',
    answers: {
      'GET /user/info': () => ({ id: 1, ...kept, bio: '两只猫' }),
      'PUT /user/info': () => refusal(500, 'INTERNAL_ERROR', '稍后再来'),
    },
  })
  const { keepFile } = await import('@/phone/browser/files')
  let make = () => {}
  app.phone.permissions!.check = names => ({ allGranted: true, grantedList: names }) as never
  app.phone.images.choose = ({ onChosen }) => {
    onChosen?.()
    return new Promise(resolve => (make = () => resolve({ tempFilePaths: [keepFile(new File(['sea'], 'sea.png'))] })))
  }
  const days = ['1991-06-05', undefined]
  Object.assign(app.phone.pickers, { choice: async () => 2, date: async () => days.shift() })
  for (const row of ['性别', '生日', '生日']) await app.tap(row)
  await app.tap('背景图')
  await app.wait(300)
  await app.tap('选择照片')
  await app.wait(300)
  await app.tap('从相册选择')
  await app.wait(400)

  await app.tap('保存资料')
  expect(app.requests('PUT')).toEqual([])
  make()
  await app.settle()
  await app.tap('知道了')
  await app.wait(300)
  app.answer('PUT /user/info', () => null)
  await app.tap('保存资料')
  expect(app.requests('PUT', '/user/info').map(({ body }) => body)).toEqual(
    Array(2).fill({ ...kept, intro: '两只猫', gender: 'female', birthday: '1991-06-05', background: expect.stringContaining('/uploads/') }),
  )
  expect(app.requests('GET', '/upload/oss-credentials')).toHaveLength(1)
})

it('changes the background of the own page, and shows the posts of the pet that was tapped', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/profile-edit', answers: { 'PUT /user/info': () => null } })
  await app.tap('豆包')
  const { useAuthStore } = await import('@/stores/auth')
  const pet = useAuthStore().petList.find(({ name }) => name === '豆包')
  expect(app.requests('GET', '/community/users/1/posts').at(-1)?.query.pet_id).toBe(String(pet?.id))
  await app.tap('更换背景')
  await pickPhoto(app)
  expect(app.requests('PUT', '/user/info')[0]?.body).toEqual({ background: expect.stringContaining('http') })
})

it('sends feedback with the contact that was chosen last', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/opinion-box' })
  const bodies = () => app.requests('POST', '/feedback').map(({ body }) => body)
  app.phone.pickers.choice = async () => 2
  const write = async (content: string) => {
    await app.type('意见内容', content)
    await app.tap('希望得到客服的跟进支持？', '[role="switch"]')
  }
  await app.tap('意见类别')
  await write(' 提醒总是晚一天 ')
  await app.tap('使用账号手机号（138****0001）')
  await app.tap('邮箱')
  await app.tap('提交意见')
  expect(app.sees('请填写回访联系方式')).toBe(true)
  await app.type('请输入常用邮箱，便于回复', 'amy@pawlyra.example')
  await app.tap('提交意见')
  await app.tap('好的')
  await app.wait(300)
  expect(app.sees('邮箱回访：amy@pawlyra.example')).toBe(true)

  await write('还是晚一天')
  await app.tap('使用账号手机号（138****0001）')
  await app.tap('提交意见')
  await app.tap('好的')
  await app.wait(300)
  await write('不用回电话了')
  await app.tap('使用账号手机号（138****0001）')
  await app.tap('希望得到客服的跟进支持？', '[role="switch"]')
  await app.tap('提交意见')
  expect(bodies()).toEqual([
    {
      category: '使用问题',
      content: '提醒总是晚一天',
      need_callback: true,
      callback_method: 'email',
      callback_value: 'amy@pawlyra.example',
    },
    { category: '功能建议', content: '还是晚一天', need_callback: true, callback_method: 'phone', callback_value: '13800000001' },
    { category: '功能建议', content: '不用回电话了', need_callback: false, callback_method: null, callback_value: null },
  ])
})

it('shows whom somebody else follows, and keeps the own counts', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/user/follow-list?userId=1' })
  const { useAuthStore } = await import('@/stores/auth')
  expect(app.seen('正在关注6', '阿泽医生')).toEqual({ 正在关注6: true, 阿泽医生: true })
  expect(useAuthStore().userInfo?.following_count).toBe(2)
})

it('leads on where the growth value could not be loaded, and to the older records', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const offline = () => new Error('offline')
  for (const [page, call, shown] of [
    ['level', 'GET /user-level/info', '成长总览'],
    ['tasks', 'GET /tasks', '每日签到'],
    ['stickers', 'GET /stickers', '获取条件'],
  ] as const) {
    app.answer(call, offline)
    await app.go(`/pages/user/${page}`)
    app.answer(call, (_, own) => own())
    await app.tap('重新加载')
    expect(app.seen('重新加载', shown)).toEqual({ 重新加载: false, [shown]: true })
  }
  const records = (page: number) =>
    Array.from({ length: page === 1 ? 20 : 1 }, (_, index) => ({ id: page * 100 + index, experience: 1, description: `第${page}页` }))
  app.answer('GET /user-level/experience-records', ({ query }) => ({ records: records(Number(query.page)) }))
  await app.go('/pages/user/experience-records')
  await app.tap('加载更多')
  expect(app.seen('第1页', '第2页')).toEqual({ 第1页: true, 第2页: true })
})

it('keeps a new name that an older record of the user comes after', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/profile-info' })
  const record = app.hold('GET /user/info')
  await Promise.all([app.go('/pages/user/profile-edit'), record.arrived])
  app.answer('GET /user/info', (_, own) => own())
  await app.go('/pages/user/profile-info')
  await app.type('请输入昵称', '艾米莉')
  await app.tap('保存资料')
  await app.wait(1000)
  record.release()
  await app.settle()
  expect([app.route(), app.sees('艾米莉')]).toEqual(['pages/user/profile-edit', true])
})
