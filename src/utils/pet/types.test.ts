import { expect, it } from 'vitest'

import { buildTypeOptions, currentBreedOptions, findTypeOption, resolvePetTypeKey, upsertBreedOption } from './types'

it('finds the built-in type in a name', () => {
  expect(['小型犬', '猫狗', '鹦鹉', '仓鼠', ''].map(resolvePetTypeKey)).toEqual(['dog', 'dog', 'bird', 'other', 'other'])
})

it('puts the backend types behind the built-in chips', () => {
  const types = buildTypeOptions([
    { id: 7, name: '狗', breeds: [] },
    { id: 8, name: '犬' },
    { name: '猫咪' },
    { id: 9, name: '仓鼠', breeds: ['金丝熊'] },
  ])
  expect(types.map(({ displayName, name }) => `${displayName}/${name}`)).toEqual([
    '狗狗/狗',
    '猫猫/猫咪',
    '兔兔/兔兔',
    '鸟/鸟',
    '其它/仓鼠',
    '犬/犬',
  ])
  expect(types[0]).toMatchObject({ id: 7, key: 'dog', breeds: expect.arrayContaining([{ id: 'dog-0', name: '中华田园犬' }]) })
  expect(types[5]).toMatchObject({ id: 8, key: 'custom-8', breeds: [{ name: '其它' }] })
  expect(findTypeOption(types, '小型犬').key).toBe('dog')
  expect(findTypeOption(types, '蜥蜴').name).toBe('仓鼠')
  expect(findTypeOption(types, '').key).toBe('dog')
})

it('offers each breed once and one "other" at the end', () => {
  const breeds = ['英短', ' 英短', '其他', '美短', '其它']
  const [, cat] = buildTypeOptions([{ id: 1, name: '猫', breeds }])
  expect(currentBreedOptions(cat!).map(({ name }) => name)).toEqual(['英短', '美短', '其他'])
})

it('adds a checked breed to its type, or refreshes the one that is there', () => {
  let types = buildTypeOptions([{ id: 1, name: '猫', breeds: ['英短'] }])
  types = upsertBreedOption(types, '1', { id: 50, name: '孟买猫', description: '黑色短毛' })
  types = upsertBreedOption(types, 1, { id: 51, name: '英短' })
  expect(types[1]!.breeds).toEqual([
    { id: 51, name: '英短', description: '' },
    { id: 50, name: '孟买猫', description: '黑色短毛' },
  ])
})
