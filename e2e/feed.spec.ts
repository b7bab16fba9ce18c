import { expect, test, type Locator, type Page } from '@playwright/test'

import { signIn } from './signed-in'

const feed = (page: Page) => page.locator('[data-page="pages/index/index"]')
const post = (page: Page, text: string) => feed(page).getByRole('article').filter({ hasText: text })

/** Scrolls on until the post is there; only what is near the screen is drawn. */
async function findPost(page: Page, text: string) {
  const wanted = post(page, text)
  await expect(async () => {
    await feed(page)
      .locator('.page__scroller')
      .evaluate(scroller => scroller.scrollBy(0, scroller.clientHeight * 0.8))
    await expect(wanted).toBeVisible({ timeout: 300 })
  }).toPass({ intervals: [0] })
  return wanted
}

/** While the list still settles after a scroll, a click can miss what it was meant for. */
async function openMenu(page: Page, article: Locator) {
  await expect(async () => {
    const menu = page.getByRole('button', { name: '取消', exact: true })
    if (!(await menu.isVisible())) await article.getByRole('button', { name: '更多' }).click({ timeout: 1000 })
    await expect(menu).toBeVisible({ timeout: 1000 })
  }).toPass()
}

async function pullDown(page: Page) {
  const box = (await feed(page).boundingBox())!
  await page.mouse.move(box.x + 150, box.y + 200)
  await page.mouse.down()
  await page.mouse.move(box.x + 150, box.y + 460, { steps: 8 })
  await page.mouse.up()
}

test('a member reads, likes, votes, shares and deletes an own post', async ({ page }) => {
  await signIn(page, '13800000001')
  await page.getByRole('button', { name: '我知道了' }).click()

  const first = feed(page).getByRole('article').first()
  await first.getByRole('button', { name: /^喜欢/ }).click()
  await expect(first.getByRole('button', { name: /^喜欢/ })).toHaveAttribute('aria-pressed', 'true')

  const poll = await findPost(page, '你家毛孩子晚上睡哪儿')
  await poll.getByRole('button', { name: '自己的窝' }).click()
  await expect(poll.getByText('1063 人已投票')).toBeVisible()

  await openMenu(page, first)
  await page.getByRole('button', { name: '分享', exact: true }).click()
  await page.getByRole('button', { name: '分享给宠友' }).click()
  await expect(page.getByText(/\/u\/[\w-]{4,}/)).toBeVisible()
  await page.getByRole('button', { name: '发送给朋友' }).click()
  await expect(page.getByText('分享成功')).toBeVisible()

  const own = await findPost(page, '中间隔了两个豆包的距离')
  await openMenu(page, own)
  await page.getByRole('button', { name: '删除分享' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect(own).toHaveCount(0)

  await feed(page)
    .locator('.page__scroller')
    .evaluate(scroller => scroller.scrollTo(0, 0))
  const loaded = page.waitForResponse(/\/api\/community\/posts\?page=1/)
  await pullDown(page)
  await loaded
  await expect(first).toBeVisible()
})

test('a guest reads a few pages, then is asked to sign in', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: '我知道了' }).click()
  await expect(async () => {
    await feed(page)
      .locator('.page__scroller')
      .evaluate(scroller => scroller.scrollTo(0, scroller.scrollHeight))
    await expect(page.getByRole('dialog', { name: '查看更多内容' })).toBeVisible({ timeout: 300 })
  }).toPass()
  await page.getByRole('button', { name: '去登录' }).click()
  await expect(page.locator('[data-page="pages/login/index"]')).toBeVisible()
})
