import { expect, it } from 'vitest'

import { buildTopicSegments, findActiveTopic, getDetachedTopics, normalizeTopicKey, parseTopicTokens, renderTopicHtml } from './topic'

const longest = '猫'.repeat(30)

it.each([
  ['#a#b', ['a', 'b']],
  ['##a', ['a']],
  ['#猫咪，早', ['猫咪']],
  ['#猫咪.日常', ['猫咪']],
  ['#猫咪日常-2024 好', ['猫咪日常-2024']],
  ['＃Ｃａｔ', ['Cat']],
  ['# 猫 咪', []],
  ['一个 # 和 #', []],
  [`#${longest}`, [longest]],
  [`#${longest}猫`, []],
  ['#<img onerror=x>', []],
  ['', []],
])('finds in %j the topics %j', (text, names) => {
  expect(parseTopicTokens(text).map(token => token.name)).toEqual(names)
})

it('matches names that are written differently', () => {
  for (const name of ['＃Ｃａｔ Life', 'cat　life', '#CAT·LIFE！']) expect(normalizeTopicKey(name)).toBe('catlife')
  expect(normalizeTopicKey(7)).toBe('')
})

it.each([
  ['今天 #猫', { start: 3, end: 5, keyword: '猫' }],
  ['abc#', { start: 3, end: 4, keyword: '' }],
  ['#猫 ', null],
  ['#猫，好', null],
  [`#${longest}猫`, null],
  ['猫', null],
  ['', null],
])('knows the topic being typed at the end of %j', (text, active) => {
  expect(findActiveTopic(text)).toEqual(active)
})

it('splits a text into what is plain and what is a topic', () => {
  const park = { id: 3, name: '公园' }
  const pieces = (text: string) => buildTopicSegments(text, [park]).map(segment => [segment.text, segment.topic])
  expect(pieces('去#公园 玩')).toEqual([
    ['去', null],
    ['#公园', park],
    [' 玩', null],
  ])
  expect(pieces('去#公园玩')).toEqual([
    ['去', null],
    ['#公园玩', null],
  ])
  expect(pieces('')).toEqual([['', null]])
})

it('writes topics in colour, and nothing of the text as markup', () => {
  expect(renderTopicHtml('两  只\r\n\r\n#猫咪')).toBe('<p>两&nbsp;&nbsp;只</p><p><br></p><p><span style="color:#3D7CFF;">#猫咪</span></p>')
  expect(renderTopicHtml('<img src=x onerror="a&b">#x<b>')).toBe(
    '<p>&lt;img&nbsp;src=x&nbsp;onerror="a&amp;b"&gt;<span style="color:#3D7CFF;">#x</span>&lt;b&gt;</p>',
  )
})

it('names the topics that the text leaves out', () => {
  const topics = [
    { id: 1, name: 'cat' },
    { id: 2, name: 'Dog' },
    { id: 3, name: '！' },
  ]
  expect(getDetachedTopics('我的 #Cat', topics)).toEqual([topics[1]])
})
