import { expect, it, vi } from 'vitest'

import { dropSecondTaps } from './double-tap'

dropSecondTaps()

function draw(name: string) {
  const page = document.createElement('section')
  page.className = 'page'
  page.append(...[name, name, '删除'].map(text => Object.assign(document.createElement('button'), { textContent: text })))
  document.body.append(page)
  return [...page.children]
}
const [refuse, next, remove] = draw('拒绝')
const [back] = draw('返回')
const [backElsewhere] = draw('返回')

const show = (button: Element) => (document.elementFromPoint = () => button)

function startTapping() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] })
  // The tap of the case before is forgotten.
  dispatchEvent(new Event('pointercancel'))
  return (button: Element, detail = 1) => {
    show(button)
    const click = new MouseEvent('click', { detail, bubbles: true, cancelable: true })
    Object.defineProperty(click, 'timeStamp', { value: performance.now() })
    return button.dispatchEvent(click)
  }
}

it.each([
  { what: 'a question that has just come', from: refuse, to: remove, after: 600, counts: false },
  { what: 'a question that came late', from: refuse, late: 1000, to: remove, after: 400, counts: false },
  { what: 'a question there was time to see', from: refuse, to: remove, after: 800, counts: true },
  { what: 'the next row', from: refuse, to: next, after: 600, counts: false },
  { what: 'the same button', from: refuse, to: refuse, after: 100, counts: true },
  { what: 'what a scroll has brought', from: refuse, to: next, after: 400, meanwhile: 'pointercancel', counts: true },
  { what: 'the next page’s arrow back', from: back, to: backElsewhere, after: 350, counts: true },
  { what: 'the same at a double tap', from: back, to: backElsewhere, after: 200, counts: false },
  { what: 'the keyboard', from: refuse, to: remove, after: 100, detail: 0, counts: true },
])('a second tap meets $what: $counts', ({ from, late = 0, to, after, meanwhile, detail, counts }) => {
  const tap = startTapping()
  expect(tap(from!)).toBe(true)
  vi.advanceTimersByTime(late)
  show(to!)
  vi.advanceTimersByTime(after)
  if (meanwhile) dispatchEvent(new Event(meanwhile))
  expect(tap(to!, detail)).toBe(counts)
})

it('takes no tap of somebody who taps on and on for the question that has come', () => {
  const tap = startTapping()
  tap(refuse!)
  const counted = Array.from({ length: 12 }, () => {
    vi.advanceTimersByTime(400)
    return tap(remove!)
  })
  expect(counted).not.toContain(true)
})
