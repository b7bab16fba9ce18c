import { beforeAll, expect, it, vi } from 'vitest'

/** What has everything, and says that it has nothing: each of its calls is replaced. */
const lacking = <Owner extends object>(owner: Owner) => new Proxy(owner, { has: () => false })
const lackingCalls = (owner: { prototype: object }) => Object.create(owner, { prototype: { value: lacking(owner.prototype) } })

beforeAll(async () => {
  vi.stubGlobal('Object', lacking(Object))
  vi.stubGlobal('AbortSignal', lacking(AbortSignal))
  vi.stubGlobal('crypto', lacking(crypto))
  vi.stubGlobal('Array', lackingCalls(Array))
  vi.stubGlobal('HTMLElement', lackingCalls(HTMLElement))
  await import('./older')
  vi.unstubAllGlobals()
})

const numbers = [3, 1, 2]
const isOdd = (number: number) => number % 2 === 1
const isBig = (number: number) => number > 3

it.each<[call: string, use: () => unknown, outcome: unknown]>([
  ['Object.hasOwn', () => [Object.hasOwn({ name: '' }, 'name'), Object.hasOwn({}, 'toString')], [true, false]],
  ['at', () => [numbers.at(0), numbers.at(-1), numbers.at(-4)], [3, 2, undefined]],
  ['toSorted', () => numbers.toSorted((one, other) => one - other), [1, 2, 3]],
  ['toReversed', () => numbers.toReversed(), [2, 1, 3]],
  ['findLastIndex', () => [numbers.findLastIndex(isOdd), numbers.findLastIndex(isBig)], [1, -1]],
  ['findLast', () => [numbers.findLast(isOdd), numbers.findLast(isBig)], [1, undefined]],
])('stands in for "%s"', (_, use, outcome) => {
  expect(use()).toEqual(outcome)
  expect(numbers).toEqual([3, 1, 2])
})

it('makes another id each time', () => {
  const ids = [crypto.randomUUID(), crypto.randomUUID()]
  expect(ids).toEqual(Array(2).fill(expect.stringMatching(/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/)))
  expect(ids[0]).not.toBe(ids[1])
})

it('ends a request when its time is up', () => {
  vi.useFakeTimers()
  const signal = AbortSignal.timeout(50)
  const ended = [49, 1].map(ms => (vi.advanceTimersByTime(ms), signal.aborted))
  expect(ended).toEqual([false, true])
})

it('keeps taps and the keyboard from what is inert, as the styles have it', () => {
  const page = document.createElement('div')
  for (const on of [false, true, true, false]) {
    page.inert = on
    expect([page.inert, page.matches('[inert]')]).toEqual([on, on])
  }
})
