import { expect, it } from 'vitest'

import { communityRuleTexts } from '../group-rules'
import { formatCount, normalizeCommunityRuleItems, searchDestinations } from './destination'
import { normalizeCachedDestinationPreference } from './preference'
import { normalizeTopicList } from './topics'

it.each([
  ['diary', 'diary'],
  [' community:5 ', 5],
  ['{"type":" Diary "}', 'diary'],
  ['{"type":"community","community_id":"9"}', 9],
  ['community:abc', undefined],
  ['{broken', undefined],
  ['elsewhere', undefined],
  [12, undefined],
  [null, undefined],
])('reads the remembered destination %j', (stored, wanted) => {
  const preference = normalizeCachedDestinationPreference(stored)
  expect(preference?.type === 'community' ? preference.communityId : preference?.type).toBe(wanted)
})

it('shortens large counts', () => {
  expect([9999, 10_000, 12_345, 99_999, 150_000, 'x'].map(formatCount)).toEqual(['9999', '1万', '1.2万', '10万', '15万', '0'])
})

it('finds places by name, intro and short name', () => {
  const communities = [
    { id: 1, name: '橘猫联盟', intro: '', normalized_name: 'orange' },
    { id: 2, name: '新手', intro: '养猫问答' },
  ] as never[]
  const found = (keyword: string) => {
    const { showDiary, communities: places } = searchDestinations(communities, keyword)
    return [showDiary, ...places.map(({ id }) => id)]
  }
  expect([found(''), found('RIJI'), found('猫'), found(' ORANGE ')]).toEqual([[true, 1, 2], [true], [false, 1, 2], [false, 1]])
})

it('lists the rules that hold, else the usual ones', () => {
  const rules = [{ enabled: 0, label: 'no' }, { label: 'A' }, { enabled: false, name: 'no' }, { rule_key: 'B' }, {}]
  expect(communityRuleTexts({ rules })).toEqual(['A', 'B'])
  expect(normalizeCommunityRuleItems({ id: 1 } as never)).toHaveLength(3)
})

it('takes each topic once, three at most', () => {
  expect(normalizeTopicList(['#猫咪', '猫咪', { name: '狗狗' }, null, 'A', 'B'])).toEqual(['猫咪', '狗狗', 'A'])
})
