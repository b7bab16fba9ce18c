import type { RecordPagination } from '../paging'

/** What can be fed. The backend knows more kinds than those that the form treats in a way of their own. */
export interface DietCategoryOption {
  value: string
  label: string
  /** It comes from a brand, which has to be named. */
  hasBrand?: boolean
  defaultUnit?: string
  /** Under which its brands are listed; the kind's own value without it. */
  brandCategory?: string
}

export interface DietBrandOption {
  id: number | string
  name: string
}

export interface DietHomemadeItem {
  name: string
  amount?: number | null
  unit?: string
  note?: string
}

export interface DietRecord {
  id: number
  categoryLabel: string
  recordedAt: string
  brand?: { name?: string }
  items?: (DietHomemadeItem | string)[]
  amount?: number
  unit?: string
  note?: string
}

export interface DietList {
  records?: DietRecord[]
  pagination?: RecordPagination
  /** What all of the pet's records together say. */
  summary?: { latestRecordedAt?: string; totalRecords?: number; todayWaterAmount?: number }
}
