import { expect, test } from '@playwright/test'

test('the app opens on a simulated phone', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Pawlyra' })).toBeVisible()
})
