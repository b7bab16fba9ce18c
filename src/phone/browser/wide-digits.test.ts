import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('takes digits at full width for plain ones where a number is typed, and nowhere else', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record' })
  await app.type('请输入当前体重', '５。８')
  await app.type('备注', '５。８')
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/weights')[0]?.body).toMatchObject({ weight: 5.8, note: '５。８' })
})

it('takes a comma for the point where a keyboard has no other, and no marks that a copied number brings', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record' })
  const field = app.find('请输入当前体重', 'input') as HTMLInputElement
  const enter = (value: string, event: Event) => {
    field.value = value
    field.dispatchEvent(event)
    return field.value
  }
  const type = (data: string) => new InputEvent('input', { bubbles: true, data })
  const paste = (data: string) => new InputEvent('input', { bubbles: true, data, inputType: 'insertFromPaste' })
  const compose = (data: string) => Object.assign(new Event('compositionend', { bubbles: true }), { data })
  expect([
    enter('5,', type(',')),
    enter('1,200', paste('1,200')),
    enter('1,200', type('1,200')),
    enter('12,5', paste('12,5')),
    enter('0,125', type('0,125')),
    enter('\u202d5.8\u202c', paste('\u202d5.8\u202c')),
    enter('12，5', compose('12，5')),
  ]).toEqual(['5.', '1,200', '1,200', '12.5', '0.125', '5.8', '12.5'])
})

it('takes them so for the number to call back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/opinion-box' })
  await app.tap('希望得到客服的跟进支持？')
  await app.type('请输入可联系到您的手机号码', '１３９')
  expect((app.find('请输入可联系到您的手机号码', 'input') as HTMLInputElement).value).toBe('139')
})

it('tells nobody of digits that the keyboard still composes', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/address/edit' })
  const field = app.find('请输入11位手机号', 'input') as HTMLInputElement
  field.value = '１３８'
  field.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
  const composing = field.value
  field.dispatchEvent(new Event('compositionend', { bubbles: true }))
  expect([composing, field.value]).toEqual(['１３８', '138'])
})
