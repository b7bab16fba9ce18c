import { expect, it } from 'vitest'
import { h } from 'vue'

import { staticFile } from '../../../assets/plugin'
import { showPage } from '../../../test/show-page'
import AppEmoji from './AppEmoji.vue'

it('shows known emoji as pictures that exist, and leaves the rest of the text', async () => {
  const page = await showPage({ render: () => h(AppEmoji, { text: '🐶🐾 剪毛 ✂️ 恐龙 🦖' }) })
  const pictures = [...page.find('span')!.querySelectorAll('img')]
  expect(pictures.map(picture => picture.alt)).toEqual(['🐶', '🐾', '✂️'])
  for (const picture of pictures) expect(staticFile(picture.getAttribute('src')!)).not.toBeNull()
  expect(page.text()).toBe(' 剪毛  恐龙 🦖')
})

it.each([
  ['👍🏻👍', ['👍'], '👍🏻'],
  ['❤️‍🔥❤️🔥', ['❤️', '🔥'], '❤️‍🔥'],
  ['🐈🐈‍⬛🐈', ['🐈', '🐈'], '🐈‍⬛'],
  ['🏳️‍🌈 👩🏽‍⚖️ 😶‍🌫️', [], '🏳️‍🌈 👩🏽‍⚖️ 😶‍🌫️'],
])('leaves a sign that holds another to the phone: %s', async (text, pictures, rest) => {
  const page = await showPage({ render: () => h(AppEmoji, { text }) })
  expect([...page.find('span')!.querySelectorAll('img')].map(({ alt }) => alt)).toEqual(pictures)
  expect(page.text()).toBe(rest)
})

it('draws no pictures in a text of thousands of characters', async () => {
  const page = await showPage({ render: () => h(AppEmoji, { text: '🐶'.repeat(2501) }) })
  expect(page.find('img')).toBeNull()
})
