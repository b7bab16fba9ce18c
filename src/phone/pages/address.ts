import type { Query } from './types'

/** Splits "/pages/pet/detail?id=3" into its route and its raw query values. */
export function parseAddress(url: string): { route: string; query: Query } {
  const [path = '', ...rest] = (url.split('#')[0] ?? '').split('?')
  return { route: path.trim().replace(/^\/+/, ''), query: parseQuery(rest.join('?')) }
}

export function parseQuery(text: string): Query {
  const query: Query = {}
  for (const pair of text.split('&')) {
    if (!pair) continue
    const equals = pair.indexOf('=')
    if (equals < 0) query[pair] = ''
    else query[pair.slice(0, equals)] = pair.slice(equals + 1)
  }
  return query
}

export function formatAddress(route: string, query: Query): string {
  const pairs = Object.entries(query).map(([key, value]) => `${key}=${value}`)
  return `/${route}${pairs.length ? `?${pairs.join('&')}` : ''}`
}
