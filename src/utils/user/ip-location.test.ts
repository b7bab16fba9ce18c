/*
 * Checks the place labels with a table of inputs and the exact text expected for each.
 */
import { expect, it } from 'vitest'

import { resolveIpLocationLabel } from './ip-location'

it('names a place in one short line', () => {
  // Some rows pin down edge cases. "上海市" as both region and city shortens to "上海" twice, and the
  // duplicate is dropped. A region that is just "省" stays, since an ending is cut only from a
  // longer name. Without the level "city", a domestic place shows its region alone.
  const places: [place: Parameters<typeof resolveIpLocationLabel>[0], label: string][] = [
    [{ country_code: 'cn', region_name: '浙江省', city_name: '杭州市', level: 'City' }, '浙江 杭州'],
    [{ country_code: 'CN', region_name: '上海市', city_name: '上海市', level: 'city' }, '上海'],
    [{ scope: 'domestic', region_name: '新疆维吾尔自治区', city_name: '喀什地区', label: '不用它' }, '新疆'],
    [{ scope: 'domestic', region_name: '内蒙古自治区', city_name: '锡林郭勒盟', level: 'city' }, '内蒙古 锡林郭勒'],
    [{ country_name: '中国', region_name: '省', city_name: '大理白族自治州', level: 'city' }, '省 大理白族自治州'],
    [{ country_name: ' China ' }, 'China'],
    [{ scope: 'overseas', country_name: '日本', region_name: '东京都', label: '不用它' }, '日本'],
    [{ country_name: '日本', region_name: '东京都', label: ' 日本东京 ' }, '日本东京'],
    [{ country_name: '日本', region_name: '东京都' }, '日本 东京都'],
    [{ country_name: '日本', city_name: 7 as unknown as string }, '日本 7'],
    [' 广东 ', '广东'],
    [null, ''],
  ]
  for (const [place, label] of places) expect(resolveIpLocationLabel(place)).toBe(label)
})
