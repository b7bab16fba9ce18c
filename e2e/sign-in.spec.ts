import { expect, test, type Page } from '@playwright/test'

import { top } from './signed-in'

/** Where the gap is, as somebody who looks at the picture knows. */
async function lookForGap(page: Page): Promise<number> {
  const picture = await page.getByAltText('有缺口的图片').getAttribute('src')
  const [, left] = /id="gap" transform="translate\(([\d.]+)/.exec(Buffer.from(picture!.split(',')[1]!, 'base64').toString())!
  const { width } = (await page.getByAltText('有缺口的图片').boundingBox())!
  return (Number(left) / 670) * width
}

async function dragPieceTo(page: Page, left: number) {
  const knob = (await page.getByRole('slider').boundingBox())!
  const [x, y] = [knob.x + knob.width / 2, knob.y + knob.height / 2]
  const piece = page.getByAltText('拼图块')
  const start = (await piece.boundingBox())!.x
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + left / 2, y + 3, { steps: 8 })
  const moved = (await piece.boundingBox())!.x - start
  await page.mouse.move(x + (left / 2) * (left / moved), y, { steps: 8 })
  await page.mouse.up()
}

test('someone new signs in by text message, solves the puzzle, and is still signed in after a restart', async ({ page }) => {
  await page.goto('/?phone=android#/pages/login/index')
  await page.getByLabel('手机号').fill('138 0000 0002')
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await dragPieceTo(page, await lookForGap(page))
  await page.getByRole('button', { name: '信息' }).click()
  await expect(page.getByLabel('验证码')).toHaveValue('246810')
  await page.getByRole('button', { name: '完成登录' }).click()
  await expect(top(page, 'pages/index/index')).toContainText('老陈')

  await page.goto('/?phone=android')
  await expect(top(page, 'pages/index/index')).toContainText('老陈')
})
