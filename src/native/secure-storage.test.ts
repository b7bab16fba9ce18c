import { expect, it } from 'vitest'

import { assertSecureKey, assertSecureValue, createSecureStorageError, getItem, normalizeSecureValue } from './secure-storage'

const thrown = (run: () => void) => {
  try {
    run()
  } catch (error) {
    return error
  }
  return undefined
}

it('refuses keys and values that the key store can’t hold', () => {
  const invalidKey = {
    name: 'INVALID_KEY',
    errCode: 9011001,
    errMsg: 'invalid key',
    message: 'invalid key',
    errSubject: 'zmk-secure-storage',
  }
  for (const key of ['', 'k'.repeat(65), 'a b', 'a/b', '键', 7]) expect(thrown(() => assertSecureKey(key))).toMatchObject(invalidKey)
  expect(thrown(() => assertSecureKey(`aZ0._:-${'k'.repeat(57)}`))).toBe(undefined)
  expect(thrown(() => assertSecureValue('v'.repeat(8192)))).toBe(undefined)
  expect(thrown(() => assertSecureValue('v'.repeat(8193)))).toMatchObject({ errCode: 9011003 })
  expect(thrown(() => assertSecureValue(7))).toMatchObject({ errCode: 9011002 })
  expect(createSecureStorageError('toString')).toMatchObject({ name: 'toString', errCode: 9011004, errMsg: 'secure storage error' })
  expect(['__ZMK_SECURE_STORAGE_MISSING__', ''].map(normalizeSecureValue)).toEqual([null, ''])
})

it('says so where there is no key store', async () => {
  const { usePhone } = await import('@/phone')
  const { browserPhone } = await import('@/phone/browser')
  usePhone(browserPhone())
  await expect(getItem('key')).rejects.toMatchObject({ errCode: 9011009 })
})
