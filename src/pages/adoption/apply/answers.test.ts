import { expect, it } from 'vitest'

import { isMissing, parseQuestionOptions, resolveCachedAnswers, type Question } from './answers'

it.each([
  [
    ['自己', '家人'],
    ['自己', '家人'],
  ],
  ['["自己", " "]', ['自己']],
  ['自己, 家人,', ['自己', '家人']],
  ['7', []],
  [' ', []],
  [undefined, []],
])('reads the choices %j', (options, texts) => expect(parseQuestionOptions({ options })).toEqual(texts))

const ask = (id: number, question_type: string, question_text = ''): Question => ({ id, question_type, question_text, options: [] })

it.each([
  { what: 'by its id', question: ask(1, 'text'), cached: [{ question_id: '1', value: ' 有 ' }], answer: '有' },
  { what: 'by its words', question: ask(9, 'text', 'Why?'), cached: [{ question_id: 1, question: ' why? ', value: 'so' }], answer: 'so' },
  { what: 'one of a list', question: ask(1, 'single'), cached: [{ question_id: 1, value: ['a', 'b'] }], answer: 'a' },
  { what: 'an empty list', question: ask(1, 'single'), cached: [{ question_id: 1, value: [] }], answer: '' },
  { what: 'a list of one', question: ask(1, 'multi'), cached: [{ question_id: 1, value: 'a' }], answer: ['a'] },
  {
    what: 'those that are still offered',
    question: { ...ask(1, 'multi'), options: ['家人', '朋友 '] },
    cached: [{ question_id: 1, value: ['同事', '朋友'] }],
    answer: ['朋友 '],
  },
  { what: 'nothing', question: ask(1, 'multi'), cached: [{ question_id: 2, value: 'a' }], answer: [] },
])('finds an earlier answer: $what', ({ question, cached, answer }) =>
  expect(resolveCachedAnswers([question], cached)).toEqual({ [question.id]: answer }),
)

it('misses only what is required', () => {
  const required = { ...ask(1, 'text'), is_required: true }
  expect([isMissing(required, { 1: ' ' }), isMissing(required, { 1: '有' }), isMissing(ask(1, 'text'), {})]).toEqual([true, false, false])
})
