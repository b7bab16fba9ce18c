import { describe, expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const post = {
  id: 12,
  content: '你好 #猫',
  topics: [{ id: 3, name: '猫' }],
  author: { id: 50, nickname: '作者' },
  like_count: 3,
  comment_count: 4,
}
const comment = (id: number, fields: object = {}) => ({
  id,
  content: `第 ${id} 条`,
  user_id: 60 + id,
  author: { id: 60 + id, nickname: `读者${id}` },
  like_count: 1,
  ...fields,
})

const open = (comments: object[] = [comment(1)], signedIn = '艾米', fields: object = {}) =>
  startApp({
    signedIn,
    open: '/pages/community/detail?id=12',
    answers: {
      'GET /community/posts/12': () => ({ post: { ...post, ...fields } }),
      'GET /community/posts/12/comments': () => ({ comments, pagination: { page: 1, pages: 5, total: 4 } }),
      'GET /community/posts/12/mention-users': () => [{ id: 7, nickname: 'Amy' }, { nickname: '没有号' }],
    },
  })
type App = Awaited<ReturnType<typeof open>>

const rowOf = (text: string) => [...document.querySelectorAll<HTMLElement>('article.comment')].find(row => row.textContent?.includes(text))!
const inRow = (text: string, selector: string) => rowOf(text).querySelector<HTMLElement>(selector)!

async function longPress(app: App, text: string) {
  rowOf(text).dispatchEvent(new Event('contextmenu', { cancelable: true }))
  await app.settle()
}

describe('a new comment', () => {
  it('names others, stands first and waits for its review', async () => {
    const app = await open()
    await app.type('写下你的想法...', '看 @am')
    await app.tap('Amy')
    app.answer('POST /community/posts/12/comments', ({ body }) => ({ comment: { ...comment(9), ...(body as object) } }))
    await app.tap('发送')
    expect(app.requests('POST', '/community/posts/12/comments').map(({ body }) => body)).toEqual([
      { content: '看 @Amy', mention_user_ids: [7] },
    ])
    expect(document.querySelector('article.comment')!.textContent).toMatch(/读者9审核中看 @Amy/)
    expect(app.seen('全部评论 (5)', '评论已提交，审核通过后其他人可见')).toEqual({
      '全部评论 (5)': true,
      '评论已提交，审核通过后其他人可见': true,
    })
    expect(app.find('查看评论').textContent).toBe('4')
  })

  it('leaves the count as it was when it is deleted, also after its review', async () => {
    const app = await open()
    app.answer('POST /community/posts/12/comments', () => comment(9, { user_id: 1 }))
    await app.type('写下你的想法...', '手滑了')
    await app.tap('发送')
    app.answer('DELETE /community/comments/9', () => ({ deleted_count: 1, counted_count: 1 }))
    await longPress(app, '第 9 条')
    await app.tap('删除')
    await app.wait(400)
    await app.tap('删除')
    await app.wait(400)
    expect([app.sees('全部评论 (4)'), app.find('查看评论').textContent]).toEqual([true, '4'])
  })

  it('keeps what was typed when it fails, and since it was sent', async () => {
    const app = await open()
    const field = () => app.find('写下你的想法...', 'textarea') as HTMLTextAreaElement
    await app.type('写下你的想法...', '一')
    app.answer('POST /community/posts/12/comments', () => refusal(500, 'NO', '写不了'))
    await app.tap('发送')
    expect([field().value, app.sees('写不了')]).toEqual(['一', true])

    let answer!: (data: object) => void
    app.answer('POST /community/posts/12/comments', () => new Promise(resolve => (answer = resolve)))
    await app.tap('发送')
    await app.tap('发送')
    await app.type('写下你的想法...', '一二')
    answer(comment(9))
    await app.settle()
    expect([field().value, app.requests('POST', '/community/posts/12/comments').length]).toEqual(['二', 2])
  })

  it('answers a reply under its comment', async () => {
    const app = await open([comment(1, { replies: [comment(2, { parent_id: 1 })], reply_count: 1 })])
    app.answer('POST /community/posts/12/comments', () => comment(3, { content: '同意', parent_id: 1, audit_status: 'approved' }))
    rowOf('第 2 条').click()
    await app.settle()
    await app.type('回复 读者2...', '同意')
    await app.tap('发送')
    expect(app.requests('POST', '/community/posts/12/comments')[0]?.body).toEqual({
      content: '同意',
      parent_id: 1,
      reply_to_user: '读者2',
      mention_user_ids: [],
    })
    await app.wait(400)
    expect([...document.querySelectorAll('article.comment')].map(row => row.textContent?.slice(0, 10))).toEqual([
      expect.stringContaining('读者1'),
      expect.stringContaining('读者3 回复 读者'),
      expect.stringContaining('读者2'),
    ])
    expect([app.find('查看评论').textContent, document.querySelector('.reply')]).toEqual(['5', null])
  })
})

it('asks for the comments beside the post, and once more only when they did not come', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const asked = () => app.requests('GET', '/community/posts/12/comments').length
  let answer!: (data: object) => void
  app.answer('GET /community/posts/12', () => new Promise(resolve => (answer = resolve)))
  app.answer('GET /community/posts/12/comments', () => ({ comments: [comment(1)] }))
  await app.go('/pages/community/detail?id=12')
  expect(asked()).toBe(1)
  answer({ post })
  await app.settle()
  expect([app.sees('第 1 条'), asked()]).toEqual([true, 1])

  await app.back()
  app.answer('GET /community/posts/12/comments', () => refusal(500, 'NO', '评论坏了'))
  await app.go('/pages/community/detail?id=12')
  expect([asked(), app.sees('评论坏了')]).toEqual([2, false])
  answer({ post })
  await app.settle()
  expect([asked(), app.sees('评论坏了')]).toEqual([3, true])
})

it('tells only those whom the comment still names', async () => {
  const app = await open()
  await app.type('写下你的想法...', '看 @am')
  await app.tap('Amy')
  await app.type('写下你的想法...', '还是不说了')
  await app.tap('发送')
  expect(app.requests('POST', '/community/posts/12/comments')[0]?.body).toEqual({ content: '还是不说了', mention_user_ids: [] })
})

it('brings the post, and then its comments, when another try succeeds', async () => {
  const cut = () => new Error('cut')
  const answers = { 'GET /community/posts/12': cut, 'GET /community/posts/12/comments': cut }
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/detail?id=12', answers })
  app.answer('GET /community/posts/12', () => ({ post: { ...post, audit_status: 'rejected', audit_reason: '图片里有二维码' } }))
  await app.tap('重新加载')
  expect(app.seen('你好 #猫', '图片里有二维码', '第 1 条')).toEqual({ '你好 #猫': true, 图片里有二维码: true, '第 1 条': false })
  app.answer('GET /community/posts/12/comments', () => ({ comments: [comment(1)] }))
  await app.tap('重新加载')
  expect(app.sees('第 1 条')).toBe(true)
})

it('says nothing when only the names to choose from after an "@" did not come', async () => {
  const app = await open()
  app.answer('GET /community/posts/12/mention-users', () => refusal(500, 'NO', '名字坏了'))
  await app.go('/pages/community/detail?id=12')
  expect(app.seen('第 1 条', '名字坏了')).toEqual({ '第 1 条': true, 名字坏了: false })
})

it('reaches every reply, also after one was deleted', async () => {
  const replies = [2, 3, 4, 5, 6].map(id => comment(id, { parent_id: 1, user_id: 1 }))
  const app = await open([comment(1, { replies: replies.slice(0, 3), reply_count: 5 })])
  app.answer('GET /community/comments/1/replies', ({ query }) => {
    const start = (Number(query.page) - 1) * 3
    return { replies: replies.slice(start, start + 3), pagination: { total: replies.length } }
  })
  app.answer('DELETE /community/comments/2', () => {
    replies.shift()
    return {}
  })
  await longPress(app, '第 2 条')
  await app.tap('删除')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  expect([app.sees('第 2 条'), app.sees('全部评论 (3)')]).toEqual([false, true])
  await app.tap('查看更多回复（剩余2条）')
  await app.tap('查看更多回复（剩余1条）')
  expect(app.seen('第 5 条', '第 6 条', '查看更多回复')).toEqual({ '第 5 条': true, '第 6 条': true, 查看更多回复: false })
})

it('shows no comments of whom the viewer blocks on another page', async () => {
  const app = await open([comment(1), comment(2, { replies: [comment(3, { user_id: 61 })], reply_count: 1 })])
  app.answer('POST /user/blocks/61', () => ({}))
  app.answer('GET /community/posts/12', () => ({ post: { ...post, comment_count: 1 } }))
  app.answer('GET /community/posts/12/comments', () => ({ comments: [comment(2)] }))
  const { blockUser } = await import('@/utils/user/blocks')
  await blockUser(61)
  await app.settle()
  expect(app.seen('第 1 条', '第 2 条', '第 3 条')).toEqual({ '第 1 条': false, '第 2 条': true, '第 3 条': false })
  expect([app.sees('全部评论 (1)'), app.find('查看评论').textContent]).toEqual([true, '1'])
})

it('tells the list below how many comments there are by now', async () => {
  const app = await startApp({ signedIn: '艾米', answers: { 'GET /community/posts': () => ({ posts: [post] }) } })
  app.answer('GET /community/posts/12', () => ({ post: { ...post, comment_count: 9 } }))
  await app.go('/pages/community/detail?id=12')
  await app.back()
  expect(document.querySelector('.page:not([inert]) [aria-label="评论"]')!.textContent).toBe('9')
})

it('keeps a heart and a reply that are newer than the comments on their way', async () => {
  const app = await startApp({ open: '/pages/community/detail?id=12' })
  const { arrived, release } = app.hold('GET /community/posts/12/comments')
  await app.signInAnew('13800000001')
  await arrived
  await app.tap('喜欢这条评论')
  await app.tap('回复', 'button')
  await app.wait(400)
  await app.type('回复 北极星...', '我也是')
  await app.tap('发送')
  release()
  await app.wait(400)
  expect([app.sees('我也是'), document.querySelectorAll('.comment__like--on').length]).toEqual([true, 1])
})

it('keeps a heart that the comments on the screen know of already', async () => {
  const app = await open()
  let answer!: (answer: object) => void
  app.answer('POST /community/comments/1/like', () => new Promise(resolve => (answer = resolve)))
  await app.tap('喜欢这条评论')
  app.answer('GET /community/posts/12/comments', () => ({ comments: [comment(1, { is_liked: true, like_count: 2 })] }))
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().updateUserInfo({ nickname: '新名字' })
  await app.settle()
  answer({})
  await app.settle()
  expect(app.find('喜欢这条评论').textContent).toBe('2')
})

it('likes a comment, takes that back and likes it again', async () => {
  const app = await open([comment(1, { viewer_reaction: 'up', is_liked: true })])
  app.answer('POST /community/comments/1/like', () => ({}))
  const counts = []
  for (let tap = 0; tap < 3; tap += 1) {
    inRow('第 1 条', '.comment__like').click()
    await app.settle()
    counts.push(inRow('第 1 条', '.comment__like').textContent)
  }
  expect(counts).toEqual(['0', '1', '0'])
  expect(app.requests('POST', '/community/comments/1/like').map(({ body }) => body)).toEqual([
    { reaction: 'none' },
    { reaction: 'up' },
    { reaction: 'none' },
  ])
})

it('likes the reply, follows the writer, shares the post and opens the reader that was tapped', async () => {
  const app = await open([comment(1, { replies: [comment(2, { parent_id: 1 })], reply_count: 1 })])
  for (const call of ['POST /community/comments/*/like', 'POST /user/follows/*']) app.answer(call, () => ({}))
  app.answer('POST /share-links/ensure', () => ({ code: 'Xy_9' }))
  app.phone.share = async () => {}
  inRow('第 2 条', '.comment__like').click()
  await app.tap('关注')
  await app.tap('分享', '.stats button')
  await app.tap('分享给宠友')
  await app.wait(500)
  const sent = ['/community/comments/*/like', '/user/follows/*', '/share-links/ensure'].flatMap(path => app.requests('POST', path))
  expect(sent.map(({ path, body }) => [path, body])).toEqual([
    ['/community/comments/2/like', { reaction: 'up' }],
    ['/user/follows/50', {}],
    ['/share-links/ensure', { targetType: 'community_post', targetId: 12 }],
  ])
  inRow('第 2 条', '.comment__name').click()
  await app.settle()
  expect([app.route(), app.modules.phone.topPage()?.query.userId]).toEqual(['pages/community/author-profile', '62'])
})

it('keeps what a guest has typed for their sign-in, and for nobody else', async () => {
  const app = await open([comment(1)], '')
  const typed = () => (app.find('写下你的想法...', 'textarea') as HTMLTextAreaElement).value
  await app.type('写下你的想法...', '我家也是')
  await app.signInAnew('13800000001')
  expect(typed()).toBe('我家也是')
  await app.signInAnew('13800000002')
  expect(typed()).toBe('')
})

it('leads a guest to the sign-in, and sends nothing', async () => {
  const app = await open([comment(1)], '')
  inRow('第 1 条', '.comment__like').click()
  await app.settle()
  expect(app.sees('登录后可以评论、回复和点赞。')).toBe(true)
  await app.tap('去登录')
  await app.wait(400)
  expect([app.route(), app.requests('POST', '/community/comments/1/like').length]).toEqual(['pages/login/index', 0])
})

describe('the post', () => {
  it('is deleted by its writer, and the page leaves', async () => {
    const app = await startApp({ signedIn: '艾米' })
    app.answer('GET /community/posts/12', () => ({ post: { ...post, author: { id: 1 } } }))
    app.answer('DELETE /community/posts/12', () => ({}))
    await app.wait(3000)
    await app.go('/pages/community/detail?id=12')
    expect(app.sees('关注')).toBe(false)
    await app.tap('更多')
    await app.tap('删除分享')
    await app.wait(400)
    await app.tap('删除')
    await app.wait(900)
    expect([app.route(), app.requests('GET', '/community/posts/12').length]).toEqual(['pages/index/index', 1])
  })

  it('leaves all open pages when it is deleted on one', async () => {
    const own = { ...post, author: { id: 1, nickname: '艾米' } }
    const app = await startApp({
      signedIn: '艾米',
      answers: {
        'GET /community/posts': () => ({ posts: [own, { ...own, id: 13, content: '还在' }] }),
        'GET /community/posts/12': () => ({ post: own }),
        'DELETE /community/posts/12': () => ({}),
      },
    })
    await app.wait(3000)
    await app.go('/pages/community/detail?id=12')
    await app.go('/pages/user/profile-edit')
    await app.go('/pages/community/detail?id=12')
    await app.tap('更多')
    await app.tap('删除分享')
    await app.wait(400)
    app.answer('GET /community/posts', () => new Error('lost'))
    await app.tap('删除')
    await app.wait(900)
    expect([app.route(), app.requests('GET', '/community/posts/12').length]).toEqual(['pages/user/profile-edit', 2])
    await app.back()
    await app.wait(900)
    expect([app.route(), app.seen('还在', '你好')]).toEqual(['pages/index/index', { 还在: true, 你好: false }])
  })

  it('keeps its reader when it fails to load anew', async () => {
    const app = await open()
    app.answer('GET /community/posts/12', () => refusal(500, 'NO', '坏了'))
    app.modules.phone.bus.emit('diaryPublished', { postId: '12' })
    await app.wait(3000)
    expect([app.route(), app.sees('第 1 条'), app.requests('GET', '/community/posts/12').length]).toEqual([
      'pages/community/detail',
      true,
      2,
    ])
  })

  it('leaves the screen with its writer when nobody else may read it yet, and comes back with them', async () => {
    const app = await open()
    app.answer('GET /community/posts/12', ({ header }) =>
      header.has('Authorization') ? { post } : refusal(404, 'NOT_FOUND', '这条分享不存在或已被删除'),
    )
    const { clearSession } = await import('@/utils/api/session')
    await clearSession()
    await app.settle()
    expect(app.sees('你好 #猫')).toBe(false)
    await app.tap('知道了')
    await app.signInAnew('13800000001')
    expect(app.sees('你好 #猫')).toBe(true)
  })

  it('knows whom the viewer has followed and what they have joined on another page', async () => {
    const community = { id: 3, name: '橘猫联盟', type: 'public', normalized_name: 'orange-cats' }
    const app = await open([], '小满', { author: { id: 113, nickname: '栗子炒年糕' }, community })
    const buttons = () => [...document.querySelectorAll('.page:not([inert]) .article button')].map(button => button.textContent?.trim())
    const followAndJoin = async (userId: number, communityId: number) => {
      await app.go(`/pages/community/author-profile?userId=${userId}`)
      await app.tap('关注')
      await app.back()
      await app.go(`/pages/community/community-detail?id=${communityId}`)
      await app.tap('加入')
      await app.back()
    }
    await followAndJoin(112, 2)
    expect(buttons()).toEqual(expect.arrayContaining(['关注', '加入']))
    await followAndJoin(113, 3)
    expect(buttons()).toContain('已关注')
    expect(buttons()).not.toContain('加入')
  })

  it('offers to join its community once', async () => {
    const community = { id: 5, name: '兔兔花园', type: 'public', normalized_name: 'bunnies' }
    const app = await open([], '艾米', { community })
    app.answer('POST /community/communities/5/members', () => ({ community, membership: { status: 'active' } }))
    await app.tap('加入')
    expect(app.seen('已加入「兔兔花园」')).toEqual({ '已加入「兔兔花园」': true })
    expect(document.querySelector('.article__community')!.textContent).toBe('来自 兔兔花园')
  })
})
