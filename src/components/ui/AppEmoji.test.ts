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
