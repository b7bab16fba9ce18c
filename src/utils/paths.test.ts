import { expect, it } from 'vitest'

import { apiPath, queryId, safeDecode, withQuery } from './paths'

it('keeps every inserted value inside its own segment', () => {
  expect(apiPath`/pets/${3}/weights`).toBe('/pets/3/weights')
  expect(apiPath`/pets/${'../adoption/posts/9'}`).toBe('/pets/..%2Fadoption%2Fposts%2F9')
  expect(apiPath`/pets/${'a?b#c'}/x`).toBe('/pets/a%3Fb%23c/x')
  for (const value of ['', '.', '..']) expect(() => apiPath`/pets/${value}`).toThrow()
})

it('builds page addresses whose values come back as they were', () => {
  expect(withQuery('/pages/web/trusted', { url: 'https://a.b/?x=1&y=2', title: '协议 100%', none: undefined })).toBe(
    '/pages/web/trusted?url=https%3A%2F%2Fa.b%2F%3Fx%3D1%26y%3D2&title=%E5%8D%8F%E8%AE%AE%20100%25',
  )
  expect(withQuery('/a?b=1', { c: 0 })).toBe('/a?b=1&c=0')
  expect(safeDecode('100%')).toBe('100%')
  expect(['7', '7.5', '-1', 'x', undefined].map(queryId)).toEqual([7, 0, 0, 0, 0])
})
