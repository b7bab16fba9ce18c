export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** Where the service's people live: times without a zone are theirs. */
export const ZONE = '+08:00'
const OFFSET = 8 * HOUR

/** The wall clock of a moment there, as "YYYY-MM-DDTHH:MM:SS". */
export const wallClock = (moment: number) => new Date(moment + OFFSET).toISOString().slice(0, 19)

export const dayAt = (moment: number) => wallClock(moment).slice(0, 10)

/** The day so many days ago, or ahead when negative. */
export const dayBefore = (days: number, from = Date.now()) => dayAt(from - days * DAY)

export const today = () => dayBefore(0)

/** Whole months from a day until today. */
export function monthsSince(day: string): number {
  const [then, now] = [new Date(day), new Date(today())]
  const months = (now.getUTCFullYear() - then.getUTCFullYear()) * 12 + now.getUTCMonth() - then.getUTCMonth()
  return Math.max(0, now.getUTCDate() < then.getUTCDate() ? months - 1 : months)
}

/** A moment of the sample data: so many days ago at that time. */
export const daysAgo = (days: number, time = '09:00') => `${dayBefore(days)}T${time}:00`
