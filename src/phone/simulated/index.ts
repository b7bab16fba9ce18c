import { browserPhone } from '../browser'
import { windowInfo } from '../browser/device'
import { ask } from '../browser/dialogs'
import { browserWire, type Wire } from '../browser/network'
import { browserStorage } from '../browser/storage'
import { failure } from '../failure'
import type { Phone } from '../types'
import { simulatedImages } from './album'
import { databaseShelf, keyStore, type KeyShelf } from './key-store'
import { simulatedLocation } from './location'
import { models, type ModelName } from './models'
import { pageShare } from './page-share'
import { simulatedPayment } from './payment'
import { simulatedPermissions } from './permissions'
import { simulatedRuntime } from './runtime'
import { drawStatusBar } from './status-bar'
import { withTextMessages } from './text-messages'

export { isModel } from './models'
export { askForPrivacyConsent } from './privacy'
export { takePhone } from './unit'

const APP_VERSION = '6.1.0'

interface Parts {
  wire?: Wire
  shelf?: KeyShelf
  /** Tells phones of one model apart. */
  unit?: string
}

/** A browser that poses as a phone: it stands in for what a browser lacks. */
export function simulatedPhone(name: ModelName, { wire = browserWire, unit = name, shelf = databaseShelf(unit) }: Parts = {}): Phone {
  const model = models[name]
  const phone = browserPhone(withTextMessages(wire))
  const storage = browserStorage(`${unit}:`)
  const system = browserStorage(`${unit}-system:`)
  const runtime = simulatedRuntime(system, phone.dialogs, APP_VERSION)
  const device = () => ({ ...model.device, deviceId: runtime.deviceId(), deviceOrientation: 'portrait' })
  const window = () => windowInfo(model)
  drawStatusBar(model)

  const common: Phone = {
    ...phone,
    storage,
    device: {
      system: () => ({
        ...device(),
        ...window(),
        frameworkPlatform: model.frameworkPlatform,
        osName: model.osName,
        osVersion: model.osVersion,
        appVersion: APP_VERSION,
        packageVersion: runtime.packageVersion(),
      }),
      window,
      device,
    },
    images: simulatedImages(phone.origin),
    payment: simulatedPayment(name, phone),
    share: shareSheet,
    location: simulatedLocation(),
    webPages: localWebPages(phone),
  }
  if (name === 'miniprogram') {
    return {
      ...common,
      share: undefined,
      location: simulatedLocation({ asks: true }),
      device: { ...common.device, account: () => ({ version: APP_VERSION }) },
      miniProgram: { loginCode: async () => `local-${runtime.deviceId()}`, sharePage: pageShare(phone.dialogs) },
    }
  }
  return {
    ...common,
    device: { ...common.device, app: () => ({ appVersion: APP_VERSION }) },
    runtime,
    smartHttp: { request: phone.request },
    secureStorage: keyStore(system, shelf),
    permissions: simulatedPermissions(system, name),
  }
}

async function shareSheet({ text }: { text: string }) {
  const chosen = await ask({
    title: '分享到',
    content: text,
    choices: [{ text: '发送给朋友' }, { text: '取消' }],
    sheet: true,
    closable: true,
  })
  if (chosen !== 0) throw failure('share:fail cancel')
}

/** The service's web site runs on the local backend, each host under a name of its own. */
export function localWebPages({ origin, webPages }: Phone): Phone['webPages'] {
  const { port } = new URL(origin)
  return {
    ...webPages,
    address(url) {
      const page = new URL(url)
      return page.protocol === 'https:' ? `http://${page.hostname}.localhost:${port}${page.pathname}${page.search}${page.hash}` : url
    },
    origin: from => from.replace(/^http:\/\/(.+)\.localhost(:\d+)?$/, 'https://$1'),
  }
}
