import { WEB_BASE_URL } from '@/config/settings'

import { safeDecode } from './paths'
import { trimmed } from './text'

interface UrlAuthority {
  /** As it was given, trimmed. */
  url: string
  /** In lower case, without brackets and port. */
  hostname: string
  /** "https:" */
  protocol: string
  hasCredentials: boolean
}

/** The address of an accepted check is the one to open: its host is the checked one for every web engine. */
export type UrlCheckResult = { ok: true; url: string; hostname: string; protocol: string } | { ok: false; reason: Refusal; message: string }

const webDomain = new URL(WEB_BASE_URL).hostname.replace(/^www\./, '')

/** Whose pages the app's web view may show. "*.domain" stands for the sub-domains of a domain, not for the domain itself. */
export const TRUSTED_WEB_HOSTS = (import.meta.env.VITE_TRUSTED_WEB_HOSTS || `${webDomain},*.${webDomain}`)
  .split(',')
  .map(host => host.trim().toLowerCase())
  .filter(Boolean)

const REFUSALS = {
  empty: '页面地址不能为空',
  invalid: '页面地址格式不正确',
  protocol: '仅支持 HTTPS 页面地址',
  credentials: '页面地址中不允许包含账号或口令',
  ip: '不允许使用 IP 地址作为页面域名',
  localhost: '不允许使用 localhost 作为页面域名',
  host: `仅允许打开 ${TRUSTED_WEB_HOSTS[0]?.replace('*.', '')} 及其子域名页面`,
}
type Refusal = keyof typeof REFUSALS

const refused = (reason: Refusal, message = REFUSALS[reason]): UrlCheckResult => ({ ok: false, reason, message })

/** Takes an address apart as a person reads it; nothing when it isn't one, or when engines could read another host. */
export function parseUrlAuthority(value: unknown): UrlAuthority | undefined {
  const url = trimmed(value)
  const [, scheme, authority = ''] = /^([a-z][a-z\d+.-]*):\/\/([^/?#\s]+)(?=[/?#]|$)/i.exec(url) ?? []
  const host = authority.slice(authority.lastIndexOf('@') + 1)
  const [, inBrackets, plain] = /^(?:\[([^\]]+)\]|([a-z\d.-]+))(?::\d+)?$/i.exec(host) ?? []
  const hostname = (inBrackets ?? plain)?.toLowerCase()
  if (!scheme || !hostname) return undefined
  return { url, hostname, protocol: `${scheme.toLowerCase()}:`, hasCredentials: authority.includes('@') }
}

/** Web engines share this parser: what it reads must lead to the host that was checked. */
function accepted({ url, hostname, protocol }: UrlAuthority): UrlCheckResult {
  try {
    const read = new URL(url)
    if (read.hostname.replace(/^\[|\]$/g, '') === hostname) return { ok: true, url: read.href, hostname, protocol }
  } catch {
    // Not an address after all.
  }
  return refused('invalid')
}

const isIpAddress = (host: string) => /^\d{1,3}(\.\d{1,3}){3}$/.test(host) || host.includes(':')
const isLocalhost = (host: string) => host === 'localhost' || host.endsWith('.localhost')
const matchesTrustedHost = (host: string) =>
  TRUSTED_WEB_HOSTS.some(trusted => (trusted.startsWith('*.') ? host.endsWith(trusted.slice(1)) : host === trusted))

/** For pages that open inside the app. */
export function validateTrustedWebUrl(value: unknown): UrlCheckResult {
  if (!trimmed(value)) return refused('empty')
  const parsed = parseUrlAuthority(value)
  if (!parsed) return refused('invalid')
  if (parsed.protocol !== 'https:') return refused('protocol')
  if (parsed.hasCredentials) return refused('credentials')
  if (isIpAddress(parsed.hostname)) return refused('ip')
  if (isLocalhost(parsed.hostname)) return refused('localhost')
  if (!matchesTrustedHost(parsed.hostname)) return refused('host')
  return accepted(parsed)
}

/** For pages of others, on any host. */
export function validateHttpUrl(value: unknown): UrlCheckResult {
  if (!trimmed(value)) return refused('empty')
  const parsed = parseUrlAuthority(value)
  if (!parsed) return refused('invalid')
  return isWeb(parsed) ? accepted(parsed) : refused('protocol', '仅支持 HTTP 或 HTTPS 页面地址')
}

const isWeb = ({ protocol }: UrlAuthority) => protocol === 'https:' || protocol === 'http:'

export type UrlParams = Record<string, string | number | null | undefined>

const LONGEST_PARAM = 128

function paramText(value: UrlParams[string]): string {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : ''
  const text = trimmed(value)
  // Control characters and halves of characters can't stand in an address.
  return text.length > LONGEST_PARAM || /[\p{Cc}\p{Cs}]/u.test(text) ? '' : text
}

const nameOf = (part: string) => safeDecode(part.split('=')[0]?.replaceAll('+', ' '))

/** The address with these parameters in its query, in place of any of the same name; empty ones are left out. */
export function mergeUrlQueryParams(value: unknown, params: UrlParams): string {
  const url = trimmed(value)
  const parsed = parseUrlAuthority(url)
  if (!parsed || !isWeb(parsed)) return url
  const added = new Map(
    Object.entries(params)
      .map(([name, param]) => [name.trim(), paramText(param)] as const)
      .filter(([name, text]) => name && text),
  )
  if (!added.size) return url
  const [, base = '', query = '', fragment = ''] = /^([^?#]*)(?:\?([^#]*))?(#.*)?$/s.exec(url) ?? []
  const parts = query.split('&').filter(part => part && !added.has(nameOf(part)))
  for (const [name, text] of added) parts.push(`${encodeURIComponent(name)}=${encodeURIComponent(text)}`)
  return `${base}?${parts.join('&')}${fragment}`
}
