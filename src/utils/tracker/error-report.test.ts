import { beforeEach, expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

let app: Awaited<ReturnType<typeof startApp>>
let errors: typeof import('./error-report')

async function open(signedIn?: string) {
  app = await startApp({ signedIn })
  errors = await import('./error-report')
}
beforeEach(() => open())

async function sent(error: unknown, context = {}) {
  errors.reportClientError(error, { type: 'test', ...context })
  await app.settle()
  return reports().at(-1)!
}
const reports = () =>
  app
    .requests('POST', '/app/error-report')
    .map(({ body, header }) => ({ ...(body as Record<string, unknown>), token: header.get('authorization') }))
    .filter((report): report is Record<string, unknown> & { token: string | null } => (report as { type?: string }).type === 'test')

it('reads a name, a message and a short stack out of anything', () => {
  const cause = Object.assign(new TypeError('a\n\tb '), {
    stack: `TypeError\n\n${Array(9)
      .fill(`  at ${'x'.repeat(300)}`)
      .join('\r\n')}`,
  })
  const deep = { errorName: 'TypeError', message: 'a b' }
  const cases: [unknown, object][] = [
    [cause, deep],
    [{ reason: cause }, deep],
    [{ errMsg: 'request:fail offline' }, { errorName: 'Error', message: 'request:fail offline', stack: 'request:fail offline' }],
    [{ reason: 'no luck' }, { message: '"no luck"' }],
    [{ err: { name: 'Odd', message: 'm', stack: 's' } }, { errorName: 'Odd', message: 'm', stack: 's' }],
    ['text', { errorName: 'Error', message: 'text' }],
    [0, { errorName: 'Error', message: '未知错误' }],
    [undefined, { message: '未知错误' }],
  ]
  for (const [thrown, info] of cases) expect(errors.normalizeErrorInfo(thrown)).toMatchObject(info)
  const lines = errors.normalizeErrorInfo(cause).stack.split('\n')
  expect([lines.length, lines[0], lines[5]!.length]).toEqual([6, 'TypeError', 180])
  expect(errors.computeErrorFingerprint('abc')).toBe('fe_375fut')
})

it('tells where it happened, on which phone and to whom', async () => {
  const report = await sent(new Error('broken'), { info: 'setup function', extra: { file: 'a.vue' } })
  expect(report).toMatchObject({
    message: 'broken',
    route: expect.stringMatching(/^\/pages\//),
    componentTrace: 'setup function',
    occurredAt: expect.stringMatching(/^2026-03-10T.*Z$/),
    systemInfo: { platform: 'android', system: 'Android 15', version: '6.1.0', brand: 'Pixel', model: 'Pixel 9' },
    extra: { file: 'a.vue' },
    fingerprint: expect.stringMatching(/^fe_[0-9a-z]+$/),
    token: null,
  })
  expect(report.pageStack).toEqual([report.route])
  expect(await sent(new Error('listed'), { extra: ['no record'], route: 'pages/x' })).toMatchObject({ route: '/pages/x' })
  expect(reports().at(-1)).not.toHaveProperty('extra')

  await open('艾米')
  expect((await sent(new Error('known'))).token).toMatch(/^Bearer ./)
})

it('keeps secrets to itself', async () => {
  const secret = 'hush-hush'
  const thrown = [
    new Error(`can't open https://a.example/sign?id=3&signerToken=${secret}&x=1`),
    { reason: { refreshToken: secret, password: secret, why: 'odd' } },
    `Unexpected end: {"token": "${secret}", "id": 1`,
    `Headers.append: "Bearer ${secret}" is invalid`,
  ]
  for (const error of thrown) await sent(error, { route: `/pages/pet/invite-accept?code=${secret}` })
  expect(reports()).toHaveLength(thrown.length)
  expect(JSON.stringify(reports())).not.toContain(secret)
  expect(JSON.stringify(reports())).toMatch(/id=3&signerToken=\*&x=1.*why.*odd/)
})

it('sends the same error once in five seconds, and twenty reports a minute', async () => {
  const start = Date.now()
  for (let time = 0; time < 10; time += 1) await sent('same')
  expect(reports()).toHaveLength(1)
  vi.setSystemTime(start + 5000)
  await sent('same')
  expect(reports()).toHaveLength(2)
  for (let number = 0; number < 30; number += 1) await sent(`error ${number}`)
  expect(reports()).toHaveLength(20)
  vi.setSystemTime(start + 60_000)
  await sent('later')
  expect(reports()).toHaveLength(21)
})

it('never fails, whatever it is given and whatever the answer', async () => {
  app.answer('POST /app/error-report', () => new Error('offline'))
  const loop: Record<string, unknown> = {}
  loop.self = loop
  await sent(loop)
  await sent({
    get reason() {
      throw new Error('a trap')
    },
  })
  expect(reports()).toHaveLength(1)
})
