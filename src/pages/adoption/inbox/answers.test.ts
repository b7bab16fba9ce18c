import { expect, it } from 'vitest'

import { applicantPlace, readAnswers } from './answers'

it('reads answers in every form that they are stored in', () => {
  const answers = [{ question: ' 谁来照顾？ ', value: ['家人', '', '朋友'] }, { question: '', value: ' ' }, { value: '有' }]
  const read = [
    { question: '谁来照顾？', value: '家人、朋友' },
    { question: '问题 2', value: '有' },
  ]
  expect(readAnswers({ id: 1, answers })).toEqual(read)
  expect(readAnswers({ id: 1, answers: JSON.stringify(answers) })).toEqual(read)
  expect(readAnswers({ id: 1, answers: '[' })).toEqual([])
})

it.each([
  [{ location_name: '上海市', city: '上海市', district: '徐汇区', address_detail: ' 永嘉路 ' }, '上海市 · 徐汇区 永嘉路'],
  [{}, '未补充'],
])('words the place %j', (place, text) => expect(applicantPlace({ id: 1, ...place })).toBe(text))
