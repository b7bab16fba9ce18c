import { createHash } from 'node:crypto'

import { expect, it } from 'vitest'

import { sha256Hex } from './sha256'

const published = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

it('gives the digests of the standard, whatever the last block holds', () => {
  expect(sha256Hex(new ArrayBuffer(0))).toBe('e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855')
  expect(sha256Hex(new TextEncoder().encode('abc'))).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad')
  for (const length of [55, 56, 63, 64, 65, 300_001]) {
    const bytes = Uint8Array.from({ length }, (_, index) => index * 7 + (index >> 8))
    expect(sha256Hex(bytes), `${length} bytes`).toBe(published(bytes))
  }
})

it('digests only the part that a view shows, and nothing but bytes', () => {
  const words = Uint16Array.from([1, 2, 3, 4]).subarray(1, 3)
  expect(sha256Hex(words)).toBe(published(Uint8Array.from([2, 0, 3, 0])))
  for (const other of ['abc', [1, 2, 3], null]) {
    expect(() => sha256Hex(other as never)).toThrow(new TypeError('sha256Hex only accepts ArrayBuffer or typed array input'))
  }
})
