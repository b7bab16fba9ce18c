import { expect, it } from 'vitest'

import { hideSecrets } from './secrets'

it.each([
  ['GET /a?token=hush&id=1', 'GET /a?token=*&id=1'],
  ['token=hush', 'token=*'],
  ['refreshToken: hush, id: 1', 'refreshToken: *, id: 1'],
  ['Authorization: Bearer hush', 'Authorization: * *'],
  ['{"password":"two words","id":1}', '{"password":"*","id":1}'],
  [JSON.stringify({ body: JSON.stringify({ token: 'hush', id: 1 }) }), String.raw`{"body":"{\"token\":\"*\",\"id\":1}"}`],
  [
    `/pages/web/trusted?url=${encodeURIComponent('https://a.example/?token=hush&id=1')}`,
    '/pages/web/trusted?url=https%3A%2F%2Fa.example%2F%3Ftoken%3D*%26id%3D1',
  ],
  ['refreshToken: "hush", id: 1', 'refreshToken: "*", id: 1'],
  ["{ token: 'hush', id: 1 }", "{ token: '*', id: 1 }"],
  [JSON.stringify({ password: 'a"b c', id: 1 }), '{"password":"*","id":1}'],
  ['Authorization: Basic hush', 'Authorization: * *'],
  [encodeURIComponent(encodeURIComponent('/a?token=hush&id=1')), '%252Fa%253Ftoken%253D*%2526id%253D1'],
  ['/join?invite_code=hush', '/join?invite_code=*'],
  ['the design = good, code 5', 'the design = good, code 5'],
])('hides what is secret in %s', (text, hidden) => expect(hideSecrets(text)).toBe(hidden))
