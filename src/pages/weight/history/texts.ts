import { DAY, formatTime, momentOf } from '@/utils/dates'
import { toDecimals } from '@/utils/numbers'
import { formatWeightValue } from '@/utils/pet/profile'

import { weightChartRanges, type ChartRange, type WeightRange, type WeightRecord, type WeightSummary } from './records'

export const getTrendIcon = (direction: string | undefined) =>
  direction === 'up' || direction === 'down' ? `trend-${direction}` : 'trend-flat'

const formatDate = (time: string | undefined) => formatTime(time, 'YYYY.MM.DD') || '--/--'

export interface TimelineEntry extends WeightRecord {
  date: string
  time: string
  trendDirection: 'up' | 'down' | 'flat' | 'none'
  deltaText: string
}

/** Newest first, each compared with the one before it in time; the oldest one loaded has nothing to be compared with. */
export function decorateRecords(records: readonly WeightRecord[], petUnit: string): TimelineEntry[] {
  return records.map((record, index) => {
    const entry = { ...record, date: formatDate(record.recordedAt), time: formatTime(record.recordedAt, 'HH:mm') || '--:--' }
    const before = records[index + 1]?.weight
    if (before === undefined) return { ...entry, trendDirection: 'none', deltaText: '' }
    const change = toDecimals(record.weight - before, 2)
    if (Number(change) === 0) return { ...entry, trendDirection: 'flat', deltaText: '与上次持平' }
    const isUp = Number(change) > 0
    return { ...entry, trendDirection: isUp ? 'up' : 'down', deltaText: `较上次 ${isUp ? '+' : ''}${change}${record.unit || petUnit}` }
  })
}

const CHIPS: Record<string, string> = { normal: '正常', low: '偏轻', high: '偏重' }

function judgement({ latestWeightStatus: status, difference }: WeightRange, unit: string): string {
  const by = difference !== undefined && `${formatWeightValue(difference)}${unit}`
  if (status === 'normal') return '在健康区间'
  if (status === 'low') return by ? `低于下限 ${by}` : '略低于建议值'
  if (status === 'high') return by ? `高出上限 ${by}` : '略高于建议值'
  return '数据不足'
}

/** What the card says of the healthy range; nothing while a bound or the weight is missing. */
export function describeRange(range: WeightRange | undefined, fallbackUnit: string) {
  if (range?.latestWeight === undefined || range.minWeight === undefined || range.maxWeight === undefined) return undefined
  const unit = range.unit || fallbackUnit
  return {
    status: range.latestWeightStatus,
    chipText: CHIPS[range.latestWeightStatus ?? ''] ?? '参考值',
    rangeText: `${formatWeightValue(range.minWeight)}-${formatWeightValue(range.maxWeight)}${unit}`,
    description: `最新体重 ${formatWeightValue(range.latestWeight)}${unit} · ${judgement(range, unit)}`,
    ageLabel: range.ageGroupLabel || '全龄',
  }
}

export function describeTrend(
  { changeDirection: direction, changeValue }: Pick<WeightSummary, 'changeDirection' | 'changeValue'>,
  unit: string,
): string {
  if (changeValue === undefined || !direction || direction === 'none' || direction === 'flat') return '保持稳定'
  return `${direction === 'up' ? '上升' : '下降'} ${toDecimals(Math.abs(changeValue), 2)}${unit}`
}

export const describeUpdate = ({ latestRecordedAt }: WeightSummary) =>
  latestRecordedAt ? `${formatDate(latestRecordedAt)} 更新` : '等待首条记录'

/** The period of a chart, from the first moment of its first day until now. */
export function getDateRange(range: ChartRange, now: number) {
  const { days } = weightChartRanges.find(({ value }) => value === range)!
  const start = new Date(now - days * DAY)
  start.setHours(0, 0, 0, 0)
  return { startDate: start.toISOString(), endDate: new Date(now).toISOString() }
}

/** The weights in the order of time, as points of the chart. */
export const toChartSeries = (records: readonly WeightRecord[]) =>
  records
    .toSorted((one, other) => momentOf(one.recordedAt) - momentOf(other.recordedAt) || one.id - other.id)
    .map(({ recordedAt, weight }) => ({ label: formatTime(recordedAt, 'MM/DD'), value: weight }))
