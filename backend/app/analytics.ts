import { area, bodyOf, ok, refuse, textOf, type Input } from '../http'

const MOST_EVENTS = 100

/** What the app tells of its use and of its errors. Guests may send too. */
export const analytics = area()

const received = new Set<string>()

const isRecord = (value: unknown): value is Input => typeof value === 'object' && value !== null && !Array.isArray(value)

/** An event that comes again after a lost answer counts once. */
analytics.post('/analytics/events', async call => {
  const { context, events } = await bodyOf(call)
  if (!isRecord(context) || !Array.isArray(events) || !events.every(isRecord)) return refuse(400, 'INVALID_INPUT', '统计数据格式不正确')
  if (events.length > MOST_EVENTS) refuse(413, 'TOO_MANY_EVENTS', '一次上报的事件过多')
  for (const { eventName } of events) {
    if (!/^[a-z][a-z0-9_]{1,63}$/.test(String(eventName))) refuse(422, 'INVALID_EVENT', '事件名称不正确')
  }
  const before = received.size
  for (const { eventId } of events) received.add(textOf(eventId, { name: '事件编号', min: 1, max: 64 }))
  return ok<{ accepted: number }>(call, { accepted: received.size - before })
})

/** Shown where the backend runs, so that whoever builds the app sees them. */
analytics.post('/app/error-report', async call => {
  const { type, errorName, message, route, stack } = await bodyOf(call)
  const what = textOf(message, { name: '错误信息', min: 1, max: 300 })
  console.warn(`[app] ${type} at ${route || 'no page'}: ${errorName}: ${what}\n${stack}`)
  return ok(call)
})
