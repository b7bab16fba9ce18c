import { expect, it } from 'vitest'

import { appendTopic, piecesOf, replaceActiveTopic, type TextChange } from './text'

const apply = (text: string, change: TextChange | null) => change && text.slice(0, change.from) + change.insert + text.slice(change.to)

it.each([
  ['hello#', 'hello|[#]'],
  ['看 #猫 和 #狗', '看 |[#猫]| 和 |[#狗]'],
  ['＃猫', '[＃猫]'],
  ['# ', '# '],
  ['#a#', '[#a]||[#]'],
  ['', ''],
])('colours "%s"', (text, drawn) => {
  expect(
    piecesOf(text)
      .map(piece => (piece.isTopic ? `[${piece.text}]` : piece.text))
      .join('|'),
  ).toBe(drawn)
})

it.each([
  ['爱 #猫', '猫粮', '爱 #猫粮 '],
  ['爱 #猫', '狗', '爱 #狗 '],
  ['abc', 'dog', 'abc #dog '],
  ['abc ', '#dog', 'abc #dog '],
  ['', 'dog', '#dog '],
  ['#x', '长'.repeat(31), null],
  ['#x', ' ', null],
])('finishes "%s" with "%s"', (text, name, after) => {
  expect(apply(text, replaceActiveTopic(text, name))).toBe(after)
})

it('appends a topic behind one that is being typed', () => {
  expect([apply('#猫', appendTopic('#猫', '狗')), appendTopic('a', '#')]).toEqual(['#猫 #狗 ', null])
})
