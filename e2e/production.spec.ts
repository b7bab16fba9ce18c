import { readdirSync, readFileSync } from 'node:fs'

import { expect, test } from '@playwright/test'

test('a production build holds no simulated phone and no sample data', () => {
  const scripts = readdirSync('dist/assets')
    .filter(file => file.endsWith('.js'))
    .map(file => readFileSync(`dist/assets/${file}`, 'utf8'))
  expect(scripts.length).toBeGreaterThan(0)
  for (const trace of ['phone-album', 'privacy-agreed', '从电脑选择', '退出应用', '13800000001'])
    expect(scripts.filter(script => script.includes(trace))).toEqual([])
})
