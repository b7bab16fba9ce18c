import { expect, it, vi } from 'vitest'

import { dropSecondTaps } from './double-tap'

dropSecondTaps()

function draw(...names: string[]) {
  const page = document.createElement('section')
  page.innerHTML = names.map(name => `<button aria-label="${name}">${name}</button>`).join('')
  document.body.append(page)
  return [...page.children] as HTMLButtonElement[]
}
const [refuse, next, remove, waiting] = draw('拒绝', '拒绝', '删除', '提交订单') as [Element, Element, Element, HTMLButtonElement]
const [back, backElsewhere] = draw('返回', '返回')
const [removeFirst] = draw('删除步骤 1')
for (const one of [back, backElsewhere]) one!.dataset.again = 'soon'
removeFirst!.dataset.again = 'later'
const field = document.body.appendChild(document.createElement('input'))
const shade = document.body.appendChild(document.createElement('div'))

/** What lies at the place of the taps, uppermost first. */
const show = (...there: Element[]) => Object.assign(document, { elementsFromPoint: () => there, elementFromPoint: () => there[0] })

function startTapping() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] })
  // The tap of the case before is forgotten.
  dispatchEvent(new Event('pointercancel'))
  return (button: Element, detail = 1) => {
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
  { what: 'what lay below a sheet that it has closed', from: refuse, below: next, late: 350, to: next, after: 400, counts: true },
  { what: 'the same before that was seen', from: refuse, below: next, to: next, after: 500, counts: false },
  { what: 'what lay below when it was beside the sheet', from: shade, below: next, to: next, after: 400, counts: true },
  { what: 'what a scroll has brought', from: refuse, to: next, after: 400, meanwhile: 'pointercancel', counts: true },
  { what: 'the next page’s arrow back', from: back!, to: backElsewhere!, after: 350, counts: true },
  { what: 'the same at a double tap', from: back!, to: backElsewhere!, after: 200, counts: false },
  { what: 'a button that sends, after one that only turns', from: back!, to: remove, after: 600, counts: false },
  { what: 'the next row, whose button is the same', from: removeFirst!, to: removeFirst!, after: 600, counts: false },
  { what: 'the same after a look', from: removeFirst!, to: removeFirst!, after: 700, counts: true },
  { what: 'a field for a text', from: refuse, to: field, after: 350, counts: true },
  { what: 'the keyboard', from: refuse, to: remove, after: 100, detail: 0, counts: true },
])('a second tap meets $what: $counts', ({ from, below, late = 0, to, after, meanwhile, detail, counts }) => {
  const tap = startTapping()
  show(from, ...(below ? [below] : []))
  expect(tap(from)).toBe(true)
  vi.advanceTimersByTime(late)
  show(to)
  vi.advanceTimersByTime(after)
  if (meanwhile) dispatchEvent(new Event(meanwhile))
  expect(tap(to, detail)).toBe(counts)
})

it('takes a tap on what has come from somebody who taps on and on only when that must have been seen', () => {
  const tap = startTapping()
  show(refuse)
  tap(refuse)
  show(remove)
  const counted = Array.from({ length: 4 }, () => {
    vi.advanceTimersByTime(500)
    return tap(remove)
  })
  expect(counted).toEqual([false, false, false, true])
})

it('takes a button that had to wait for something as new once it can be tapped', () => {
  const tap = startTapping()
  show(refuse)
  tap(refuse)
  waiting.disabled = true
  show(waiting)
  vi.advanceTimersByTime(2000)
  waiting.disabled = false
  vi.advanceTimersByTime(500)
  expect(tap(waiting)).toBe(false)
})
