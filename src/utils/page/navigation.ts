import { pageTable } from '@/config/pages'
import { WEB_BASE_URL } from '@/config/settings'
import { type MoveFailure, navigateTo, redirectTo, switchTab } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { withQuery } from '@/utils/paths'
import { trimmed } from '@/utils/text'
import { mergeUrlQueryParams, validateTrustedWebUrl, type UrlParams } from '@/utils/web-url'

type Text = string | null
type Flag = boolean | number | null

/** How a page is put on the stack: above the one on top, or in its place. */
export type OpenMethod = 'navigateTo' | 'redirectTo'

/** An entry that the backend configures; where the region is closed it leads to another target. */
export interface FeatureItem {
  id?: number | string
  feature_item_id?: number | null
  name?: string
  region_access_open?: unknown
  /** "web", "tab" or "page"; found out from the value when it is empty. */
  target_type?: Text
  target_value?: Text
  /** The web page signs the user in. */
  target_webview_auth_enabled?: Flag
  blocked_target_type?: Text
  blocked_target_value?: Text
  blocked_target_webview_auth_enabled?: Flag
}

const HOME = '/pages/index/index'
const DEFAULT_TITLE = '详情页面'
/** Paths that older entries of the backend still name. */
const MOVED_PAGES = new Map([['/pages/community/index', HOME]])

/** The pages that are reached only by switching tabs. */
export const TAB_PAGE_PATHS = new Set(
  Object.entries(pageTable)
    .filter(([, flags]) => flags.tab !== undefined)
    .map(([route]) => `/${route}`),
)

const pathOf = (address: string) => address.split('?')[0]!

export const resolvePageTitle = (title?: Text, fallback = DEFAULT_TITLE) => trimmed(title) || fallback

export function showPageUnavailableToast(title = '页面暂未开放') {
  void showAppToast({ title, type: 'warning', icon: 'none' })
}

type Way = (url: string) => Promise<unknown>

/** Opens a page in the first of these ways that works. When none does the user is told, and the answer is false. */
export async function openPage(url: string, ways: Way[] = [navigateTo], tell = () => showPageUnavailableToast()) {
  let failed: MoveFailure | undefined
  for (const way of ways) {
    failed = await way(url).then(
      () => undefined,
      (failure: MoveFailure) => failure,
    )
    if (!failed) return true
    if (failed.told) return false
  }
  tell()
  return false
}

/** Puts the page on the stack in the other way when the wanted one fails. */
export function navigateWithFallback(method: OpenMethod, url: string) {
  void openPage(url, method === 'redirectTo' ? [redirectTo, navigateTo] : [navigateTo, redirectTo])
}

/** An address on the service's own web site. */
export function buildWebUrl(path = ''): string {
  const rest = path.trim()
  return WEB_BASE_URL + (rest && !rest.startsWith('/') ? `/${rest}` : rest)
}

interface WebPageOptions {
  method?: OpenMethod
  authEnabled?: boolean
  queryParams?: UrlParams
}

/** Shows a page of the service's own sites inside the app; false when its address is refused. */
export function openTrustedWebPage(url: Text, title: Text = '', options: WebPageOptions = {}): boolean {
  const { method = 'navigateTo', authEnabled = false, queryParams = {} } = options
  const check = validateTrustedWebUrl(url)
  if (!check.ok) {
    showPageUnavailableToast(check.message)
    return false
  }
  const query = { url: mergeUrlQueryParams(check.url, queryParams), title: resolvePageTitle(title), auth: authEnabled ? 1 : 0 }
  navigateWithFallback(method, withQuery('/pages/web/trusted', query))
  return true
}

interface AgreementToSign {
  signUrl?: Text
  instanceId?: number | string | null
  signerToken?: Text
  title?: string
  method?: OpenMethod
}

export function openAgreementSignPage({ signUrl, instanceId, signerToken, title = '协议签署', method }: AgreementToSign): boolean {
  const url = trimmed(signUrl) || (instanceId && mergeUrlQueryParams(buildWebUrl('/agreement/sign'), { instanceId, signerToken }))
  if (!url) {
    showPageUnavailableToast('缺少协议签署入口')
    return false
  }
  return openTrustedWebPage(url, title, { method, authEnabled: true })
}

/** One of the app's documents: "service", "privacy" and so on. */
export function openDocPage(type: string, title = '', { method = 'navigateTo' }: { method?: OpenMethod } = {}): true {
  navigateWithFallback(method, withQuery('/pages/doc/webview', { type, title: resolvePageTitle(title) }))
  return true
}

/** The address of an app page as the backend names it, in the form that the page table has. */
export function normalizeTargetPath(value?: Text): string {
  const [path = '', ...query] = trimmed(value).split('?')
  if (!path && !query.length) return ''
  const full = path.startsWith('/') ? path : `/${path}`
  return [MOVED_PAGES.get(full) ?? full, ...query].join('?')
}

export function inferTargetType(value?: Text): 'tab' | 'web' | 'page' {
  if (!trimmed(value)) return 'tab'
  if (/^https?:/i.test(trimmed(value))) return 'web'
  return TAB_PAGE_PATHS.has(pathOf(normalizeTargetPath(value))) ? 'tab' : 'page'
}

interface Target {
  targetType?: Text
  targetValue?: Text
  title?: Text
  authEnabled?: boolean
  /** For web pages only. */
  queryParams?: UrlParams
}

/** Opens what the backend named; false when that can't be opened at all. */
export function navigateToTarget({ targetType, targetValue, title, authEnabled, queryParams }: Target): boolean {
  if (!trimmed(targetValue)) {
    showPageUnavailableToast('暂未配置跳转地址')
    return false
  }
  const type = targetType?.toLowerCase()
  if (type === 'web') return openTrustedWebPage(trimmed(targetValue), title, { authEnabled, queryParams })

  const path = normalizeTargetPath(targetValue)
  void openPage(path, type === 'tab' || TAB_PAGE_PATHS.has(pathOf(path)) ? [switchTab, navigateTo] : undefined)
  return true
}

interface FeatureTarget {
  name?: string
  regionAccessOpen?: boolean
  targetType?: Text
  targetValue?: Text
  targetWebviewAuthEnabled?: boolean
  targetQueryParams?: UrlParams
  blockedTargetType?: Text
  blockedTargetValue?: Text
  blockedTargetWebviewAuthEnabled?: boolean
  blockedTargetQueryParams?: UrlParams
}

/** Opens a feature, or the page that says it is closed in the user's region. */
export function openFeatureTarget(feature: FeatureTarget): boolean {
  const { name, regionAccessOpen = true, targetValue, blockedTargetValue } = feature
  if (regionAccessOpen) {
    return navigateToTarget({
      targetType: feature.targetType || inferTargetType(targetValue),
      targetValue,
      title: name,
      authEnabled: feature.targetWebviewAuthEnabled,
      queryParams: feature.targetQueryParams,
    })
  }
  const targetType = feature.blockedTargetType || inferTargetType(blockedTargetValue)
  const value = trimmed(blockedTargetValue)
  const query = {
    featureName: name || undefined,
    targetType,
    targetValue: (targetType === 'web' ? mergeUrlQueryParams(value, feature.blockedTargetQueryParams ?? {}) : value) || undefined,
    targetAuth: feature.blockedTargetWebviewAuthEnabled ? 1 : undefined,
  }
  navigateWithFallback('navigateTo', withQuery('/pages/feature/unavailable', query))
  return false
}

export const isOn = (flag?: Flag) => flag === true || flag === 1

export function openFeatureItem(item?: FeatureItem | null): boolean {
  if (!item) return false
  const queryParams = { featureId: item.feature_item_id || item.id }
  return openFeatureTarget({
    name: item.name,
    regionAccessOpen: item.region_access_open !== false,
    targetType: item.target_type,
    targetValue: item.target_value,
    targetWebviewAuthEnabled: isOn(item.target_webview_auth_enabled),
    targetQueryParams: queryParams,
    blockedTargetType: item.blocked_target_type,
    blockedTargetValue: item.blocked_target_value,
    blockedTargetWebviewAuthEnabled: isOn(item.blocked_target_webview_auth_enabled),
    blockedTargetQueryParams: queryParams,
  })
}

export function openTargetOrHome({ targetType = 'tab', targetValue, title, authEnabled }: Omit<Target, 'queryParams'>): boolean {
  if (trimmed(targetValue)) return navigateToTarget({ targetType, targetValue, title, authEnabled })
  void switchTab(HOME)
  return true
}
