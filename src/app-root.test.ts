import { expect, it } from 'vitest'

import { startApp } from '../test/start-app'

interface Batch {
  events: { eventName: string; pagePath: string }[]
}

it('records how the app comes and goes, and the pages in between', async () => {
  const app = await startApp({ open: '/pages/login/index' })
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  raiseVisibility(false)
  await app.wait(3000)
  raiseVisibility(true)
  await app.wait(5000)
  const events = app.requests('POST', '/analytics/events').flatMap(({ body }) => (body as Batch).events)
  expect(events.map(({ eventName }) => eventName).join(' ')).toBe('app_launch app_show page_view page_leave app_hide app_show page_view')
})

it('keeps an invitation until somebody signs in with it', async () => {
  const { phone, settle } = await startApp({ launch: 'invite_code=friend-7', open: '/pages/login/index' })
  expect(phone.storage.get('invite_code')).toBe('friend-7')
  phone.storage.remove('invite_code')
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  raiseVisibility(true)
  await settle()
  expect(phone.storage.get('invite_code')).toBeUndefined()
})

it('hands in what Apple was paid for as soon as its buyer signs in, and again whenever the app comes back', async () => {
  const app = await startApp({
    phone: 'ios',
    open: '/pages/about/index',
    answers: { 'POST /vip/orders/apple/verify': () => new Error('offline') },
  })
  const receipt = { transactionId: 't1' }
  app.phone.storage.set('vip_apple_receipt:2', { receipt })
  await app.signInAnew('13800000002')
  const handedIn = () => app.requests('POST', '/vip/orders/apple/verify').map(({ body }) => body)
  expect(handedIn()).toEqual([receipt])
  app.answer('POST /vip/orders/apple/verify', () => ({}))
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  for (const _ of ['once', 'twice']) {
    raiseVisibility(true)
    await app.settle()
  }
  expect(handedIn()).toEqual([receipt, receipt])
})

it('reports what no page caught', async () => {
  const app = await startApp({ open: '/pages/login/index' })
  const { raiseAppError } = await import('@/phone/browser/lifecycle')
  raiseAppError(new Error('lost'))
  await app.settle()
  expect(app.requests('POST', '/app/error-report').map(({ body }) => body)).toMatchObject([{ type: 'app.onError', message: 'lost' }])
})
