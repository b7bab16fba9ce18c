import type dayjs from 'dayjs'

import type { UserInfo } from '@/stores/auth'
import { normalizeImagesList } from '@/utils/community/images'
import type { CommunityPost } from '@/utils/community/post'
import { momentOf, readTime } from '@/utils/dates'
import { recordsOf } from '@/utils/record'
import { beginOf } from '@/utils/text'

/** An entry as the backend sends it. */
export interface DiaryEntry {
  id: number
  user_id?: number
  title?: string
  content?: string
  /** A list, such a list as JSON text, one address, or a record with `items`. */
  images?: unknown
  create_time?: string
  created_at?: string
  update_time?: string
  like_count?: number
  comment_count?: number
  author?: CommunityPost['author']
}

/** What a day of the calendar shows. */
export interface DiarySummary {
  day: number
  count: number
  cover?: string
  cover_url?: string
  text?: string
  excerpt?: string
  latest_diary_id?: number
  latest_time?: string
}

export interface CalendarDay {
  day: number
  future: boolean
  today: boolean
  hasRecord: boolean
  cover: string
  /** Only without a cover. */
  text: string
}

const SNIPPET = 22

/** The days that have entries, by their number. */
export function normalizeCalendarSummaries(summaries: unknown): Map<number, DiarySummary> {
  const days = recordsOf<DiarySummary>(summaries).map(summary => ({
    ...summary,
    day: Number(summary.day) || 0,
    count: Number(summary.count) || 0,
    cover: summary.cover || summary.cover_url,
    text: String(summary.text || summary.excerpt || ''),
  }))
  return new Map(days.filter(({ day, count }) => day && count > 0).map(summary => [summary.day, summary]))
}

const snippet = (text = '') => {
  const line = text.replace(/\s+/g, ' ').trim()
  return line.length > SNIPPET ? `${beginOf(line, SNIPPET)}...` : line
}

/** A month in weeks from Sunday: so many empty cells before the 1st, then its days. */
export function calendarOf(month: dayjs.Dayjs, today: dayjs.Dayjs, summaries: Map<number, DiarySummary>) {
  const days = Array.from({ length: month.daysInMonth() }, (_, index): CalendarDay => {
    const date = month.date(index + 1)
    const { cover = '', text = '' } = summaries.get(index + 1) ?? {}
    return {
      day: index + 1,
      future: date.isAfter(today, 'day'),
      today: date.isSame(today, 'day'),
      hasRecord: summaries.has(index + 1),
      cover,
      text: cover ? '' : snippet(text),
    }
  })
  return { blanks: month.date(1).day(), days }
}

/** Entries as cards, newest first; what has no time or belongs to another month isn't shown. */
export function normalizeDiaries(entries: unknown, month: dayjs.Dayjs, writer: UserInfo | null): CommunityPost[] {
  return recordsOf<DiaryEntry>(entries)
    .map(entry => ({ entry, time: entry.create_time || entry.created_at || entry.update_time }))
    .filter(({ entry, time }) => Number(entry.id) > 0 && readTime(time).isSame(month, 'month'))
    .sort((one, other) => momentOf(other.time) - momentOf(one.time))
    .map(({ entry, time }) => ({
      id: Number(entry.id),
      user_id: entry.user_id ?? (Number(writer?.id) || undefined),
      author: entry.author ?? { id: Number(writer?.id), nickname: writer?.nickname || '萌宠星人', avatar: writer?.avatar },
      content: String(entry.content || entry.title || ''),
      images: imagesOf(entry.images),
      like_count: Number(entry.like_count) || 0,
      comment_count: Number(entry.comment_count) || 0,
      visibility: 'private',
      create_time: time,
    }))
}

/** Here a plain text is one address. */
function imagesOf(images: unknown): string[] {
  if (typeof images !== 'string') return normalizeImagesList(images)
  try {
    return imagesOf(JSON.parse(images))
  } catch {
    return [images.trim()].filter(Boolean)
  }
}
