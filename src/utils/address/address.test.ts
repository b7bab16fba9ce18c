import { expect, it } from 'vitest'

import { formatAddressPrimary, formatPhone, groupPhone } from './book'
import { formatPoiDistance, mergePoiList, splitHighlightText, type PoiItem } from './places'
import { findRegion, normalizeRegionName } from './regions'

it('finds a region by its short or full name', () => {
  const names = [
    ['广东省', 'province', '广东'],
    ['北京市', 'city', '北京'],
    ['内蒙古自治区', 'province', '内蒙古'],
    ['锡林郭勒盟', 'city', '锡林郭勒'],
    ['延边朝鲜族自治州', 'city', '延边朝鲜族'],
    ['市', 'city', '市'],
    [' 朝阳区 ', 'district', '朝阳区'],
  ] as const
  expect(names.map(([name, level]) => normalizeRegionName(name, level))).toEqual(names.map(([, , short]) => short))
  const option = { name: '朝阳区', code: '1' }
  expect([findRegion([option], '朝阳', 'district'), findRegion([option], '', 'district')]).toEqual([undefined, undefined])
})

it('writes phones, places and distances', () => {
  expect(['138', '1380', '13800001', '13800000001'].map(groupPhone)).toEqual(['138', '138 0', '138 0000 1', '138 0000 0001'])
  expect(['138-0000-0001', '１３８ ００００ ０００１', '021-5555'].map(formatPhone)).toEqual(['138 0000 0001', '138 0000 0001', '021-5555'])
  expect([formatAddressPrimary({ province: '上海市' }), formatAddressPrimary({})]).toEqual(['上海市', '未选择地点'])
  const distances = [0, -3, 'x', 356, 999.6, 1049, 1500, 2000, 9999, 12_345]
  expect(distances.map(formatPoiDistance)).toEqual(['', '', '', '356m', '1000m', '1km', '1.5km', '2km', '10km', '12km'])
})

it('marks what was searched for, and lists each place once', () => {
  expect(splitHighlightText('SOHO小区soho', 'soho')).toEqual([
    { text: 'SOHO', hit: true },
    { text: '小区', hit: false },
    { text: 'soho', hit: true },
  ])
  expect(splitHighlightText('梧桐苑', ' ')).toEqual([{ text: '梧桐苑', hit: false }])
  const poi = (fields: Partial<PoiItem>) => ({ name: '', address: '', ...fields }) as PoiItem
  const held = [poi({ id: 1, name: 'a' }), poi({ longitude: 1, latitude: 2 })]
  const next = [poi({ id: '1' }), poi({ longitude: '1', latitude: '2', name: 'b' }), poi({ name: 'c' }), poi({ name: ' c ' })]
  expect(mergePoiList(held, next)).toHaveLength(3)
})
