import { expect, test } from '@playwright/test'

import { openPage, signIn } from './signed-in'

test('a post with photos, a topic and a poll reaches its community, and is talked about', async ({ page, browser }) => {
  await signIn(page, '13800000008')
  await openPage(page, '/pages/community/publish')
  await page.getByText('选择发布到的社区').click()
  await page.getByText('橘猫联盟').click()
  await page.getByRole('button', { name: /^(加入并发布|发布到该社区)$/ }).click()

  const text = `豆豆和邻居家的橘猫对视了十分钟 ${Date.now()}`
  await page.getByPlaceholder(/^分享你家宝贝的日常/).fill(text)
  await page.getByRole('button', { name: '添加照片' }).click()
  await page.getByRole('button', { name: '从相册选择' }).click()
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByRole('button', { name: '允许', exact: true }).click()
  for (const photo of ['照片 2', '照片 5']) await page.getByRole('button', { name: photo, exact: true }).click()
  await page.getByRole('dialog', { name: '照片' }).getByRole('button', { name: '完成' }).click()

  await page.getByRole('button', { name: '话题', exact: true }).click()
  await page.getByPlaceholder('搜索或自定义话题（可选）').fill('对视挑战')
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByRole('switch', { name: '添加投票' }).click()
  await page.getByPlaceholder('想问宠友什么？').fill('谁先眨眼？')
  await page.getByPlaceholder('选项 1').fill('豆豆')
  await page.getByPlaceholder('选项 2').fill('橘猫')
  await page.getByRole('button', { name: '发布', exact: true }).click()
  await expect(page.getByText('目前仅自己可见')).toBeVisible()
  await expect(page.getByText('#对视挑战')).toBeVisible()
  await expect(page.getByRole('button', { name: '第 2 张图片' })).toBeVisible()

  const reader = await (await browser.newContext()).newPage()
  await signIn(reader, '13800000002')
  await expect(async () => {
    await openPage(reader, '/pages/community/community-detail?id=3')
    await reader.getByText(text).click({ timeout: 2000, position: { x: 8, y: 8 } })
  }).toPass()
  const detail = reader.locator('[data-page="pages/community/detail"]')
  await detail.getByRole('button', { name: '橘猫', exact: true }).click()
  await expect(detail.getByText('1 人已投票')).toBeVisible()

  await reader.getByPlaceholder('写下你的想法...').pressSequentially('面包也想参加 @豆')
  await reader.getByRole('button', { name: '豆豆妈' }).last().click()
  await reader.getByRole('button', { name: '发送' }).click()
  const comment = reader.locator('article').filter({ hasText: '面包也想参加 @豆豆妈' }).last()
  await expect(comment).toContainText('审核中')
  await comment.getByRole('button', { name: '喜欢这条评论' }).click()
  await expect(comment.getByRole('button', { name: '喜欢这条评论' })).toHaveText('1')
  await comment.getByRole('button', { name: '回复' }).click()
  await reader.getByPlaceholder('回复 老陈...').fill('它已经在练习了')
  await reader.getByRole('dialog', { name: '回复' }).getByRole('button', { name: '发送' }).click()
  await expect(reader.getByText('老陈 回复 老陈')).toBeVisible()

  await comment.click({ button: 'right' })
  await reader.getByRole('button', { name: '删除' }).click()
  await reader.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(reader.getByText('面包也想参加')).toBeHidden()
  await expect(reader.getByText('它已经在练习了')).toBeHidden()
})

test('a diary entry from the quick sheet stands in the calendar', async ({ page }) => {
  await signIn(page, '13800000003')
  await openPage(page, '/pages/community/user-posts')
  await page.getByRole('button', { name: '写养宠分享' }).click()
  await page.getByPlaceholder(/^记录今天的状态/).fill('团团今天吃了三片叶子')
  await page.getByRole('button', { name: /^谁可以看/ }).click()
  await page.getByRole('button', { name: '仅自己可见' }).click()
  await page.getByRole('button', { name: '发布分享' }).click()
  await expect(page.getByText('日记已保存')).toBeVisible()

  await openPage(page, '/pages/community/diary')
  await expect(page.getByRole('button', { name: /，有日记$/, pressed: true })).toBeVisible()
  await expect(page.locator('article').getByText('团团今天吃了三片叶子')).toBeVisible()
})

test('a search leads to an author, who is followed', async ({ page }) => {
  await signIn(page, '13800000003')
  await openPage(page, '/pages/community/search')
  await page.getByPlaceholder(/^搜索养宠经验/).fill('修表')
  await page.getByRole('button', { name: '老街修表的' }).first().click()
  await page.getByRole('button', { name: '关注', exact: true }).click()
  await expect(page.getByText('关注成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '已关注' })).toBeVisible()
})
