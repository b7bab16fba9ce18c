import { expect, it, vi } from 'vitest'

import { buildKeywordSuggestions, FALLBACK_HOT_TOPICS, hotKeywordsOf, resolveHotBadge } from './keywords'

const hot = FALLBACK_HOT_TOPICS.map(({ name }) => name)

it.each([
  ['狗狗老年心脏病用药', ['狗狗老年', '狗狗心脏病', '狗狗老年心脏病', '脏病用药']],
  ['猫', ['猫咪换粮', '猫咪绝育', '领养流浪猫', '驱虫推荐']],
  ['幼犬洗澡', ['幼犬', '猫咪换粮', '驱虫推荐', '猫咪绝育']],
  [' ', hot.slice(0, 4)],
])('suggests other words for "%s"', (keyword, words) => {
  expect(buildKeywordSuggestions(keyword, hot)).toEqual(words)
})

it('marks what is new, hot and rising', () => {
  const badges = () => FALLBACK_HOT_TOPICS.map(resolveHotBadge).join(' ')
  expect(badges()).toBe('热 新 热 升 升 升 升 升')
  vi.useFakeTimers({ now: Date.now() + 73 * 3600_000 })
  expect(badges()).toBe('热 热 热 升 升 升 升 升')
})

it('falls back on keywords of its own', () => {
  expect(hotKeywordsOf([{ id: 1, name: ' ' }])).toBe(FALLBACK_HOT_TOPICS)
  expect(hotKeywordsOf([{ id: 1, name: ' 猫  粮' }])).toMatchObject([{ name: '猫 粮', post_count: 0 }])
})
