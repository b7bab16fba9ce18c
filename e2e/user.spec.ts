import { expect, test, type Page } from '@playwright/test'

import { openPage, signIn, signUp, top } from './signed-in'

const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()

test('opening the app checks in; a piece is learnt, a brand rated and talked about', async ({ page }) => {
  await signUp(page)
  await tap(page, '我知道了')
  await page.getByRole('button', { name: '发现' }).click()
  await expect(page.getByRole('button', { name: /连续登录/ })).toContainText('今日已签到')
  await page.getByRole('button', { name: /今日宠物知识/ }).click()
  await tap(page, '我已读完，完成学习')
  await expect(page.getByRole('button', { name: /今日宠物知识/ })).toContainText('已学习')

  await tap(page, '山野猫粮')
  const brand = top(page, 'pages/activity/food-brand-detail')
  await expect(brand).toContainText('评分后查看社区评分')
  await tap(page, '我要评分')
  await tap(page, '4 分')
  const taste = `舔完又舔碗边 ${Date.now()}`
  await page.getByPlaceholder(/^说说你家宝贝吃这款的体验/).fill(taste)
  await tap(page, '提交评分')
  await expect(brand).toContainText('修改我的评分')

  const reply = `第二碗也没剩 ${Date.now()}`
  await page.getByRole('article').filter({ hasText: taste }).getByRole('button', { name: '回复' }).click()
  await page.getByPlaceholder(/^回复 宠友/).fill(reply)
  await tap(page, '发送')
  await expect(page.getByRole('article').filter({ hasText: reply })).toBeVisible()
})

test('a new picture and a new name show at once on the own page', async ({ page }) => {
  await signUp(page)
  await tap(page, '我知道了')
  await page.getByRole('button', { name: '我的', exact: true }).click()
  // The membership lies in the middle of the card.
  await page.getByRole('button', { name: /^宠友\d{4}$/ }).click({ position: { x: 40, y: 40 } })
  await tap(page, '编辑资料')
  await page.getByRole('button', { name: '点击更换头像' }).click()
  await tap(page, '选择照片')
  await tap(page, '从相册选择')
  await tap(page, '继续')
  await tap(page, '允许')
  await tap(page, '照片 3')
  await tap(page, '完成')
  await page.getByPlaceholder('请输入昵称').fill('豆花 <b>&</b> 油条')
  await tap(page, '保存资料')

  const home = top(page, 'pages/user/profile-edit')
  await expect(home).toContainText('豆花 <b>&</b> 油条')
  await expect(home.getByRole('button', { name: '更换头像' }).locator('img').first()).toHaveAttribute('src', /\/uploads?\//)
})

test('a photo from the computer says nothing of where it was taken, and what is no photo is refused', async ({ page }) => {
  await signUp(page)
  await openPage(page, '/pages/user/profile-edit')
  await tap(page, '更换头像')
  await tap(page, '选择照片')
  await tap(page, '从相册选择')
  await tap(page, '继续')
  await tap(page, '允许')
  const choose = async (name: string, buffer: Buffer) => {
    const chooser = page.waitForEvent('filechooser')
    await tap(page, '从电脑选择…')
    await (await chooser).setFiles({ name, mimeType: 'image/jpeg', buffer })
  }
  await choose('cat.jpg', Buffer.from('no picture'))
  await expect(page.getByText('1 张照片无法读取')).toBeVisible()

  const drawn = await page.evaluate(() => document.createElement('canvas').toDataURL('image/jpeg'))
  const place = Buffer.from('\xff\xe1\x00\x12Exif\0\0GPS 31.2N', 'latin1')
  const photo = Buffer.from(drawn.split(',')[1]!, 'base64')
  await tap(page, '更换头像')
  await tap(page, '选择照片')
  await tap(page, '从相册选择')
  await choose('cat.jpg', Buffer.concat([photo.subarray(0, 2), place, photo.subarray(2)]))
  const shown = page.getByRole('button', { name: '更换头像' }).locator('img').first()
  await expect(shown).toHaveAttribute('src', /\/uploads?\//)
  const picture = await (await page.request.get((await shown.getAttribute('src'))!)).body()
  expect([picture.includes('JFIF'), picture.includes('GPS')]).toEqual([true, false])
})

test('two accounts share a phone, and one of them signs out', async ({ page }) => {
  await signIn(page, '13800000004')
  await openPage(page, '/pages/setting/index')
  await tap(page, '切换账号')
  await tap(page, '添加其他账号')
  await tap(page, '使用账号密码登录')
  await page.getByPlaceholder('请输入账号ID或手机号').fill('13800000007')
  await page.getByPlaceholder('请输入密码').fill('pawlyra123')
  await tap(page, '登录')

  const accounts = page.getByRole('dialog')
  await expect(accounts).toContainText('阿泽医生')
  await expect(accounts).toContainText('林间有只猫')
  await accounts.getByRole('button', { name: '切换', exact: true }).click()
  await expect(top(page, 'pages/index/index')).toContainText('林间有只猫')

  await openPage(page, '/pages/setting/index')
  await tap(page, '退出登录')
  await tap(page, '确定')
  await expect(top(page, 'pages/index/index')).toContainText('登录后同步服务与提醒')
})

test('two tabs are two phones, also after a reload', async ({ context }) => {
  const tabs = [await context.newPage(), await context.newPage()]
  const people = ['林间有只猫', '阿泽医生']
  await signIn(tabs[0]!, '13800000004')
  await signIn(tabs[1]!, '13800000007')
  for (const [index, tab] of tabs.entries()) {
    await tab.reload()
    await expect(top(tab, 'pages/index/index')).toContainText(people[index]!)
  }
})

test('a first password, a sign-in with it, and a farewell', async ({ page }) => {
  const phone = await signUp(page)
  await openPage(page, '/pages/setting/account-security')
  await page.getByRole('button', { name: /^设置登录密码/ }).click()
  await page.getByPlaceholder('请输入新密码').fill('doujiang 6!')
  await page.getByPlaceholder('再次输入新密码').fill('doujiang 6!')
  await tap(page, '保存密码')
  await expect(top(page, 'pages/login/index')).toBeVisible()

  await tap(page, '使用账号密码登录')
  await page.getByPlaceholder('请输入账号ID或手机号').fill(phone)
  await page.getByPlaceholder('请输入密码').fill('doujiang 6!')
  await tap(page, '登录')
  await expect(top(page, 'pages/index/index')).toContainText('宠友')

  await openPage(page, '/pages/setting/account-delete')
  await tap(page, '获取验证码')
  await page.getByRole('button', { name: '信息' }).click()
  await tap(page, '确认注销')
  await tap(page, '立即注销')
  await expect(top(page, 'pages/index/index')).toContainText('登录后同步服务与提醒')
})

test('a card, a face and a name are verified', async ({ page }) => {
  await signUp(page)
  await openPage(page, '/pages/verification/index')
  const choose = async (side: string, photo: string) => {
    await page.getByRole('button', { name: side }).click()
    await tap(page, '从相册选择')
    if (photo === '照片 1') {
      await tap(page, '继续')
      await tap(page, '允许')
    }
    await tap(page, photo)
    await tap(page, '完成')
  }
  await choose('身份证正面', '照片 1')
  await choose('身份证背面', '照片 2')
  await tap(page, '核对无误，进入人脸认证')
  await page.frameLocator('iframe').getByRole('button', { name: '模拟核验通过' }).click()
  await expect(top(page, 'pages/verification/index')).toContainText('实名认证已完成')
})
