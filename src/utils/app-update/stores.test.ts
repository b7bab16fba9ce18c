import { expect, it } from 'vitest'

import { usePhone } from '@/phone'
import { browserPhone } from '@/phone/browser'

import { buildMarketCandidates } from './stores'

it.each([
  ['Redmi Note 13', undefined, 'mimarket://details?id=com.corvadi.pet market://details?id=com.corvadi.pet'],
  ['HUAWEI Honor 9', undefined, 'appmarket://details?id=com.corvadi.pet market://details?id=com.corvadi.pet'],
  ['Google Pixel', undefined, 'market://details?id=com.corvadi.pet'],
  ['vivo X100', ['huawei'], ''],
  [
    'OnePlus 12',
    [' OPPO ', 'vivo'],
    'oppomarket://details?packagename=com.corvadi.pet market://details?id=com.corvadi.pet@com.heytap.market market://details?id=com.corvadi.pet@com.oppo.market',
  ],
])('knows the stores of a %s when %j have the app', (name, marketBrands, links) => {
  const [brand, model] = name.split(' ', 2)
  const phone = browserPhone()
  usePhone({ ...phone, device: { ...phone.device, system: () => ({ brand, model }) } })
  const found = buildMarketCandidates(false, { marketUrl: 'https://store.example/pet', marketBrands })
  expect(found.map(({ url, identity }) => (identity ? `${url}@${identity}` : url)).join(' ')).toBe(
    `https://store.example/pet ${links}`.trim(),
  )
})
