import { randomInt } from 'node:crypto'

import { expect, type Page } from '@playwright/test'

/** The page that the user sees; with a route only once it is that one. */
export const top = (page: Page, route?: string) =>
  page.locator(`.page:not([inert], .page--covered)${route ? `[data-page="${route}"]` : ''}`)

/** Signs a sample user in by password, as a person would, and ends on the home page. */
export async function signIn(page: Page, phone: string, address = '/') {
  await page.goto(`${address}#/pages/login/account`)
  await page.getByPlaceholder('请输入账号ID或手机号').fill(phone)
  await page.getByPlaceholder('请输入密码').fill('pawlyra123')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(top(page, 'pages/index/index')).toBeVisible()
}

/** Signs up somebody new, for a road that leaves behind what it couldn't run over again. Answers their phone number. */
export async function signUp(page: Page) {
  const phone = `139${randomInt(10_000_000, 100_000_000)}`
  await page.goto('/#/pages/login/index')
  await page.getByLabel('手机号').fill(phone)
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await page.getByRole('button', { name: '信息' }).click()
  await page.getByRole('button', { name: '完成登录' }).click()
  await expect(top(page, 'pages/index/index')).toBeVisible()
  return phone
}

/** Opens a page by its address, as after a reload. */
export async function openPage(page: Page, address: string) {
  await page.goto('about:blank')
  await page.goto(`/#${address}`)
}
