import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('asks for a visit on the picked day, and cancels the one that was meant', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/adoption/records' })
  app.find('雪糕').closest('section')!.querySelectorAll('button')[1]!.click()
  await app.settle()
  await app.tap('发起回访')
  Object.assign(app.phone.pickers, { date: async () => '2026-04-02', time: async () => '19:30' })
  await app.type('例如：到家一周回访', '春天的毛')
  await app.type('想了解它最近适应得怎么样、饮食和精神状态是否稳定。', '掉得多吗？')
  await app.tap('截止日期')
  await app.tap('截止时间')
  await app.tap('确认发起')
  expect(app.requests('POST', '/adoption/intentions/*/followups')[0]?.body).toEqual({
    title: '春天的毛',
    description: '掉得多吗？',
    due_at: '2026-04-02 19:30:00',
  })
  await app.wait(1000)
  const visit = (title: string) => app.find(title, 'h2').closest('section')!
  ;[...visit('换季近况').querySelectorAll('button')].at(-1)!.click()
  await app.settle()
  await app.tap('确定取消')
  await app.wait(400)
  expect([visit('换季近况').textContent, visit('春天的毛').textContent]).toEqual([
    expect.stringContaining('已取消'),
    expect.stringContaining('截止 2026-04-02 19:30'),
  ])
})

it('sends the photos of a visit', async () => {
  const followup = { id: 5, status: 'pending', can_submit: true, response_content: '很好', response_images: ['/a.jpg', '/b.jpg'] }
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/adoption/followup-submit?id=5',
    answers: { 'GET /adoption/followups/5': () => ({ followup, viewer_role: 'adopter' }), 'PUT /adoption/followups/*/submit': () => null },
  })
  await app.tap('提交回访')
  expect(app.requests('PUT', '/adoption/followups/5/submit')[0]?.body).toEqual({
    response_content: '很好',
    response_images: ['/a.jpg', '/b.jpg'],
  })
})
