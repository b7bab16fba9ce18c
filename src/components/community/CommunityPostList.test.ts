import { describe, expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const post = (id: number, fields: object = {}) => ({
  id,
  content: `第 ${id} 条`,
  author: { id: 50 + id, nickname: `作者${id}` },
  like_count: 3,
  comment_count: 0,
  create_time: '2026-03-10T09:00:00',
  ...fields,
})

const feedOf = (...posts: object[]) => ({
  'GET /community/posts': () => ({ posts, pagination: { page: 1, pages: 1 } }),
  'GET /messages/announcements/popup': () => ({ announcement: null }),
})

const open = (answers: ReturnType<typeof feedOf>, signedIn = '艾米', phone: 'android' | 'miniprogram' = 'android') =>
  startApp({ open: '/pages/index/index', signedIn, answers, phone })

const cardOf = (text: string) => [...document.querySelectorAll('article')].find(card => card.textContent?.includes(text))!
const inCard = (text: string, selector: string) => cardOf(text).querySelector<HTMLElement>(selector)!

it('draws what somebody wrote as text, whatever it holds', async () => {
  const hostile = '<img src=x onerror=alert(1)> #<b>粗</b> {{ 1 + 1 }}'
  await open(
    feedOf(post(1, { content: hostile, author: { id: 2, nickname: '<script>x</script>' }, topics: [{ id: 3, name: '<i>斜</i>' }] })),
  )
  const card = cardOf('onerror')
  expect(card.textContent).toContain(hostile)
  expect(card.querySelector('img[src="x"], b, i, script')).toBeNull()
})

it('shows of a post what its card has room for', async () => {
  const images = Array.from({ length: 10 }, (_, index) => `/uploads/pets/cat-${index + 1}.svg`)
  await open(
    feedOf(
      post(1, { images, content: '长'.repeat(121), audit_status: 'pending' }),
      post(2, {
        images: images.slice(0, 4),
        content: '长'.repeat(100),
        topics: [
          { id: 1, name: '五个字的话' },
          { id: 2, name: '九个字的话题名字啊' },
        ],
      }),
      post(3, { author: null, community: { id: 1, name: '橘猫联盟' } }),
    ),
  )
  const [first, second, third] = [...document.querySelectorAll('article')]
  expect(first!.querySelectorAll('[aria-label$="张图片"]')).toHaveLength(9)
  expect(first!.textContent).toMatch(/审核中.*展开全文.*1 小时前/)
  expect(second!.textContent).toContain(' #五个字的话 #九个字的话题名字啊')
  expect(second!.textContent).not.toContain('展开全文')
  expect(third!.textContent).toMatch(/萌宠星人.*来自 橘猫联盟/)
})

describe('a reaction', () => {
  const likes = () => inCard('第 1 条', '[aria-label="喜欢"]')

  it('shows at once, and goes back when it was not taken', async () => {
    const app = await open(feedOf(post(1)))
    let refuse!: (answer: Response) => void
    app.answer('POST /community/posts/1/like', () => new Promise(resolve => (refuse = resolve)))
    await app.tap('喜欢')
    expect([likes().textContent, likes().getAttribute('aria-pressed')]).toEqual(['4', 'true'])
    refuse(refusal(500, 'INTERNAL_ERROR', '服务开小差了'))
    await app.settle()
    expect([likes().textContent, likes().getAttribute('aria-pressed')]).toEqual(['3', 'false'])
    expect(app.sees('操作失败，请稍后重试')).toBe(true)
  })

  it('is taken back by a second tap, also while the first is still on its way', async () => {
    const app = await open(feedOf(post(1)))
    const answers: ((answer: unknown) => void)[] = []
    app.answer('POST /community/posts/1/like', () => new Promise(resolve => answers.push(resolve)))
    await app.tap('喜欢')
    await app.tap('喜欢')
    expect(app.requests('POST', '/community/posts/1/like').map(({ body }) => body)).toEqual([{ reaction: 'up' }, { reaction: 'none' }])
    answers[1]!({ viewer_reaction: 'none', like_count: 3 })
    answers[0]!({ viewer_reaction: 'up', like_count: 4 })
    await app.settle()
    expect({ likes: likes().textContent, liked: likes().getAttribute('aria-pressed') }).toEqual({ likes: '3', liked: 'false' })
  })

  it('stays as the last of three quick taps wants it', async () => {
    const app = await open(feedOf(post(12)))
    const { release } = app.hold('POST /community/posts/12/like')
    for (let taps = 0; taps < 3; taps += 1) inCard('第 12 条', '[aria-label="喜欢"]').click()
    release()
    await app.settle()
    const { apiClient } = await import('@/utils/api/client')
    expect(await apiClient.get('/community/posts/12')).toMatchObject({ post: { viewer_reaction: 'up' } })
  })

  it('stays taken back on the page of its post, though the like itself is answered later', async () => {
    const app = await open(feedOf(post(12)))
    const like = app.hold('POST /community/posts/12/like')
    await app.tap('喜欢')
    await like.arrived
    app.answer('POST /community/posts/*/like', (_, own) => own())
    await app.go('/pages/community/detail?id=12')
    await app.tap('喜欢')
    like.release()
    await app.settle()
    expect(app.find('喜欢').getAttribute('aria-pressed')).toBe('false')
  })

  it.each([
    ['both answers are lost', [false, false], ['3', 'false'], ['7', 'true']],
    ['only the second is', [true, false], ['7', 'true'], ['7', 'true']],
  ])('that was taken back on the page of its post stands as the backend has it when %s', async (_, come, inList, onPage) => {
    const app = await open(feedOf(post(12)))
    // The backend has it, and its answer is still on its way.
    app.answer('GET /community/posts/12', () => ({ post: post(12, { viewer_reaction: 'up', like_count: 7 }) }))
    const answers: (() => void)[] = []
    app.answer('POST /community/posts/12/like', () => {
      const answer = come[answers.length] ? { viewer_reaction: 'up', like_count: 7 } : new Error('cut')
      return new Promise(resolve => answers.push(() => resolve(answer)))
    })
    await app.tap('喜欢')
    await app.go('/pages/community/detail?id=12')
    await app.tap('喜欢')
    for (const answer of answers.toReversed()) {
      answer()
      await app.settle()
    }
    const shown = (like: Element) => [like.textContent, like.getAttribute('aria-pressed')]
    expect(shown(app.find('喜欢'))).toEqual(onPage)
    await app.back()
    expect(shown(inCard('第 12 条', '[aria-label="喜欢"]'))).toEqual(inList)
  })

  it('goes back to what holds by now, not to what held before the last sign-in', async () => {
    const app = await startApp({ signedIn: '艾米', open: '/pages/community/topic?id=1' })
    const { arrived } = app.hold('POST /community/posts/*/like')
    await app.tap('喜欢')
    await arrived
    await app.signInAnew('13800000001')
    app.answer('POST /community/posts/*/like', () => new Error('cut'))
    await app.tap('喜欢')
    expect(app.find('喜欢').getAttribute('aria-pressed')).toBe('true')
  })

  it('is a dislike where that was tapped, in the list and on the page of the post', async () => {
    const app = await open(feedOf(post(1)))
    app.answer('GET /community/posts/1', () => ({ post: post(1, { viewer_reaction: 'down' }) }))
    app.answer('POST /community/posts/1/like', ({ body }) => ({ viewer_reaction: (body as { reaction: string }).reaction }))
    await app.tap('不喜欢')
    await app.go('/pages/community/detail?id=1')
    for (const button of ['喜欢', '不喜欢', '不喜欢']) await app.tap(button)
    expect(app.requests('POST', '/community/posts/1/like').map(({ body }) => (body as { reaction: string }).reaction)).toEqual([
      'down',
      'up',
      'down',
      'none',
    ])
  })

  it('of a guest leads to the sign-in, as a vote does', async () => {
    const app = await open(feedOf(post(1, { poll })), '')
    for (const button of ['喜欢', '窝里']) {
      await app.tap(button)
      expect([app.route(), app.requests('POST', '/community/*/*/*').length], button).toEqual(['pages/login/index', 0])
      await app.back()
    }
  })

  it('keeps what the backend counted', async () => {
    const app = await open(feedOf(post(1)))
    app.answer('POST /community/posts/1/like', () => ({ viewer_reaction: 'up', like_count: 12 }))
    await app.tap('喜欢')
    expect(likes().textContent).toBe('12')
    expect(app.requests('POST', '/community/posts/1/like')[0]?.body).toEqual({ reaction: 'up' })
  })
})

const poll = {
  question: '睡哪儿？',
  show_results: false,
  options: [
    { id: 7, text: '床上' },
    { id: '8', option_text: '窝里' },
  ],
}

it('takes one vote at a time, and shows the result that comes back', async () => {
  const app = await open(feedOf(post(1, { poll })))
  expect(app.sees('点击选项参与投票')).toBe(true)
  let answer!: (answer: object) => void
  app.answer('POST /community/posts/1/poll/vote', () => new Promise(resolve => (answer = resolve)))
  await app.tap('窝里')
  await app.tap('床上')
  const options = [
    { id: 7, text: '床上', percentage: -5 },
    { id: 8, text: '窝里', percentage: 130, is_selected: true },
  ]
  answer({ poll: { ...poll, show_results: true, total_votes: 0, participants: 12, options } })
  await app.settle()
  expect(app.requests('POST', '/community/posts/1/poll/vote').map(({ body }) => body)).toEqual([{ option_id: 8 }])
  expect(inCard('第 1 条', 'section').textContent).toMatch(/床上0%.*窝里100%.*12 人已投票/)
})

it('says nothing of a vote to whoever has signed out since', async () => {
  const app = await open(feedOf(post(1, { poll })))
  let answer!: (answer: object) => void
  app.answer('POST /community/posts/1/poll/vote', () => new Promise(resolve => (answer = resolve)))
  await app.tap('窝里')
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  answer({})
  await app.settle()
  expect(app.sees('登录状态已变化')).toBe(false)
})

describe('the menu of a post', () => {
  async function choose(app: Awaited<ReturnType<typeof open>>, action: string) {
    inCard('第 1 条', '[aria-label="更多"]').click()
    await app.settle()
    await app.tap(action)
    await app.wait(500)
  }

  it('deletes an own one after a question', async () => {
    const app = await open(feedOf(post(1, { author: { id: 1, nickname: '艾米' } }), post(2)))
    app.answer('DELETE /community/posts/1', () => null)
    await choose(app, '删除分享')
    expect(app.sees('删除后无法恢复，确认删除这条分享吗？')).toBe(true)
    await app.tap('删除')
    await app.wait(500)
    expect(app.seen('第 1 条', '第 2 条', '删除成功')).toEqual({
      '第 1 条': false,
      '第 2 条': true,
      删除成功: true,
    })
  })

  it('takes all posts of a blocked author off the list, and none when that fails', async () => {
    const author = { id: 9, nickname: '吵闹的人' }
    const app = await open(feedOf(post(1, { author }), post(2), post(3, { author })))
    const block = async () => {
      await choose(app, '拉黑')
      await app.tap('确定')
      await app.wait(500)
    }
    app.answer('POST /user/blocks/9', () => refusal(400, 'NO', ''))
    await block()
    expect(app.seen('第 3 条', '请求失败')).toEqual({ '第 3 条': true, 请求失败: true })
    await app.tap('知道了')
    await app.wait(500)
    app.answer('POST /user/blocks/9', () => null)
    app.answer('GET /community/posts', () => ({ posts: [post(2)] }))
    await block()
    expect(document.querySelectorAll('article')).toHaveLength(1)
  })

  it('asks a guest to sign in before a report', async () => {
    const app = await open(feedOf(post(1)), '')
    await choose(app, '举报')
    expect(app.route()).toBe('pages/login/index')
  })

  it('shares by a link, made once for each opening of the sheet', async () => {
    const app = await open(feedOf(post(1)))
    const shared: unknown[] = []
    app.phone.share = async options => void shared.push(options)
    app.answer('POST /share-links/ensure', () => refusal(404, 'NOT_FOUND', '这条分享还不能转发'))
    await choose(app, '分享')
    await app.tap('分享给宠友')
    expect({ 这条分享还不能转发: app.sees('这条分享还不能转发'), shared: shared.length }).toEqual({ 这条分享还不能转发: true, shared: 0 })

    app.answer('POST /share-links/ensure', () => ({ code: 'Xy_9' }))
    await app.tap('分享给宠友')
    expect(shared).toEqual([{ text: expect.stringMatching(/^第 1 条\nhttps:.*\/u\/Xy_9$/), href: expect.stringMatching(/Xy_9$/) }])
    await app.wait(500)

    app.phone.share = undefined
    let copied = ''
    app.phone.clipboard = { write: async text => void (copied = text) }
    await choose(app, '分享')
    await app.tap('分享给宠友')
    expect({ firstLine: copied.split('\n')[0], 分享内容已复制: app.sees('分享内容已复制') }).toEqual({
      firstLine: '第 1 条',
      分享内容已复制: true,
    })
    expect(app.requests('POST', '/share-links/ensure')).toHaveLength(4)
  })

  it('shares the page itself in a mini-program', async () => {
    const app = await startApp({ open: '/pages/index/index', phone: 'miniprogram', answers: feedOf(post(1)) })
    await choose(app, '分享')
    await app.tap('分享给宠友')
    await app.tap('发送给朋友')
    expect(app.sees('已分享：第 1 条（/pages/community/detail?id=1）')).toBe(true)
  })

  it('leaves the sharing to a mini-program, which sends the page of the post', async () => {
    const app = await open(feedOf(post(1)), '艾米', 'miniprogram')
    await choose(app, '分享')
    await app.tap('分享给宠友')
    await app.tap('发送给朋友')
    expect(app.sees('已分享：第 1 条（/pages/community/detail?id=1）')).toBe(true)
  })
})

it.each([
  ['/pages/community/topic?id=3', '/community/posts', { topic_id: '3' }],
  ['/pages/community/community-detail?id=3', '/community/communities/3/posts', {}],
  ['/pages/community/search?keyword=%E7%8C%AB', '/community/posts', { keyword: '猫' }],
  ['/pages/community/author-profile?userId=113', '/community/users/113/posts', {}],
])('shows on %s only what belongs there, page by page', async (page, path, query) => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer(`GET ${path}`, ({ query: { page } }) => ({ posts: [post(Number(page))], pagination: { page: Number(page), pages: 2 } }))
  const before = app.requests('GET', path).length
  await app.go(page)
  await app.tap('加载更多')
  expect(app.seen('第 1 条', '第 2 条')).toEqual({ '第 1 条': true, '第 2 条': true })
  const asked = app.requests('GET', path).slice(before)
  expect(asked.map(request => request.query)).toEqual(['1', '2'].map(page => ({ ...query, page, limit: '10' })))
})
