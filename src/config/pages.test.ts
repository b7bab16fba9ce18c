import { expect, it } from 'vitest'

import { startApp } from '../../test/start-app'

it('leads from tab to tab, as often as somebody comes by', async () => {
  const app = await startApp({ open: '/pages/im/index', answers: { 'GET /messages/announcements/popup': () => ({}) } })
  await app.tap('稍后')
  await app.wait(400)
  const tabs = [
    ['首页', 'pages/index/index'],
    ['发现', 'pages/activity/index'],
    ['消息', 'pages/im/index'],
    ['我的', 'pages/user/index'],
  ] as const
  for (const [tab, route] of [...tabs, ...tabs]) {
    await app.tap(tab, 'nav button')
    // As from the keyboard: the focus goes along.
    expect([app.route(), document.activeElement?.closest('[aria-current]')?.textContent?.trim()]).toEqual([route, tab])
  }
})

/** Lists that go on while they are scrolled, and what leads to their rows. */
const LISTS: [address: string, ...taps: string[]][] = [
  ['/pages/index/index'],
  ['/pages/community/topic?id=1'],
  ['/pages/community/search?keyword=%E7%8C%AB'],
  ['/pages/community/community-detail?id=2'],
  ['/pages/community/author-profile?userId=2'],
  ['/pages/community/liked-posts'],
  ['/pages/community/user-posts'],
  ['/pages/user/profile-edit'],
  ['/pages/user/experience-records'],
  ['/pages/user/follow-list?type=following'],
  ['/pages/setting/block-list'],
  ['/pages/activity/brand/food-brand-list'],
  ['/pages/activity/nearby-friends', '允许使用我的位置', '允许', '允许'],
  ['/pages/blog/index'],
  ['/pages/mall/index'],
  ['/pages/mall/search?keyword=%E7%8C%AB'],
  ['/pages/mall/favorite-products'],
  ['/pages/agreement/index'],
  ['/pages/weight/history'],
  ['/pages/weight/diet-history'],
  ['/pages/weight/meal-plan/index'],
  ['/pages/weight/vaccine/index'],
  ['/pages/weight/bill-list', '账单'],
  ['/pages/pet/album'],
  ['/pages/adoption/square'],
]

it('brings more of every long list to whoever scrolls to its end', async () => {
  const app = await startApp({
    signedIn: '艾米',
    answers: {
      // There is always a second page.
      'GET *': async (_, own) => {
        const answer = await (await own()).json()
        if (answer.data?.pagination) Object.assign(answer.data.pagination, { pages: 2, totalPages: 2 })
        return Response.json(answer)
      },
    },
  })
  const nextPages = () => app.requests('GET').filter(({ query }) => query.page === '2').length
  const ended: string[] = []
  for (const [address, ...taps] of LISTS) {
    await app.modules.phone.reLaunch(address)
    await app.settle()
    for (const text of taps) {
      await app.tap(text)
      await app.wait(300)
    }
    const before = nextPages()
    const scroller = document.querySelector('.page:not([inert]) .page__scroller')!
    for (const name of ['scrollHeight', 'clientHeight']) Object.defineProperty(scroller, name, { value: 667 })
    scroller.dispatchEvent(new Event('scroll'))
    await app.wait(300)
    if (nextPages() === before) ended.push(address)
  }
  expect(ended).toEqual([])
})
