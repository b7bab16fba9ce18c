import { expect, it } from 'vitest'

import { usePhone, type Position } from '@/phone'
import { browserPhone } from '@/phone/browser'
import { detectRuntimePlatform } from '@/utils/device/platform'

import { getCurrentLocation } from './position'

/** A phone that answers each kind of coordinates in its own way. */
async function locate(frameworkPlatform: string, answers: Record<string, Partial<Position> | string>) {
  const asked: string[] = []
  usePhone({
    ...browserPhone(),
    device: { system: () => ({ frameworkPlatform }) },
    location: {
      async position({ type = 'any' }) {
        asked.push(type)
        const answer = answers[type]!
        if (typeof answer === 'string') throw { errMsg: answer }
        return answer as Position
      },
    },
  })
  detectRuntimePlatform(true)
  const outcome = await getCurrentLocation().catch((error: unknown) => error)
  return { outcome, asked }
}

const here = { latitude: 31.21461234, longitude: 121.435, address: { district: '长宁区', city: '上海市' } }
const found = { latitude: 31.214612, longitude: 121.435, name: '长宁区' }

it('asks for the coordinates that the runtime knows', async () => {
  expect(await locate('app-ios', { any: here })).toEqual({ outcome: found, asked: ['any'] })
  const gcj02 = 'getLocation:fail Not supported GCJ02'
  expect(await locate('mp-weixin', { gcj02, wgs84: here })).toEqual({ outcome: found, asked: ['gcj02', 'wgs84'] })
  const wgs84 = 'not support coordsType'
  expect((await locate('web', { gcj02, wgs84, any: { ...here, address: {} } })).outcome).toMatchObject({ name: '当前位置' })
  const denied = { errMsg: 'getLocation:fail auth deny' }
  expect(await locate('web', { gcj02: denied.errMsg })).toEqual({ outcome: denied, asked: ['gcj02'] })
})

it('takes no position that is not on the globe', async () => {
  for (const wrong of [{ latitude: 91 }, { longitude: undefined }]) {
    expect((await locate('app', { any: { ...here, ...wrong } })).outcome).toEqual(new Error('INVALID_LOCATION'))
  }
})

it("reads the browser's own position", async () => {
  const getCurrentPosition = (done: (position: object) => void) => done({ coords: here })
  Object.defineProperty(navigator, 'geolocation', { value: { getCurrentPosition }, configurable: true })
  usePhone(browserPhone())
  detectRuntimePlatform(true)
  expect(await getCurrentLocation()).toEqual({ ...found, name: '当前位置' })
})
