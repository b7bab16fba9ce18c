import { beforeEach, expect, it, vi } from 'vitest'

import type { TrackerEvent } from '.'
import { refusal, startApp } from '../../../test/start-app'

let app: Awaited<ReturnType<typeof startApp>>
let tracker: typeof import('.')

beforeEach(async () => {
  app = await startApp()
  tracker = await import('.')
  await tracker.flushEventQueue({ immediate: true })
})

const batches = () => app.requests('POST', '/analytics/events').map(({ body }) => (body as { events: TrackerEvent[] }).events)
const named = (name: string) =>
  batches()
    .flat()
    .filter(event => event.eventName === name)
const stored = () => JSON.parse(String(app.phone.storage.get('pet:event_queue'))) as TrackerEvent[]
const record = (count: number, name = 'tap') => {
  for (let number = 0; number < count; number += 1) tracker.trackEvent(name, { number })
}
const numbers = (events: TrackerEvent[]) => events.map(event => event.props!.number)

it('sends what happened in one go, and at once when much did', async () => {
  record(5)
  await app.wait(1500)
  record(4)
  await app.wait(1900)
  expect(named('tap')).toEqual([])
  await app.wait(100)
  expect(numbers(batches().at(-1)!)).toEqual([0, 1, 2, 3, 4, 0, 1, 2, 3])
  expect(app.requests('POST', '/analytics/events').at(-1)!.body).toMatchObject({
    context: { osName: 'android', osVersion: 'Android 15', networkType: expect.any(String), deviceType: 'mobile', launchScene: '' },
  })

  record(10, 'swipe')
  await app.wait(0)
  expect(named('swipe')).toHaveLength(10)
  expect(stored()).toEqual([])
})

it('loses no event that was recorded while a full queue was on its way', async () => {
  let arrive = () => {}
  app.answer('POST /analytics/events', () => new Promise(resolve => (arrive = () => resolve({}))))
  record(5, 'early')
  void tracker.flushEventQueue({ immediate: true })
  await app.settle()
  record(200, 'late')
  app.answer('POST /analytics/events', () => ({}))
  arrive()
  await app.wait(2000)
  expect(numbers(named('late'))).toEqual(Array.from({ length: 200 }, (_, number) => number))
  expect(named('early')).toHaveLength(5)
  expect(Math.max(...batches().map(batch => batch.length))).toBe(30)
})

it('keeps the newest events while nothing gets through, over a restart too', async () => {
  app.answer('POST /analytics/events', () => new Error('offline'))
  record(250)
  await app.wait(600)
  expect(numbers(stored())).toEqual(Array.from({ length: 200 }, (_, number) => number + 50))

  app.phone.storage.set('pet:page_visit_queue', [
    { visitId: 'v1', routePath: 'pages/pet//index?id=1#top', occurredAt: '2026-01-02T00:00:00Z', query: { code: 'hush' } },
    { routePath: 'pages/lost' },
  ])
  app = await app.restart()
  tracker = await import('.')
  tracker.initTracker()
  await tracker.flushEventQueue({ immediate: true })
  expect(named('tap').length).toBeGreaterThan(190)
  expect(named('page_view').find(event => event.eventId === 'v1')).toMatchObject({
    sessionId: 'legacy',
    pagePath: '/pages/pet/index',
    occurredAt: Date.UTC(2026, 0, 2),
    query: {},
  })
  expect(app.phone.storage.get('pet:page_visit_queue')).toBe(undefined)
})

it('waits longer after each lost connection', async () => {
  const times: number[] = []
  app.answer('POST /analytics/events', () => {
    times.push(Date.now())
    return new Error('offline')
  })
  record(1)
  await app.wait(200_000)
  const waits = times.slice(1).map((time, index) => (time - times[index]!) / 1000)
  expect(waits.slice(0, 6)).toEqual([1, 3, 10, 30, 60, 60])
})

it('drops everything and pauses for ten minutes when the backend refuses for good', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  app.answer('POST /analytics/events', () => refusal(413, 'TOO_LARGE'))
  record(3)
  await app.wait(2000)
  expect(warned).toHaveBeenCalledWith('[tracker] suspended for 10 minutes because of permanent failure (413).')
  expect(stored()).toEqual([])

  app.answer('POST /analytics/events', () => ({}))
  record(12, 'paused')
  await app.wait(599_000)
  expect(named('paused')).toEqual([])
  await app.wait(1000)
  expect(named('paused')).toHaveLength(12)
})

it('takes only proper names, and small plain props without secrets', async () => {
  const cases: [string, unknown, unknown][] = [
    ['Mixed_Case', { a: ' x\ny ', b: null, c: NaN, d: true, e: [1, null, 2] }, { a: 'x y', d: true, e: [1, 2] }],
    [
      'secrets',
      { Token: 1, password: 1, refreshToken: 1, Authorization: 1, kept: 'https://a.example/?token=hush&id=1' },
      { kept: 'https://a.example/?token=*&id=1' },
    ],
    ['deep_one', { a: { b: { c: { d: 1 }, e: 2 } } }, { a: { b: { e: 2 } } }],
    ['too_deep', { a: { b: { c: { d: 1 } } } }, undefined],
    ['a_list', [1, 2], undefined],
    ['too_long', Object.fromEntries(Array.from({ length: 30 }, (_, key) => [`key${key}`, 'x'.repeat(300)])), { _truncated: true }],
  ]
  for (const [name, props] of cases) tracker.trackEvent(name, props)
  for (const name of ['with blank', 'x', '1st', '']) tracker.trackEvent(name)
  await tracker.flushEventQueue({ immediate: true })
  expect(
    batches()
      .at(-1)!
      .map(({ eventName, props }) => [eventName, props]),
  ).toEqual(cases.map(([name, , props]) => [name.toLowerCase(), props]))
})

it('records each page that is seen, for how long, and nothing secret of its address', async () => {
  const page = (route: string, query = {}) => ({ route, query, title: '标题' })
  const signing = page('pages/web/trusted', {
    url: encodeURIComponent('https://www.pawlyra.example/agreement/sign?signerToken=hush'),
    Code: 'hush',
    accessToken: 'hush',
    title: encodeURIComponent('签署 a/b?'),
  })
  const pet = page('pages/pet/detail', { id: '3' })
  tracker.trackPageView(signing)
  await app.wait(1500)
  tracker.trackPageLeave(signing)
  tracker.trackPageView(pet)
  tracker.trackPageView(page('pages/pet/detail', { id: '3' }))
  tracker.trackPageView(page('pages/pet/detail', { id: '4' }))
  vi.setSystemTime(Date.now() + 7 * 3600_000)
  tracker.trackPageLeave(pet)
  tracker.trackPageLeave(pet)
  await tracker.flushEventQueue({ immediate: true })

  const seen = named('page_view').slice(-3)
  expect(seen).toMatchObject([
    { pagePath: '/pages/web/trusted', pageTitle: '标题', query: { url: 'https://www.pawlyra.example/agreement/sign', title: '签署 a/b?' } },
    { pagePath: '/pages/pet/detail', referrerPath: '/pages/web/trusted', query: { id: '3' } },
    { pagePath: '/pages/pet/detail', query: { id: '4' } },
  ])
  expect(seen[2]).not.toHaveProperty('referrerPath')
  expect(
    named('page_leave')
      .slice(-2)
      .map(({ pagePath, durationMs }) => [pagePath, durationMs]),
  ).toEqual([
    ['/pages/web/trusted', 1500],
    ['/pages/pet/detail', 21_600_000],
  ])
  expect(JSON.stringify(batches())).not.toContain('hush')
})
