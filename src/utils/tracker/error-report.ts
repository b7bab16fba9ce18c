import { now, openPages, phone, topPage } from '@/phone'
import { postInBackground } from '@/utils/api/background-post'
import { fieldsOf, isRecord } from '@/utils/record'
import { hideSecrets, isSecretName } from '@/utils/secrets'
import { clipText } from '@/utils/text'

interface ErrorContext {
  /** Which hook caught the error. */
  type?: string
  info?: string
  route?: string
  pageStack?: string[]
  componentTrace?: string
  extra?: unknown
}

interface ErrorInfo {
  errorName: string
  message: string
  stack: string
}

const UNKNOWN = '未知错误'
const SAME_ERROR_EVERY = 5000
const MOST_A_MINUTE = 20

/** Cut first: what is left of a long secret still stands behind its name. */
const cutText = (value: unknown, max: number) => hideSecrets(clipText(value, max))

const cutStack = (stack: unknown) =>
  String(stack)
    .split(/\r?\n/)
    .map(line => cutText(line, 180))
    .filter(Boolean)
    .slice(0, 6)
    .join('\n')

/** Whatever was thrown, as a name, a message and a short stack. */
export function normalizeErrorInfo(thrown: unknown): ErrorInfo {
  if (thrown instanceof Error) {
    const { name = 'Error', message, stack } = thrown
    return {
      errorName: cutText(name || 'Error', 80),
      message: cutText(message || UNKNOWN, 300),
      stack: cutStack(stack || `${name || 'Error'}: ${message || UNKNOWN}`),
    }
  }
  if (typeof thrown !== 'object' || thrown === null) {
    const message = cutText(thrown || UNKNOWN, 300) || UNKNOWN
    return { errorName: 'Error', message, stack: cutStack(message) }
  }

  const record = thrown as Record<string, unknown>
  const reason = record.reason ?? record.error ?? record.err ?? record
  if (reason instanceof Error) return normalizeErrorInfo(reason)
  const cause = fieldsOf(reason)
  const message = cutText(cause.message || record.message || record.errMsg || record.stack || written(reason), 300) || UNKNOWN
  return { errorName: cutText(cause.name || record.name || 'Error', 80), message, stack: cutStack(cause.stack || record.stack || message) }
}

function written(value: unknown): string {
  try {
    return JSON.stringify(value, (name, field: unknown) => (isSecretName(name) ? undefined : field)) ?? ''
  } catch {
    return ''
  }
}

function routeOf(path: unknown): string {
  const route = cutText(path, 160)
  return route && !route.startsWith('/') ? `/${route}` : route
}

const routesOfOpenPages = () =>
  openPages()
    .map(page => routeOf(page.route))
    .filter(Boolean)
    .slice(-10)

function systemInfo() {
  try {
    const { platform, system, appVersion, brand, model } = phone.device.system()
    return {
      platform: cutText(platform, 32),
      system: cutText(system, 64),
      version: cutText(appVersion, 64),
      brand: cutText(brand, 64),
      model: cutText(model, 120),
    }
  } catch {
    return undefined
  }
}

function buildReport(error: unknown, { type, info, route, pageStack, componentTrace, extra }: ErrorContext) {
  const report = {
    type: cutText(type || 'unknown', 64),
    ...normalizeErrorInfo(error),
    route: routeOf(route || topPage()?.route),
    pageStack: pageStack ?? routesOfOpenPages(),
    componentTrace: cutText(componentTrace || info, 500),
    occurredAt: new Date(now()).toISOString(),
    systemInfo: systemInfo(),
    extra: isRecord(extra) ? extra : undefined,
  }
  const { errorName, message, stack } = report
  return { ...report, fingerprint: computeErrorFingerprint(report.type, errorName, message, report.route, stack.split('\n')[0] ?? '') }
}

/** The same error at the same place has the same one. */
export function computeErrorFingerprint(...parts: string[]): string {
  let hash = 5381
  for (const unit of parts.join('|').split('')) hash = Math.imul(hash, 33) ^ unit.charCodeAt(0)
  return `fe_${(hash >>> 0).toString(36)}`
}

let reportTimestamps: number[] = []
const reportFingerprintTimes = new Map<string, number>()

/** True for a repeat within seconds and for what a minute has too many of; else the report counts as sent. */
export function shouldDropErrorReport(fingerprint: string): boolean {
  const time = now()
  reportTimestamps = reportTimestamps.filter(sentAt => time - sentAt < 60_000)
  for (const [known, sentAt] of reportFingerprintTimes) if (time - sentAt >= SAME_ERROR_EVERY) reportFingerprintTimes.delete(known)
  if (reportTimestamps.length >= MOST_A_MINUTE || reportFingerprintTimes.has(fingerprint)) return true
  reportTimestamps.push(time)
  reportFingerprintTimes.set(fingerprint, time)
  return false
}

/** Tells the backend of an error that nobody handled. */
export function reportClientError(error: unknown, context: ErrorContext = {}): void {
  try {
    const report = buildReport(error, context)
    if (!report.message && !report.stack) return
    if (!shouldDropErrorReport(report.fingerprint)) postInBackground('/app/error-report', report).catch(() => {})
  } catch {
    // Reporting that a report failed would never end.
  }
}
