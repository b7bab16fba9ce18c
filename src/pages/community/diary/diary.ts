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
