import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const EMPTY = '这一天还没有记录'

function open(failing = false) {
  return startApp({
    signedIn: '艾米',
    open: '/pages/community/diary',
    answers: {
      'GET /diaries/calendar': ({ query }) =>
        failing ? refusal(500, 'NO', '') : { summaries: [{ day: 9, count: 1, text: `${query.month}月的事` }] },
      'GET /diaries': ({ query }) => ({
        diaries: [{ id: 5, content: '九号的日记', create_time: new Date(Date.parse(query.start_date!) + 3600_000).toISOString() }],
      }),
    },
  })
}

it('shows a failed month as failed, and a tap on a day asks for it again', async () => {
  const app = await open(true)
  await app.tap('知道了')
  expect(app.seen('加载失败', EMPTY)).toEqual({ 加载失败: true, [EMPTY]: false })
  app.answer('GET /diaries/calendar', () => ({ summaries: [{ day: 9, count: 1 }] }))
  await app.tap('9日')
  expect(app.sees('九号的日记')).toBe(true)
})

it('never shows the entries of another day or month', async () => {
  const app = await open()
  await app.tap('9日，有日记')
  expect(app.sees('九号的日记')).toBe(true)
  let answer!: (data: object) => void
  app.answer('GET /diaries/calendar', () => new Promise(resolve => (answer = resolve)))
  await app.tap('上个月')
  const late = answer
  await app.tap('下个月')
  answer({ summaries: [] })
  late({ summaries: [{ day: 1, count: 1, text: '二月的事' }] })
  await app.settle()
  expect(app.seen('2026年3月', '二月的事', '九号的日记', EMPTY)).toEqual({
    '2026年3月': true,
    二月的事: false,
    九号的日记: false,
    [EMPTY]: true,
  })
})

it('shows no entries of the day before while another month is on its way', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/diary' })
  const day = app.hold('GET /diaries')
  const month = app.hold('GET /diaries/calendar')
  await app.tap('9日，有日记')
  await day.arrived
  await app.tap('上个月')
  await month.arrived
  day.release()
  await app.settle()
  expect(app.seen('2026年2月', '驱虫过期两天了')).toEqual({ '2026年2月': true, 驱虫过期两天了: false })
})

it('shows what was just written, also after midnight', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/diary', now: '2026-03-31T23:58:00' })
  await app.wait(5 * 60_000)
  await app.tap('写日记')
  await app.type('写下今天和毛孩子发生的小事～', '还醒着')
  await app.tap('发布')
  await app.wait(3000)
  expect(app.seen('2026年4月', '4月1日', '还醒着')).toEqual({ '2026年4月': true, '4月1日': true, 还醒着: true })
})

it('deletes an entry, and exports all of them once', async () => {
  const app = await open()
  await app.tap('9日，有日记')
  app.answer('DELETE /diaries/5', () => ({}))
  await app.tap('更多')
  await app.tap('删除日记')
  await app.wait(400)
  app.answer('GET /diaries/calendar', () => ({ summaries: [] }))
  await app.tap('删除')
  await app.wait(400)
  expect(app.seen('删除成功', EMPTY)).toEqual({ 删除成功: true, [EMPTY]: true })

  await app.tap('导出日记')
  await app.tap('开始导出')
  await app.wait(400)
  expect(app.sees('导出任务已创建')).toBe(true)
})

it('keeps to each day what was written on it, the last of the month too', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/diary', now: '2026-03-30T23:50:00' })
  for (const text of ['三十号的事', '三十一号的事']) {
    await app.tap('写日记')
    await app.type('写下今天和毛孩子发生的小事～', text)
    await app.tap('发布')
    await app.wait(15 * 60_000)
  }
  expect(app.requests('POST', '/diaries').map(({ body }) => (body as { pet_id: number }).pet_id)).toEqual([1005, 1005])
  const entries = () => [...document.querySelectorAll('.page:not([inert]) article')].map(entry => entry.textContent).join('\n')
  await app.tap('31日，有日记')
  expect([entries().includes('三十号'), entries().includes('三十一号')]).toEqual([false, true])
  await app.tap('30日，有日记')
  expect([entries().includes('三十号'), entries().includes('三十一号')]).toEqual([true, false])
})

it('comes when another try succeeds, hands out its packed copy, and leaves with its writer', async () => {
  const app = await open(true)
  await app.tap('知道了')
  await app.wait(400)
  app.answer('GET /diaries/calendar', () => ({ summaries: [{ day: 10, count: 1, text: '很私密的事' }] }))
  await app.tap('重新加载')
  expect(app.sees('很私密的事')).toBe(true)

  let copied = ''
  app.phone.clipboard = { write: async text => void (copied = text) }
  app.answer('POST /diaries/export', () => ({ url: 'https://a/diary.zip' }))
  await app.tap('导出日记')
  await app.tap('开始导出')
  await app.wait(400)
  await app.tap('复制链接')
  await app.wait(400)
  expect(copied).toBe('https://a/diary.zip')

  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().logout()
  await app.settle()
  expect(app.sees('很私密的事')).toBe(false)
})
