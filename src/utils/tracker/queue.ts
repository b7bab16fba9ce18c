import { log, now } from '@/phone'

import { postInBackground } from '@/utils/api/background-post'
import { createRequestError } from '@/utils/api/backend'
import { fieldsOf, isRecord, type Fields } from '@/utils/record'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { clipText } from '@/utils/text'
import { trackerContext } from './context'
import { cleanQuery, normalizePagePath, type TrackerEvent } from './events'

const QUEUE = 'pet:event_queue'
/** Where an earlier version kept the pages that were visited. */
const OLD_QUEUE = 'pet:page_visit_queue'

const MOST_EVENTS = 200
const MOST_IN_BATCH = 30
const LONGEST_BATCH = 30_720
const SEND_AT_ONCE = 10
const SEND_DELAY = 2000
const WRITE_DELAY = 500
const RETRY_DELAYS = [1000, 3000, 10_000, 30_000, 60_000]
const PERMANENT_STATUSES = new Set([400, 401, 403, 404, 405, 410, 413, 415, 422])
const SUSPENSION_MINUTES = 10

let queue: TrackerEvent[] = []
let loaded = false
let writeTimer: ReturnType<typeof setTimeout> | undefined
let flushTimer: ReturnType<typeof setTimeout> | undefined
let flushing = false
let flushAgain = false
let failures = 0
let suspendedUntil = 0

/** Takes up, once in a run, what the last one left unsent. */
export function loadEventQueue() {
  if (loaded) return
  loaded = true
  const kept = storedList(QUEUE).filter(event => event.eventId && event.eventName) as unknown as TrackerEvent[]
  const migrated = storedList(OLD_QUEUE)
    .filter(visit => visit.visitId && visit.routePath)
    .map(eventOfVisit)
  queue = [...kept, ...migrated].slice(-MOST_EVENTS)
  if (migrated.length) persistEventQueue()
  removeStorage(OLD_QUEUE)
  if (queue.length) scheduleFlush()
}

function storedList(key: string): Fields[] {
  const stored = readStorage(key)
  try {
    const list: unknown = typeof stored === 'string' ? JSON.parse(stored) : stored
    return Array.isArray(list) ? list.filter(isRecord) : []
  } catch (error) {
    log.warn(`"${key}" holds no list`, error)
    return []
  }
}

const eventOfVisit = (visit: Fields): TrackerEvent => ({
  eventId: clipText(visit.visitId, 64),
  eventName: 'page_view',
  eventType: 'auto',
  occurredAt: Date.parse(String(visit.occurredAt)) || now(),
  sessionId: clipText(visit.sessionId, 64) || 'legacy',
  pagePath: normalizePagePath(visit.routePath),
  referrerPath: normalizePagePath(visit.referrerPath),
  pageTitle: clipText(visit.pageTitle, 255),
  ...(isRecord(visit.query) && { query: cleanQuery(visit.query) }),
})

export function enqueueEvent(event: TrackerEvent | undefined) {
  if (!event) return
  loadEventQueue()
  queue = [...queue, event].slice(-MOST_EVENTS)
  writeTimer ??= setTimeout(persistEventQueue, WRITE_DELAY)
  scheduleFlush({ immediate: queue.length >= SEND_AT_ONCE })
}

/** Writes the queue at once. */
export function persistEventQueue() {
  clearTimeout(writeTimer)
  writeTimer = undefined
  writeStorage(QUEUE, JSON.stringify(queue))
}

/** The next flush replaces the one that was planned; none runs before a suspension is over. */
function scheduleFlush({ immediate = false, delayMs }: { immediate?: boolean; delayMs?: number } = {}) {
  clearTimeout(flushTimer)
  const delay = delayMs ?? (immediate ? 0 : SEND_DELAY)
  flushTimer = setTimeout(() => void flushEventQueue({ immediate }), Math.max(delay, suspendedUntil - now()))
}

/** Sends what waits, batch after batch; one that isn't immediate leaves a small rest for the next time. */
export async function flushEventQueue({ immediate = false } = {}): Promise<void> {
  loadEventQueue()
  clearTimeout(flushTimer)
  if (flushing) {
    flushAgain = true
    return
  }
  flushing = true
  const delayMs = await sendQueue(immediate)
  flushing = false
  const again = flushAgain
  flushAgain = false
  if (!queue.length) return
  if (again) scheduleFlush({ immediate: true })
  else if (delayMs !== undefined) scheduleFlush({ delayMs })
}

/** Answers after which time to go on. */
async function sendQueue(immediate: boolean): Promise<number | undefined> {
  try {
    while (queue.length) {
      const batch = takeEventBatch()
      await sendEventBatch(batch)
      failures = 0
      suspendedUntil = 0
      // By id: a full queue may have dropped some of them while they were on their way.
      const sent = new Set(batch.map(event => event.eventId))
      queue = queue.filter(event => !sent.has(event.eventId))
      persistEventQueue()
      if (!immediate && queue.length < SEND_AT_ONCE) return SEND_DELAY
    }
    return undefined
  } catch (error) {
    const delay = handleReportFailure(error)
    persistEventQueue()
    return delay
  }
}

function takeEventBatch(): TrackerEvent[] {
  let length = 0
  const end = queue.findIndex((event, index) => {
    length += JSON.stringify(event).length
    return index > 0 && (index >= MOST_IN_BATCH || length > LONGEST_BATCH)
  })
  return end < 0 ? queue : queue.slice(0, end)
}

async function sendEventBatch(events: TrackerEvent[]) {
  const { succeeded, statusCode, body } = await postInBackground('/analytics/events', { context: trackerContext(), events })
  if (!succeeded) throw createRequestError(body.message || 'event report failed', { statusCode })
}

/** A refusal that no retry can change drops the queue; anything else is tried again, later each time. */
function handleReportFailure(error: unknown): number | undefined {
  const status = Number(fieldsOf(error).statusCode)
  if (!PERMANENT_STATUSES.has(status)) {
    failures += 1
    return RETRY_DELAYS[Math.min(failures, RETRY_DELAYS.length) - 1]
  }
  failures = 0
  suspendedUntil = now() + SUSPENSION_MINUTES * 60_000
  queue = []
  log.warn(`[tracker] suspended for ${SUSPENSION_MINUTES} minutes because of permanent failure (${status}).`)
  return undefined
}
