import { expect, test } from '@playwright/test'

import { openPage, signIn } from './signed-in'

const AMY = '13800000001'

test('a weight changes the hub, the history and the chart', async ({ page }) => {
  await signIn(page, AMY)
  await openPage(page, '/pages/weight/index')
  await page.getByRole('button', { name: /^体重记录/ }).click()
  const chart = page.locator('canvas')
  await expect(chart).toBeVisible()
  const before = await chart.screenshot()

  await page.getByRole('button', { name: '记录体重' }).click()
  await page.getByPlaceholder('请输入当前体重').fill('5.35')
  await page.getByRole('button', { name: '保存记录' }).click()
  await expect(page.getByText('在健康区间')).toBeVisible()
  await expect(async () => expect(await chart.screenshot()).not.toEqual(before)).toPass()

  const { x, y, width } = (await chart.boundingBox())!
  await expect(async () => {
    for (const down of [90, 120, 150, 180]) {
      await page.touchscreen.tap(x + width - 34, y + down)
      if (await page.getByText('5.35', { exact: true }).and(page.locator('.chart *')).isVisible()) return
    }
    throw new Error('the last point tells no value')
  }).toPass()

  await page.goBack()
  await expect(page.getByRole('button', { name: /^体重记录.*5\.35kg/ })).toBeVisible()
})

test('a vaccination in three steps brings its next day into the book', async ({ page }) => {
  await signIn(page, AMY)
  await openPage(page, '/pages/weight/vaccine/index')
  await page.getByRole('button', { name: '小灰', exact: true }).click()
  await page.getByRole('button', { name: '＋ 为小灰记录疫苗' }).click()
  await page.getByRole('button', { name: /^推荐计划/ }).click()
  await page.getByRole('button', { name: '狂犬疫苗' }).click()
  await page.getByRole('button', { name: '下一步' }).click()
  await page.getByRole('button', { name: '一键使用推荐时间' }).click()
  await page.getByRole('button', { name: '下一步' }).click()
  await page.getByRole('button', { name: '保存记录' }).click()
  await page.getByRole('button', { name: '我知道了' }).click()
  const card = page.getByRole('article').filter({ hasText: '狂犬疫苗' })
  const nextYear = new Date(Date.now() + 365 * 86_400_000).toLocaleDateString('sv', { timeZone: 'Asia/Shanghai' })
  await expect(card).toContainText(`下次时间${nextYear}`)
  await expect(card).toContainText('提醒开启')
})

test('a bill can be had back for a while, and then is gone', async ({ page }) => {
  await signIn(page, AMY)
  await openPage(page, '/pages/weight/bill-record')
  const note = `新水碗 ${Date.now() % 10_000}`
  await page.getByLabel('金额').fill('45.5')
  await page.getByRole('button', { name: '装备' }).click()
  await page.getByLabel('备注').fill(note)
  await page.getByRole('button', { name: '保存这笔' }).click()
  await page.getByRole('button', { name: '账单', exact: true }).click()

  const bill = page.getByRole('button', { name: new RegExp(`^${note}`) })
  const swipeAway = async () => {
    const { x, y, width } = (await bill.boundingBox())!
    await page.mouse.move(x + width * 0.7, y + 20)
    await page.mouse.down()
    await page.mouse.move(x + width * 0.3, y + 22, { steps: 8 })
    await page.mouse.up()
    await page.getByRole('button', { name: `删除${note}` }).click()
  }
  await swipeAway()
  await expect(bill).toBeHidden()
  await page.getByRole('button', { name: '撤销' }).click()
  await expect(bill).toBeVisible()

  const deleted = page.waitForResponse(response => response.request().method() === 'DELETE')
  await swipeAway()
  expect((await deleted).ok()).toBe(true)
  await openPage(page, '/pages/weight/bill-list')
  await page.getByRole('button', { name: '账单', exact: true }).click()
  await expect(page.getByText('共记录')).toBeVisible()
  await expect(bill).toBeHidden()
})

test('a schedule item is noted down and ticked off; the weekly one stands on its days', async ({ page }) => {
  await signIn(page, AMY)
  await openPage(page, '/pages/weight/reminder-list')
  await page.getByRole('button', { name: '下个月' }).click()
  const weekly = page.locator('[data-day]').filter({ hasText: '和老陈' })
  await expect(weekly.first()).toBeVisible()
  const days = await weekly.evaluateAll(cells => cells.map(cell => new Date((cell as HTMLElement).dataset.day!).getUTCDay()))
  expect([days.length >= 4, new Set(days)]).toEqual([true, new Set([6])])

  await page.getByRole('button', { name: '回到今天' }).click()
  await page.getByRole('button', { name: '新建日程' }).click()
  const title = `剪指甲 ${Date.now() % 10_000}`
  await page.getByLabel('日程标题').fill(title)
  await page.getByRole('switch', { name: '提醒' }).click()
  await page.getByRole('button', { name: '提前5分' }).click()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await page.getByRole('button', { name: '稍后' }).click()
  await page.locator('.cell--today').click()
  await page.getByRole('checkbox', { name: `完成${title}` }).click()
  await expect(page.getByRole('checkbox', { name: `完成${title}` })).toBeChecked()
})
