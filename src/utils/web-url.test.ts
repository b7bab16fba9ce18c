import { expect, it } from 'vitest'

import { mergeUrlQueryParams, validateHttpUrl, validateTrustedWebUrl } from './web-url'

/** The address that would be opened, else why not: inside the app, and for the sites of others. */
const addresses: [given: string, trusted: string, any: string][] = [
  [' https://WWW.Pawlyra.example/a?b=1#c ', 'https://www.pawlyra.example/a?b=1#c', 'https://www.pawlyra.example/a?b=1#c'],
  ['https://pawlyra.example', 'https://pawlyra.example/', 'https://pawlyra.example/'],
  ['https://deep.down.pawlyra.example:8443/x', 'https://deep.down.pawlyra.example:8443/x', 'https://deep.down.pawlyra.example:8443/x'],
  ['https://pawlyra.example/用户?to=https://evil.example', 'https://pawlyra.example/%E7%94%A8%E6%88%B7?to=https://evil.example', 'ok'],

  ['https://evil.example\\.pawlyra.example/', 'invalid', 'invalid'],
  ['https://evil.example\\@www.pawlyra.example/', 'credentials', 'invalid'],
  ['https://www.pawlyra.example\\@evil.example/', 'credentials', 'invalid'],
  ['https://evil.example%2f.pawlyra.example/', 'invalid', 'invalid'],
  ['https://evil.example\t.pawlyra.example/', 'invalid', 'invalid'],
  ['https://evil.example／.pawlyra.example/', 'invalid', 'invalid'],
  ['https://evil.example;.pawlyra.example/', 'invalid', 'invalid'],
  ['https://[www.pawlyra.example]/', 'invalid', 'invalid'],
  ['https://user:secret@www.pawlyra.example/', 'credentials', 'ok'],

  ['https://pawlyra.example.evil.example/', 'host', 'ok'],
  ['https://notpawlyra.example/', 'host', 'ok'],
  ['https://evil.example/?www.pawlyra.example', 'host', 'ok'],
  ['https://evil.example#.pawlyra.example', 'host', 'ok'],
  ['https://127.0.0.1/', 'ip', 'ok'],
  ['https://0x7f.1/', 'host', 'invalid'],
  ['https://[::1]:80/', 'ip', 'ok'],
  ['https://pawlyra.localhost/', 'localhost', 'ok'],
  ['http://www.pawlyra.example/', 'protocol', 'ok'],
  ['javascript://www.pawlyra.example/%0aalert(1)', 'protocol', 'protocol'],
  ['javascript:alert(1)', 'invalid', 'invalid'],
  ['//www.pawlyra.example/', 'invalid', 'invalid'],
  ['https://www.pawlyra.example:/', 'invalid', 'invalid'],
  ['https://www.pawlyra.example:8a/', 'invalid', 'invalid'],
  ['https://www.pawlyra.example:99999/', 'invalid', 'invalid'],
  ['https:///path', 'invalid', 'invalid'],
  ['  ', 'empty', 'empty'],
]

it.each(addresses)('checks %j', (given, trusted, any) => {
  const inside = validateTrustedWebUrl(given)
  const outside = validateHttpUrl(given)
  expect(inside.ok ? inside.url : inside.reason).toBe(trusted)
  expect(outside.ok ? (any === 'ok' ? 'ok' : outside.url) : outside.reason).toBe(any)
  for (const check of [inside, outside]) {
    if (check.ok) expect(new URL(check.url).hostname).toContain(check.hostname)
  }
})

it('adds parameters in place of those of the same name', () => {
  const cases: [url: string, params: Parameters<typeof mergeUrlQueryParams>[1], merged: string][] = [
    ['https://a.example/x?featureId=3&a=1#end', { featureId: 7 }, 'https://a.example/x?a=1&featureId=7#end'],
    ['https://a.example', { ' 名 ': ' 值 & ' }, 'https://a.example?%E5%90%8D=%E5%80%BC%20%26'],
    ['https://a.example/?f%65ature+id=1&%=2', { 'feature id': 'x' }, 'https://a.example/?%=2&feature%20id=x'],
    ['https://a.example/?a=1', { a: '', b: null, c: NaN, d: 'x'.repeat(129), e: 'line\nbreak', f: '\ud800' }, 'https://a.example/?a=1'],
    ['mailto:a@b.example', { a: 1 }, 'mailto:a@b.example'],
  ]
  for (const [url, params, merged] of cases) expect(mergeUrlQueryParams(url, params)).toBe(merged)
})
