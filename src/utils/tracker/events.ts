import { now, topPage } from '@/phone'
import { timedId } from '@/utils/ids'
import { safeDecode } from '@/utils/paths'
import { isRecord, type Fields } from '@/utils/record'
import { hideSecrets, isSecretName } from '@/utils/secrets'
import { clipText } from '@/utils/text'

export interface TrackerEvent {
  eventId: string
  eventName: string
  eventType: 'auto' | 'business'
  occurredAt: number
  sessionId: string
  pagePath: string
  pageTitle?: string
  referrerPath?: string
  query?: Fields
  props?: Fields
  durationMs?: number
}

type EventOptions = Partial<Omit<TrackerEvent, 'eventId' | 'eventName' | 'occurredAt' | 'sessionId'>>

const SESSION_IDLE = 30 * 60_000

const session = { id: '', activeAt: 0 }

/** The id of this visit; half an hour without events ends it. */
export function touchTrackerSession(): string {
  if (!session.id || now() - session.activeAt > SESSION_IDLE) session.id = timedId('s', '_', 8)
  session.activeAt = now()
  return session.id
}

/** "/pages/pet/index", however the page was named. */
export function normalizePagePath(path: unknown): string {
  const bare = clipText(path, 300).replace(/[?#].*$/, '')
  return bare && clipText(`/${bare}`.replace(/\/+/g, '/'), 160)
}

/** Nothing for a name that can't be used. */
export function buildTrackerEvent(name: string, options: EventOptions = {}): TrackerEvent | undefined {
  const eventName = clipText(name, 64).toLowerCase()
  if (!/^[a-z][a-z0-9_]{1,63}$/.test(eventName)) return undefined
  const { eventType, query, props, durationMs } = options
  const pageTitle = clipText(options.pageTitle, 255)
  const referrerPath = normalizePagePath(options.referrerPath)
  return {
    eventId: timedId('ev', '_', 8),
    eventName,
    eventType: eventType === 'auto' ? 'auto' : 'business',
    occurredAt: now(),
    sessionId: touchTrackerSession(),
    pagePath: normalizePagePath(options.pagePath) || normalizePagePath(topPage()?.route),
    ...(pageTitle && { pageTitle }),
    ...(referrerPath && { referrerPath }),
    ...(query && { query }),
    ...(props && { props }),
    ...(durationMs !== undefined && { durationMs }),
  }
}

const DEEPEST = 3
const LONGEST_PROPS = 2048

/** A copy that is small, plain and without secrets; nothing when nothing is left. */
export function sanitizeProps(props: unknown): Fields | undefined {
  const clean = isRecord(props) ? cleanRecord(props, 0) : undefined
  return JSON.stringify(clean ?? {}).length > LONGEST_PROPS ? { _truncated: true } : clean
}

function clean(value: unknown, depth: number): unknown {
  if (value === null || value === undefined || depth > DEEPEST) return undefined
  if (typeof value === 'boolean') return value
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined
  if (Array.isArray(value)) {
    return value
      .slice(0, 20)
      .map(item => clean(item, depth + 1))
      .filter(item => item !== undefined)
  }
  if (isRecord(value)) return cleanRecord(value, depth)
  return hideSecrets(clipText(value, 200)) || undefined
}

function cleanRecord(record: Fields, depth: number): Fields | undefined {
  const fields = Object.entries(record)
    .slice(0, 32)
    .map(([name, value]) => [clipText(name, 60), value] as const)
    .filter(([name]) => name && !isSecretName(name))
    .map(([name, value]) => [name, clean(value, depth + 1)] as const)
    .filter(([, value]) => value !== undefined)
  return fields.length ? Object.fromEntries(fields) : undefined
}

/** An invitation's code gives a right, and the identifier of a sign-in can be a phone number. */
const PRIVATE = new Set(['code', 'identifier'])

/** Addresses in a query carry rights of their own (to sign, to join), so only their path is kept. */
export function cleanQuery(query: Fields): Fields {
  const readable = Object.entries(query)
    .filter(([name]) => !PRIVATE.has(name.toLowerCase()))
    .map(([name, value]) => [name, safeDecode(String(value ?? '')).replace(/^(\S*[/:][^\s?#]*)[?#].*$/s, '$1')] as const)
  return cleanRecord(Object.fromEntries(readable), 0) ?? {}
}
