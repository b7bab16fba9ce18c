import { expect, test, type Browser } from '@playwright/test'

import { openPage, signIn, signUp } from './signed-in'

const CHEN = '13800000002'
const SIGNPOST = '对方回复前仅可发送一条消息'

/** Of somebody new without a number. */
async function onPhoneOf(browser: Browser, phone?: string) {
  const context = await browser.newContext()
  const page = await context.newPage()
  await (phone ? signIn(page, phone) : signUp(page))
  await page.getByRole('button', { name: '我知道了' }).click()
  const field = page.getByPlaceholder('发消息…')
  return {
    context,
    page,
    bubble: (text: string) => page.locator('.bubble', { hasText: text }),
    async say(text: string) {
      await field.fill(text)
      await field.press('Enter')
    },
  }
}

test('two people talk, and what one wrote without a connection arrives once', async ({ browser }) => {
  const [kiki, chen] = [await onPhoneOf(browser), await onPhoneOf(browser, CHEN)]
  await openPage(kiki.page, '/pages/im/chat?user_id=2')
  await kiki.say('面包今天去公园吗？')

  // A banner on the home page leads into the chat.
  await chen.page.getByRole('alert').getByText('面包今天去公园吗？').click()
  await chen.say('去，四点见！')
  await expect(kiki.bubble('去，四点见！')).toBeVisible()

  await kiki.context.setOffline(true)
  await kiki.say('我可能晚十分钟')
  await expect(kiki.page.getByText('发送失败 · 点击重试')).toBeVisible()
  await kiki.context.setOffline(false)
  await kiki.page.getByText('发送失败 · 点击重试').click()
  await expect(chen.bubble('我可能晚十分钟')).toHaveCount(1)
  await expect(kiki.page.getByText('发送失败 · 点击重试')).toBeHidden()
  await expect(kiki.bubble('我可能晚十分钟')).toHaveCount(1)
})

test('who reads further up and answers at length sees the answer', async ({ browser }) => {
  const { page, say } = await onPhoneOf(browser, '13800000001')
  await openPage(page, '/pages/im/chat?user_id=2')
  const latest = page.locator('.bubble').last()
  await expect(latest).toBeInViewport()
  await page.mouse.move(180, 300)
  // While a thread opens, it goes to its end more than once.
  await expect(async () => {
    await page.mouse.wheel(0, -900)
    await expect(latest).not.toBeInViewport({ timeout: 1000 })
  }).toPass()
  await say('今天走了三圈，它还不想回家。'.repeat(8))
  await expect(latest).toBeInViewport({ ratio: 1 })
})

test('the text field stays where it is when emoji take the place of the keyboard', async ({ browser }) => {
  const { page } = await onPhoneOf(browser, '13800000001')
  await openPage(page, '/pages/im/chat?user_id=2')
  const field = page.getByPlaceholder('发消息…')
  const raiseKeyboard = (height: number, pageTop = 0) =>
    page.evaluate(
      view => {
        for (const [name, value] of Object.entries(view)) Object.defineProperty(visualViewport, name, { configurable: true, value })
        visualViewport!.dispatchEvent(new Event('resize'))
      },
      { height: page.viewportSize()!.height - height, pageTop },
    )
  const place = async () => (await field.boundingBox())!.y

  const low = await place()
  await field.click()
  await raiseKeyboard(380)
  await expect.poll(place).toBeLessThan(low - 300)
  const lifted = await place()
  // An iPhone may move the page up by itself.
  await raiseKeyboard(380, 200)
  await expect.poll(place).toBeCloseTo(lifted + 200, 0)
  await page.getByRole('button', { name: '表情' }).click()
  await raiseKeyboard(0)
  await expect(page.getByRole('button', { name: '😀' })).toBeVisible()
  expect(await place()).toBeCloseTo(lifted, 0)
  await page.getByRole('button', { name: '键盘' }).click()
  await raiseKeyboard(380)
  await expect(page.getByRole('button', { name: '😀' })).toBeHidden()
  expect(await place()).toBeCloseTo(lifted, 0)
})

test('the newest message stays above the text field when the keyboard makes the window smaller', async ({ browser }) => {
  const { page } = await onPhoneOf(browser, '13800000001')
  await openPage(page, '/pages/im/chat?user_id=2')
  const field = page.getByPlaceholder('发消息…')
  const latest = page.locator('.bubble').last()
  const gap = async () => {
    const [above, below] = [await latest.boundingBox(), await field.boundingBox()]
    return below!.y - above!.y - above!.height
  }
  await expect.poll(gap).toBeGreaterThan(0)
  await field.click()
  await page.setViewportSize({ width: 390, height: 500 })
  await expect(field).toBeInViewport()
  await expect.poll(gap).toBeGreaterThan(0)
})

test('an adoption enquiry waits for its answer, and a person can be blocked', async ({ browser }) => {
  const { page, say, bubble } = await onPhoneOf(browser)
  await openPage(page, '/pages/im/chat?user_id=10&adoption_post_id=1')
  await say('你好，它还在找家吗？')
  await expect(page.getByText(SIGNPOST)).toBeVisible()
  await expect(page.getByText(SIGNPOST)).toBeHidden()
  await say('几点方便？')
  await expect(bubble('几点方便？')).toBeVisible()

  await page.getByRole('button', { name: '会话菜单' }).click()
  await page.getByRole('button', { name: '拉黑对方' }).click()
  await page.getByRole('button', { name: '确认拉黑' }).click()
  await expect(page.locator('.page:not([inert])')).not.toHaveAttribute('data-page', 'pages/im/chat')
})
