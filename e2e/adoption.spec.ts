import { expect, test, type Browser, type Page } from '@playwright/test'

import { openPage, signIn } from './signed-in'

const [AMY, CHEN] = ['13800000001', '13800000002']
/** The service's own account, which brings the news. */
const HELPER = 90_001

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const card = (page: Page, name: string) => page.locator('.page:not([inert]) section').filter({ hasText: name })

async function giveAway(page: Page, name: string) {
  await openPage(page, '/pages/adoption/publish')
  await button(page, /^点击上传照片/).click()
  await button(page, '从相册选择').click()
  await button(page, '继续').click()
  await button(page, '允许').click()
  await button(page, '照片 4').click()
  await button(page, '完成').click()
  await expect(page.getByText('已上传 1 张')).toBeVisible()
  await button(page, '下一步').click()
  await page.getByPlaceholder('输入宠物的名字').fill(name)
  await button(page, '下一步').click()
  await button(page, /^开放申请/).click()
  await button(page, '免费发布').click()
  await expect(page.getByText('领养信息已发布！')).toBeVisible()
}

/** The network doesn't tell where 老陈 is, so he picks one of his addresses. */
async function applyFor(browser: Browser, name: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage()
  await signIn(page, CHEN)
  await openPage(page, '/pages/adoption/square')
  await button(page, new RegExp(name)).click()
  await button(page, '立即领养').click()
  await button(page, '确认，继续申请').click()
  await page.getByRole('radio', { name: '和家人同住' }).click()
  await page.getByRole('radio', { name: '正在养' }).click()
  await page.getByRole('checkbox', { name: '家人' }).click()
  await page.getByLabel('为什么想领养TA？').fill('面包缺个伴。')
  await button(page, '下一步').click()
  await button(page, /^未识别到活跃地区/).click()
  await page.locator('.page:not([inert])').getByText('西湖区').first().click()
  await button(page, '提交领养申请').click()
  await expect(page.getByText('领养意向已提交！')).toBeVisible()
  return page
}

test('an animal moves without an agreement, and its giver hears how it goes', async ({ page, browser }) => {
  const name = `麻薯${Date.now() % 10_000}`
  await signIn(page, AMY)
  await giveAway(page, name)
  const friend = await applyFor(browser, name)

  await openPage(page, '/pages/adoption/inbox')
  await expect(card(page, name)).not.toContainText('3幢')
  await card(page, name).getByRole('button', { name: '接受' }).click()
  await expect(card(page, name)).toContainText('已接受')

  await openPage(friend, '/pages/adoption/records?section=intentions')
  await card(friend, name).getByRole('button', { name: '我已接回家' }).click()
  await button(friend, '确认').click()
  await expect(card(friend, name).getByRole('button', { name: '回访记录' })).toBeVisible()

  await openPage(page, '/pages/adoption/records?section=posts')
  await card(page, name).getByRole('button', { name: '发起回访' }).click()
  await card(page, '条回访记录').getByRole('button', { name: '发起回访' }).click()
  await page.getByPlaceholder('例如：到家一周回访').fill('第一晚睡得好吗')
  await button(page, '确认发起').click()
  await expect(card(page, '第一晚睡得好吗')).toContainText('等待领养人填写回访内容。')

  await card(friend, name).getByRole('button', { name: '回访记录' }).click()
  await button(friend, '填写回访').click()
  await friend.getByPlaceholder(/^说说它最近的状态/).fill('睡在面包肚子上。')
  await button(friend, '提交回访').click()
  await expect(card(friend, '第一晚睡得好吗')).toContainText('睡在面包肚子上。')
})

async function signLetter(page: Page) {
  const letter = page.frameLocator('iframe')
  await letter.getByLabel('我已阅读并同意以上承诺').check()
  await letter.getByRole('button', { name: '确认签署' }).click()
  await expect(letter.getByText('签署成功')).toBeVisible()
  await letter.getByRole('button', { name: '查看承诺书' }).click()
  await expect(page.getByRole('heading', { name: '签署进度' })).toBeVisible()
}

test('both sides sign, and the new home is welcomed', async ({ page, browser }) => {
  const name = `年糕${Date.now() % 10_000}`
  await signIn(page, AMY)
  await giveAway(page, name)
  const friend = await applyFor(browser, name)

  await openPage(page, '/pages/adoption/inbox')
  await card(page, name).getByRole('button', { name: '接受' }).click()
  await card(page, name).getByRole('button', { name: '签署承诺书' }).click()
  await signLetter(page)

  await openPage(friend, '/pages/agreement/index')
  await button(friend, '继续签署').first().click()
  await signLetter(friend)
  await expect(async () => {
    if (await button(friend, '刷新状态').isVisible()) await button(friend, '刷新状态').click({ timeout: 1000 })
    await expect(friend.getByText('承诺书已归档完成')).toBeVisible({ timeout: 1000 })
  }).toPass({ intervals: [1500] })
  await button(friend, '保存到相册').click()
  await expect(friend.getByText('已保存 2 张图片')).toBeVisible()

  await openPage(page, '/pages/adoption/inbox')
  await expect(card(page, name)).toContainText('已完成领养')
  await expect(card(page, name).getByRole('button', { name: '发起回访' })).toBeVisible()

  await openPage(friend, `/pages/im/chat?user_id=${HELPER}`)
  await friend.getByText(`恭喜，${name}是你的家人啦`).click()
  await expect(friend.getByText(`${name}已经是你的家人啦，帮TA开启新生活吧`)).toBeVisible()
})
