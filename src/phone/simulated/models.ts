import type { ScreenEdges } from '../browser/device'
import type { DeviceInfo } from '../types'

export interface PhoneModel extends ScreenEdges {
  frameworkPlatform: string
  osName: string
  osVersion: string
  device: DeviceInfo
}

/** The phones that the address bar can choose: `?phone=ios`. */
export const models = {
  android: {
    frameworkPlatform: 'app-android',
    osName: 'android',
    osVersion: '15',
    statusBar: 28,
    homeBar: 0,
    device: { brand: 'Pixel', model: 'Pixel 9', system: 'Android 15', platform: 'android' },
  },
  ios: {
    frameworkPlatform: 'app-ios',
    osName: 'ios',
    osVersion: '18.2',
    statusBar: 47,
    homeBar: 34,
    device: { brand: 'Apple', model: 'iPhone 16', system: 'iOS 18.2', platform: 'ios' },
  },
  harmony: {
    frameworkPlatform: 'app-harmony',
    osName: 'harmonyos',
    osVersion: '5.0',
    statusBar: 36,
    homeBar: 28,
    device: { brand: 'HUAWEI', model: 'Mate 70', system: 'HarmonyOS 5.0', platform: 'harmony' },
  },
  app: {
    frameworkPlatform: 'app',
    osName: '',
    osVersion: '',
    statusBar: 24,
    homeBar: 0,
    device: { brand: 'Generic', model: 'App runtime', system: 'unknown', platform: 'app' },
  },
  miniprogram: {
    frameworkPlatform: 'mp-weixin',
    osName: 'android',
    osVersion: '15',
    statusBar: 28,
    homeBar: 0,
    device: { brand: 'Pixel', model: 'Pixel 9', system: 'Android 15', platform: 'android' },
  },
} satisfies Record<string, PhoneModel>

export type ModelName = keyof typeof models

export const isModel = (name: string): name is ModelName => name in models
