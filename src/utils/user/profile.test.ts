/*
 * Checks the helpers that turn loosely shaped records and page queries into profile values,
 * including what they do with missing or unusable input.
 */
import { expect, it } from 'vitest'

import { formatSocialCount, learnFrom, normalizeReputationValue, readAuthorQuery, resolveLevelNumber } from './profile'

it('shortens large counts', () => {
  // 1250 is 1.25 thousand and rounds to 1.3k; 99999 rounds up to 10w. The unit is chosen by
  // absolute size, so -1500 is shortened and -999 is not.
  const counts = { 999: '999', 1000: '1k', 1250: '1.3k', 10000: '1w', 15000: '1.5w', 99999: '10w', '-1500': '-1.5k', '-999': '-999' }
  for (const [count, text] of Object.entries(counts)) expect(formatSocialCount(Number(count))).toBe(text)
})

it('finds the level in its number or its name', () => {
  const levels = [{ current_level: 3.7 }, { levelNo: '5' }, { level_name: 'Lv12' }, { level: 0, levelName: '新手' }, null]
  expect(levels.map(resolveLevelNumber)).toEqual([3, 5, 12, 0, 0])
})

it('takes what the opener knows, and what the backend adds', () => {
  // "no" is not a known flag value, so `is_followed` stays undefined, which means unknown rather
  // than false.
  const hints = readAuthorQuery({ userId: '7', nickname: '%E5%B0%8F%E6%BB%A1', isVip: '1', isFollowed: 'no', level_name: 'Lv2' })
  expect(hints).toMatchObject({ id: 7, nickname: '小满', is_vip: true, is_followed: undefined, level: 2 })
  // The empty nickname is left out, but a false `is_vip` is kept, because a boolean is information
  // in itself.
  expect(learnFrom({ nickname: '', intro: '兔子', is_vip: false, real_name_verified: 1 })).toEqual({
    intro: '兔子',
    is_vip: false,
    is_verified: true,
  })
  expect([{ reputation: '12' }, { reputation_score: 'x' }, null].map(normalizeReputationValue)).toEqual([12, 0, 0])
})
