import { expect, it } from 'vitest'

import { wasRefused } from './errors'

it('tells a refusal from what says nothing of the thing that was asked for', () => {
  const answers = [400, 401, 403, 404, 408, 409, 425, 429, 500, 503]
  expect(answers.filter(statusCode => wasRefused({ statusCode }))).toEqual([400, 403, 404, 409])
  expect(wasRefused({ errMsg: 'request:fail' })).toBe(false)
})
