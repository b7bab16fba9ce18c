import { expect, it } from 'vitest'

import { call as ask } from '../../test/backend'

const call = (path: string, body: object) => ask<Record<string, string>>('', 'POST', path, body)

const TRAIL = [
  [0, 0, 0],
  [60, 1, 90],
  [140, -2, 300],
]

async function draw() {
  const { captchaId, bgImage } = (await call('/captcha/generate', { scene: 'sms_login' })).data
  const picture = Buffer.from(bgImage!.split(',')[1]!, 'base64').toString()
  return { captchaId, x: Math.round(Number(/id="gap" transform="translate\(([\d.]+)/.exec(picture)?.[1])) }
}

it('believes a slide to the gap, three times at most, and its proof once', async () => {
  const { captchaId, x } = await draw()
  const tries = [
    { x: x + 30, trail: TRAIL },
    { x, trail: [] },
    { x: null, trail: TRAIL },
    { x, trail: TRAIL },
  ]
  const answers = []
  for (const attempt of tries) answers.push(await call('/captcha/verify', { captchaId, ...attempt }))
  expect(answers.map(({ code, data }) => [code, data?.attemptsLeft])).toEqual([
    ['CAPTCHA_FAILED', 2],
    ['CAPTCHA_FAILED', 1],
    ['CAPTCHA_FAILED', 0],
    ['CAPTCHA_EXPIRED', undefined],
  ])

  const send = async (captchaToken?: string) => (await call('/user/login/sms/send', { phone: '13800000002', captchaToken })).code
  expect(await send()).toBe('CAPTCHA_REQUIRED')
  const { captchaToken } = (await call('/captcha/verify', { ...(await draw()), trail: TRAIL })).data
  expect(await send(captchaToken)).toBe('OK')
  expect((await call('/user/login/sms/verify', { phone: '13800000002', code: '246810' })).code).toBe('OK')
  expect(await send(captchaToken)).toBe('CAPTCHA_INVALID')
})
