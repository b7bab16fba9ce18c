import { expect, test, type Page } from '@playwright/test'

import { openPage, signIn, top } from './signed-in'

async function findProduct(page: Page, keyword: string, name: string) {
  await openPage(page, '/pages/mall/index')
  await page.getByRole('button', { name: '搜索商品' }).click()
  await page.getByPlaceholder('搜索商品').fill(keyword)
  await page.getByPlaceholder('搜索商品').press('Enter')
  await top(page).getByRole('button', { name }).click()
  await expect(page.getByRole('heading', { name, exact: true })).toBeVisible()
}

test('from a search to a paid order, its parcel and its review, with a coupon and a new address', async ({ page }) => {
  await signIn(page, '13800000002')
  await findProduct(page, '香波', '燕麦温和香波')
  await page.getByRole('button', { name: '加入购物车' }).click()
  await expect(page.getByText('请选择完整的商品规格')).toBeVisible()
  await page.getByRole('button', { name: '犬用 500ml' }).click()
  await page.getByRole('button', { name: '增加' }).click()
  await page.getByRole('button', { name: '立即购买' }).click()

  await page.getByRole('button', { name: /^收货地址/ }).click()
  await page.getByRole('button', { name: '添加地址' }).click()
  await page.getByPlaceholder('请输入收件人姓名').fill('老陈')
  await page.getByPlaceholder('请输入11位手机号').fill('13800000002')
  await page.getByRole('button', { name: '选择位置' }).click()
  await page.getByRole('button', { name: '浙江省', exact: true }).click()
  await page.getByRole('button', { name: '宁波市' }).click()
  await page.getByRole('button', { name: '海曙区' }).click()
  await page.getByPlaceholder('搜索区内地点（默认：小区）').fill('大厦')
  await page.getByRole('button', { name: /梧桐大厦/ }).click()
  await page.getByRole('textbox', { name: '详细地址' }).fill('3 楼')
  await page.getByRole('switch', { name: '设为默认地址' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('button', { name: /^收货地址.*海曙区梧桐大厦3 楼/ })).toBeAttached()
  await page.getByRole('button', { name: '关闭' }).click()

  await page.getByRole('button', { name: /^优惠券/ }).click()
  await page.getByRole('button', { name: /新人见面礼/ }).click()
  await expect(page.getByText('合计：¥106.00')).toBeVisible()
  await page.getByRole('button', { name: '提交订单' }).click()
  await page.getByRole('button', { name: '立即支付' }).click()
  await page.getByRole('button', { name: '取消支付' }).click()
  await expect(page.getByText('支付已取消')).toBeVisible()

  // Later, from the list.
  await openPage(page, '/pages/mall/order-list')
  await page.getByRole('button', { name: '立即支付' }).click()
  await expect(page.getByText('支付剩余时间')).toBeVisible()
  await top(page).getByRole('button', { name: '立即支付' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await page.getByRole('button', { name: '查看订单' }).click()
  await expect(page.getByText('商家正在准备您的商品，请耐心等待')).toBeVisible()
})

test('a parcel arrives, is confirmed and reviewed', async ({ page }) => {
  await signIn(page, '13800000002')
  await openPage(page, '/pages/mall/order-list?status=delivered')
  await page.getByRole('button', { name: '查看物流' }).last().click()
  await expect(top(page).getByText('已签收，感谢使用').first()).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '确认收货' }).last().click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page)).toHaveAttribute('data-page', 'pages/mall/order-review')
  await page.getByRole('button', { name: '4 星' }).click()
  await page.getByPlaceholder('分享您的使用体验').fill('面包两周吃完了一袋')
  await page.getByRole('button', { name: '物流及时' }).click()
  await page.getByRole('button', { name: '提交评价' }).click()
  await expect(page.getByText('评价成功')).toBeVisible()
  await openPage(page, '/pages/mall/product-detail?id=102')
  await page.getByRole('tab', { name: '用户评价' }).click()
  await expect(page.getByText('面包两周吃完了一袋')).toBeVisible()
})

test('becomes a member on Android, and hears elsewhere where to go', async ({ page }) => {
  await signIn(page, '13800000008')
  await openPage(page, '/pages/vip/index')
  await page.getByRole('radio', { name: /月卡/ }).click()
  await page.getByRole('button', { name: '立即开通 · ¥15 / 月' }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await page.getByRole('button', { name: '立即支付' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await expect(page.getByText('已开通 月卡会员')).toBeVisible()

  await page.goto('about:blank')
  await page.goto('/?phone=harmony#/pages/vip/index')
  await expect(page.getByText('请前往安卓App、苹果App查看开通')).toBeVisible()
})

test('a description from outside shows its text and pictures, and runs nothing', async ({ page }) => {
  const detail =
    '<p onclick="x()" style="position:fixed">好粮<script>document.title = "run"</script><a href="https://elsewhere.cn">看这里</a></p><img src="https://a.cn/1.jpg" onerror="document.title = \'run\'"><img src="data:image/svg+xml,x"><iframe src="https://a.cn"></iframe>'
  const product = { id: 1, name: '粮', price: 1, stock: 1, detail }
  const picture = { contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" />' }
  await page.route('https://a.cn/*', route => route.fulfill(picture))
  await page.route('**/api/products/1', route => route.fulfill({ json: { status: 'success', data: { product } } }))
  await openPage(page, '/pages/mall/product-detail?id=1')
  await expect(page.locator('.rich')).toHaveText('好粮看这里')
  expect(await page.locator('.rich').innerHTML()).toBe('<p>好粮看这里</p><img src="https://a.cn/1.jpg">')
  expect(await page.title()).not.toBe('run')
})
