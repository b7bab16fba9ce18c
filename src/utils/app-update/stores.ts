import { backendUrl, WEB_BASE_URL } from '@/config/settings'
import { log, phone, type AppRuntime } from '@/phone'
import { attempt } from '@/utils/attempt'
import { showAppToast } from '@/utils/device/feedback'

import type { PlatformUpdateInfo } from './decision'

interface StoreLink {
  url: string
  /** The store app that has to open it; any that can without it. */
  identity?: string
}

const PACKAGE_ID = 'com.corvadi.pet'
const DOWNLOAD_PAGE_URL = `${WEB_BASE_URL}/download`
const STORE_LINK_WAIT = 1200

const market = (identity?: string): StoreLink => ({ url: `market://details?id=${PACKAGE_ID}`, identity })
const link = (start: string): StoreLink => ({ url: start + PACKAGE_ID })

const HUAWEI = link('appmarket://details?id=')
const XIAOMI = link('mimarket://details?id=')
const OPPO = link('oppomarket://details?packagename=')
const VIVO = link('vivomarket://details?id=')
const SAMSUNG = link('samsungapps://ProductDetail/')

/** `phones` matches brand and model; `named` are the links when the backend names the brands whose stores have the app. */
const MARKET_BRANDS: { brand: string; phones: RegExp; links: StoreLink[]; named: StoreLink[] }[] = [
  { brand: 'huawei', phones: /^(?!.*honor).*huawei/, links: [HUAWEI], named: [HUAWEI, market('com.huawei.appmarket')] },
  {
    brand: 'honor',
    phones: /honor/,
    links: [HUAWEI, market()],
    named: [link('honormarket://details?id='), market('com.hihonor.appmarket')],
  },
  { brand: 'xiaomi', phones: /xiaomi|redmi|^mi /, links: [XIAOMI], named: [XIAOMI, market('com.xiaomi.market')] },
  { brand: 'oppo', phones: /oppo|oneplus|realme/, links: [OPPO], named: [OPPO, market('com.heytap.market'), market('com.oppo.market')] },
  { brand: 'vivo', phones: /vivo|iqoo/, links: [VIVO], named: [VIVO, market('com.bbk.appstore')] },
  { brand: 'samsung', phones: /samsung/, links: [SAMSUNG], named: [SAMSUNG, market('com.sec.android.app.samsungapps')] },
]

/** The stores that may have the app, the likeliest first. */
export function buildMarketCandidates(isHarmony: boolean, { marketUrl = '', marketBrands }: PlatformUpdateInfo): StoreLink[] {
  const links = [{ url: marketUrl }, ...(isHarmony ? [HUAWEI] : linksOfBrand(marketBrands))]
  const isFirst = ({ url, identity }: StoreLink, at: number) =>
    links.findIndex(other => other.url === url && other.identity === identity) === at
  return links.filter((candidate, at) => candidate.url && isFirst(candidate, at))
}

function linksOfBrand(named: unknown): StoreLink[] {
  const { brand = '', model = '' } = attempt('获取设备品牌失败', () => phone.device.system()) ?? {}
  const name = `${brand} ${model}`.toLowerCase()
  const own = MARKET_BRANDS.filter(({ phones }) => phones.test(name))
  if (!Array.isArray(named)) return [...own.flatMap(({ links }) => links), market()]
  const brands = named.map(known => String(known).trim().toLowerCase())
  return own.filter(known => brands.includes(known.brand)).flatMap(known => known.named)
}

/** Addresses of the update information may leave out the scheme or the backend's own address. */
export function resolvePackageUrl(address = ''): string {
  const url = address.trim()
  if (!url || /^https?:\/\//i.test(url)) return url
  return url.startsWith('//') ? `https:${url}` : `${backendUrl()}/${url.replace(/^\/+/, '')}`
}

/** Opens the app's page in the App Store, or on the web where that fails. */
export async function openAppStore(runtime: AppRuntime, { appStoreUrl = '', appId }: PlatformUpdateInfo) {
  const webUrl = appStoreUrl || (appId ? `https://apps.apple.com/app/id${appId}` : '')
  if (!webUrl) return
  try {
    await runtime.openUrl(appId ? `itms-apps://apps.apple.com/app/id${appId}` : webUrl)
  } catch (error) {
    log.warn('直接打开App Store失败，尝试使用浏览器', error)
    await runtime.openUrl(webUrl).catch((failed: unknown) => log.error('打开App Store地址失败', failed))
  }
}

/** Opens the first store that has the app, else the page to download it from. */
export async function openStoreLinks(runtime: AppRuntime, isHarmony: boolean, offered: PlatformUpdateInfo) {
  for (const candidate of buildMarketCandidates(isHarmony, offered)) if (await tryOpenMarketUrl(runtime, candidate)) return
  void showAppToast({ title: '请前往下载页更新', type: 'warning' })
  await runtime
    .openUrl(resolvePackageUrl(offered.downloadUrl) || DOWNLOAD_PAGE_URL)
    .catch((error: unknown) => log.error('the page to download the app from could not be opened', error))
}

/** A store that opens may give no answer: whatever hasn't failed by then has opened. */
async function tryOpenMarketUrl(runtime: AppRuntime, { url, identity }: StoreLink): Promise<boolean> {
  try {
    await Promise.race([runtime.openUrl(url, { app: identity }), new Promise(resolve => setTimeout(resolve, STORE_LINK_WAIT))])
    return true
  } catch (error) {
    log.warn('[AppUpdate] 打开应用商店失败，尝试下一个', error)
    return false
  }
}
