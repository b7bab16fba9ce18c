import { numberOf, roundTo } from '@/utils/numbers'
import type { PetProfile } from '@/utils/pet/profile'
import { fieldsOf, recordsOf } from '@/utils/record'

import type { RecordPagination } from '../paging'

export interface WeightRecord {
  id: number
  weight: number
  unit?: string
  /** Local time, "YYYY-MM-DDTHH:MM:00". */
  recordedAt: string
  note?: string
}

/** What all of a pet's weights together say. */
export interface WeightSummary {
  latestWeight?: number
  previousWeight?: number
  changeDirection?: 'up' | 'down' | 'flat' | 'none'
  changeValue?: number
  latestRecordedAt?: string
  totalRecords: number
  unit?: string
}

/** What is healthy for the pet's breed and age. */
export interface WeightRange {
  minWeight?: number
  maxWeight?: number
  latestWeight?: number
  latestWeightStatus?: 'normal' | 'low' | 'high' | ''
  /** How far the latest weight lies outside. */
  difference?: number
  unit?: string
  ageGroupLabel?: string
}

export interface WeightList {
  records?: WeightRecord[]
  pagination?: RecordPagination
  summary?: Partial<WeightSummary>
}

export const weightChartRanges = [
  { value: '7d', label: '近7天', days: 7 },
  { value: '15d', label: '近半个月', days: 15 },
  { value: '30d', label: '近30天', days: 30 },
  { value: '180d', label: '近半年', days: 180 },
  { value: '365d', label: '近一年', days: 365 },
  { value: '1095d', label: '近三年', days: 1095 },
] as const
export type ChartRange = (typeof weightChartRanges)[number]['value']

export const emptySummary = (): WeightSummary => ({ changeDirection: 'none', totalRecords: 0 })

/** A record without a weight says nothing. */
export const readWeights = (records: unknown): WeightRecord[] =>
  recordsOf<WeightRecord>(records).flatMap(record => {
    const weight = numberOf(record.weight)
    return weight === undefined ? [] : { ...record, weight: roundTo(weight, 3) }
  })

/** The summary in hand with what an answer brought. */
export function readSummary(held: WeightSummary, answered: unknown): WeightSummary {
  const summary = { ...held, ...(fieldsOf(answered) as Partial<WeightSummary>) }
  return {
    ...summary,
    latestWeight: numberOf(summary.latestWeight),
    previousWeight: numberOf(summary.previousWeight),
    changeValue: numberOf(summary.changeValue),
    totalRecords: numberOf(summary.totalRecords) ?? 0,
  }
}

export function readRange(answered: WeightRange | undefined, { latestWeight }: WeightSummary): WeightRange | undefined {
  return (
    answered && {
      ...answered,
      minWeight: numberOf(answered.minWeight),
      maxWeight: numberOf(answered.maxWeight),
      difference: numberOf(answered.difference),
      latestWeight: numberOf(answered.latestWeight) ?? latestWeight,
    }
  )
}

export const isBreedMissing = (pet: PetProfile | undefined) => pet !== undefined && !String(pet.breed ?? '').trim()
