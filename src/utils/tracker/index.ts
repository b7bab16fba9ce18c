import { bus, log, now, phone, type OpenPage } from '@/phone'

import { keepNetworkType, refreshNetworkType } from './context'
import { buildTrackerEvent, cleanQuery, normalizePagePath, sanitizeProps, touchTrackerSession } from './events'
import { enqueueEvent, loadEventQueue } from './queue'

export { refreshNetworkType } from './context'
export { buildTrackerEvent, sanitizeProps, touchTrackerSession, type TrackerEvent } from './events'
export { enqueueEvent, flushEventQueue, persistEventQueue } from './queue'

const SAME_VIEW_WITHIN = 2000
const LONGEST_STAY = 6 * 3600_000

/** App-wide events that count as usage. */
const EVENT_BRIDGES = {
  'adoption:intention-submitted': 'adoption_apply_success',
  'auth:logged-out': 'logout',
}

let initialised = false

/** Runs once; whatever records an event calls it first. */
export function initTracker() {
  if (initialised) return
  initialised = true
  loadEventQueue()
  void refreshNetworkType()
  phone.network.onChange(keepNetworkType)
  for (const [heard, name] of Object.entries(EVENT_BRIDGES)) bus.on(heard, payload => trackEvent(name, payload))
}

/** Records what a user did. It never throws and never waits. */
export function trackEvent(name: string, props?: unknown) {
  quietly(name, () => enqueueEvent(buildTrackerEvent(name, { props: sanitizeProps(props) })))
}

function quietly(name: string, record: () => void) {
  try {
    initTracker()
    record()
  } catch (error) {
    log.warn(`the event "${name}" could not be recorded`, error)
  }
}

const recentViews = new Map<string, number>()
const openViews = new WeakMap<OpenPage, { pagePath: string; pageTitle: string; shownAt: number }>()
let lastPath = ''

/** Called with each page that comes into sight. */
export function trackPageView(page: OpenPage) {
  quietly('page_view', () => {
    const pagePath = normalizePagePath(page.route)
    const query = cleanQuery(page.query)
    void refreshNetworkType()

    const view = [touchTrackerSession(), pagePath, JSON.stringify(query)].join('|')
    for (const [known, seenAt] of recentViews) if (now() - seenAt >= SAME_VIEW_WITHIN) recentViews.delete(known)
    if (recentViews.has(view)) return
    recentViews.set(view, now())

    openViews.set(page, { pagePath, pageTitle: page.title, shownAt: now() })
    const referrerPath = lastPath === pagePath ? '' : lastPath
    enqueueEvent(buildTrackerEvent('page_view', { eventType: 'auto', pagePath, pageTitle: page.title, query, referrerPath }))
    lastPath = pagePath
  })
}

/** Called with the same page once it is out of sight. */
export function trackPageLeave(page: OpenPage) {
  quietly('page_leave', () => {
    const view = openViews.get(page)
    if (!view) return
    openViews.delete(page)
    const { shownAt, ...shown } = view
    const durationMs = Math.min(Math.max(now() - shownAt, 0), LONGEST_STAY)
    enqueueEvent(buildTrackerEvent('page_leave', { eventType: 'auto', ...shown, durationMs }))
  })
}
