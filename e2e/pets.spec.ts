import { expect, test } from '@playwright/test'

import { openPage, signIn, signUp } from './signed-in'

test('a pet joins, fills its album and gets a second carer', async ({ page, browser }) => {
  await signUp(page)
  await openPage(page, '/pages/pet/index')
  await page.getByRole('button', { name: '添加宠物' }).first().click()

  await page.getByRole('button', { name: '添加照片' }).click()
  await page.getByRole('button', { name: '从相册选择' }).click()
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByRole('button', { name: '允许', exact: true }).click()
  await page.getByRole('button', { name: '照片 2', exact: true }).click()
  await page.getByRole('button', { name: '完成' }).click()

  await page.getByRole('button', { name: '猫猫' }).click()
  await page.getByPlaceholder('给它起个名字').fill('泡芙')
  await page.getByRole('button', { name: /^品种/ }).click()
  await page.getByPlaceholder('搜索或添加品种').fill('英国短毛猫')
  await page.getByRole('button', { name: '添加/匹配“英国短毛猫”' }).click()
  await expect(page.getByRole('button', { name: /^品种/ })).toContainText('英短')
  await page.getByRole('button', { name: /^生日/ }).click()
  await page.getByRole('button', { name: '2022 年' }).click()
  await page.getByRole('button', { name: '只记得年份' }).click()
  await page.getByRole('button', { name: '保存档案' }).click()

  const pet = page.getByRole('listitem').filter({ hasText: '泡芙' })
  await expect(pet).toContainText('英短')
  await pet.getByRole('button', { name: '泡芙的更多操作' }).click()
  await page.getByRole('button', { name: '宠物相册' }).click()

  await page.getByRole('button', { name: '上传照片' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '泡芙' }).click()
  await page.getByRole('button', { name: '选择照片' }).click()
  await page.getByRole('button', { name: '从相册选择' }).click()
  for (const photo of ['照片 1', '照片 4', '照片 6']) await page.getByRole('button', { name: photo, exact: true }).click()
  await page.getByRole('dialog', { name: '照片' }).getByRole('button', { name: '完成' }).click()
  await page.getByRole('button', { name: '保存到相册（3 张）' }).click()
  await expect(page.getByText('已保存到相册')).toBeVisible()
  await expect(page.getByRole('button', { name: '全部 3' })).toBeVisible()

  await page.getByRole('button', { name: '查看照片' }).first().click()
  await page.getByRole('button', { name: '删除照片' }).click()
  await page.getByRole('button', { name: '确认删除' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('button', { name: '全部 2' })).toBeVisible()
  await page.goBack()

  await pet.getByRole('button', { name: '泡芙的更多操作' }).click()
  await page.getByRole('button', { name: '协作管理' }).click()
  const friend = await (await browser.newContext()).newPage()
  await page.getByPlaceholder('输入手机号或用户ID').fill(await signUp(friend))
  await page.getByRole('button', { name: '匹配好友' }).click()
  const sent = page.waitForResponse(/\/invitations$/)
  await page.getByRole('button', { name: '发送站内信邀请' }).click()
  const { data } = (await (await sent).json()) as { data: { invitation: { code: string } } }
  await expect(page.getByText('待接受邀请')).toBeVisible()

  await openPage(friend, `/pages/pet/invite-accept?code=${data.invitation.code}`)
  await friend.getByRole('button', { name: '加入共同记录' }).click()
  await expect(friend.getByText('欢迎加入共同记录')).toBeVisible()
  await openPage(friend, '/pages/pet/index')
  await expect(friend.getByRole('listitem').filter({ hasText: '泡芙' })).toContainText('共同记录')
})

test('an album of thousands scrolls on, and stays where it was', async ({ page }) => {
  await signIn(page, '13800000003')
  await openPage(page, '/pages/pet/album')
  const photos = page.getByRole('button', { name: /^(查看|选择)照片/ })
  await photos.first().waitFor()
  const scroller = page.locator('[data-page="pages/pet/album"] .page__scroller')
  const place = () => scroller.evaluate(({ scrollTop }) => scrollTop)
  await expect(async () => {
    await scroller.evaluate(element => (element.scrollTop = element.scrollHeight))
    expect(await place()).toBeGreaterThan(20_000)
  }).toPass({ intervals: [100] })
  expect(await photos.count()).toBeLessThan(100)

  await photos.nth(12).hover()
  // A list that has just been scrolled takes no touch yet.
  await expect(photos.nth(12)).toHaveCSS('pointer-events', 'auto')
  await page.mouse.down()
  await expect(page.getByRole('heading', { name: '已选 1 张' })).toBeVisible()
  await page.mouse.up()
  await photos.and(page.getByLabel('第 1 张')).click()
  await expect(page.getByRole('heading', { name: '宠物相册' })).toBeVisible()

  await photos.nth(12).hover()
  const before = await place()
  await page.mouse.down()
  await page.mouse.up()
  await expect(page.getByRole('group', { name: /^第 \d{3} 张/ })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '宠物相册' })).toBeVisible()
  expect(await place()).toBe(before)
})
