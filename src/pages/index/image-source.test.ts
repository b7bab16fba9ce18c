import { expect, it } from 'vitest'

import { cleanImageSource } from './image-source'

const data = 'aB3+/'.repeat(20)

it.each([
  [' https://a.b/c.png ', 'https://a.b/c.png'],
  ['/uploads/1.png', '/uploads/1.png'],
  [`${data}\r\n${data}==`, `data:image/png;base64,${data}${data}==`],
  ['avatar.png', 'default'],
  [`${data}.`, 'default'],
  ['javascript:alert(1)', 'default'],
  [undefined, 'default'],
])('shows an avatar kept as %j as %j', (value, source) => {
  expect(cleanImageSource(value, 'default')).toBe(source)
})
