import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it.each([
  ['adds one more to a quantity that came as a text', { quantity: '2', stock: '9' }, '增加', [{ quantity: 3 }]],
  ['goes down at once to what is left', { quantity: 5, stock: 2 }, '减少', [{ quantity: 2 }]],
  ['changes nothing of what is sold out', { quantity: 5, stock: 0 }, '减少', []],
])('%s', async (_, { quantity, stock }, button, sent) => {
  const row = { id: 1, quantity, product: { id: 103, name: '猫砂', price: '12.50', stock } }
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart', answers: { 'GET /cart': () => ({ cartItems: [row] }) } })
  await app.tap(button)
  expect(app.requests('PUT', '/cart/1').map(({ body }) => body)).toEqual(sent)
})

it('takes nobody to the order page while a quantity is on its way', async () => {
  const row = { id: 1, quantity: 1, product: { id: 103, name: '猫砂', price: '12.50', stock: 9 } }
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart', answers: { 'GET /cart': () => ({ cartItems: [row] }) } })
  let arrive = () => {}
  app.answer('PUT /cart/*', () => new Promise(resolve => (arrive = () => resolve({}))))
  await app.tap('全选')
  await app.tap('增加')
  app.find('结算(1)', 'button').click()
  await app.settle()
  expect(app.route()).toBe('pages/mall/cart')
  arrive()
  await app.settle()
  await app.tap('结算(1)')
  expect(app.route()).toBe('pages/mall/order-confirm')
})

it('opens one order page however often the cart is checked out', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  await app.tap('全选')
  const button = app.find('结算(4)', 'button')
  button.click()
  button.click()
  await app.settle()
  expect([app.route(), app.modules.phone.openPages().length]).toEqual(['pages/mall/order-confirm', 2])
})
