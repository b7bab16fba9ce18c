import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

type App = Awaited<ReturnType<typeof startApp>>

async function openForm(app: App, name: string) {
  const { apiClient } = await import('@/utils/api/client')
  const { posts } = await apiClient.get<{ posts: { id: number }[] }>('/adoption/posts', { keyword: name })
  await app.go(`/pages/adoption/apply?id=${posts[0]!.id}`)
}

it('leads an unverified applicant to the verification and back, and tells nobody else what they wrote', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/adoption/square' })
  await openForm(app, '老白')
  await app.tap('确认，继续申请')
  for (const answer of ['和家人同住', '以前养过', '家人', '朋友', '上门喂养', '朋友']) await app.tap(answer)
  await app.type('为什么想领养TA？', '面包缺个伴')
  await app.tap('下一步')
  await app.type('随意写几句话即可，比如你的生活方式、对宠物的了解等', '柯基奶爸')
  expect(app.find('下一步').closest('button')?.disabled).toBe(true)
  await app.tap('点击选择大致地址')
  await app.tap('香樟花园')
  await app.wait(400)
  await app.tap('下一步')
  await app.tap('去完成实名核验')
  expect([app.route(), app.requests('POST', '/adoption/posts/*/intentions')]).toEqual(['pages/verification/index', []])

  app.answer('GET /user/info', async (_, own) => ({ ...((await (await own()).json()) as { data: object }).data, is_verified: true }))
  app.answer('POST /adoption/posts/*/intentions', () => null)
  await app.back()
  await app.tap('提交领养申请')
  const { body } = app.requests('POST', '/adoption/posts/*/intentions')[0]!
  expect(body).toMatchObject({
    location_name: '香樟花园',
    district: '西湖区',
    intro: '柯基奶爸',
    answers: [{ value: '和家人同住' }, { value: '以前养过' }, { value: ['家人', '上门喂养'] }, { value: '面包缺个伴' }, { value: '' }],
  })
  expect(JSON.stringify(body)).not.toContain('501')

  app.answer('GET /user/info', (_, own) => own())
  await app.signInAnew('13800000003')
  await openForm(app, '桂花')
  await app.tap('确认，继续申请')
  expect(app.seen('领养问题', '发现上次填写的申请记录')).toEqual({ 领养问题: true, 发现上次填写的申请记录: false })
})
