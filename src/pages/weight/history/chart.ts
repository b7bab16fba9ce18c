import { toDecimals } from '@/utils/numbers'

export interface ChartEntry {
  label: string
  value: number
}
export interface ChartPoint extends ChartEntry {
  x: number
  y: number
}

/** Where the plot ends on each side of the chart, in px. */
export const PLOT = { left: 32, right: 32, top: 36, bottom: 52 }
const LINES = 5
const TOOLTIP = { width: 140, height: 68, beside: 16, above: 12 }
/** A finger further away than this means no point. */
const REACH = 44

export interface ChartLayout {
  points: ChartPoint[]
  /** The grid lines with their values, from top to bottom. */
  lines: { y: number; label: string }[]
  /** The points whose dates are written below. */
  dates: ChartPoint[]
  baseline: number
}

/** Where everything stands in a chart of this size; nothing can be drawn of values that aren't all numbers. */
export function layOutChart(data: readonly ChartEntry[], width: number, height: number): ChartLayout | undefined {
  const values = data.map(({ value }) => value)
  if (!values.length || !values.every(Number.isFinite)) return undefined
  const [most, least] = [Math.max(...values), Math.min(...values)]
  const margin = 0.1 * (most - least || Math.max(Math.abs(most), Math.abs(least), 1))
  const [top, bottom] = [most + margin, least - margin]
  const baseline = height - PLOT.bottom
  const plotHeight = baseline - PLOT.top
  const step = (width - PLOT.left - PLOT.right) / Math.max(1, data.length - 1)

  const points = data.map((entry, index) => ({
    ...entry,
    x: PLOT.left + step * index,
    y: baseline - plotHeight * ((entry.value - bottom) / (top - bottom)),
  }))
  const labels = axisLabels(Array.from({ length: LINES }, (_, line) => top - ((top - bottom) / (LINES - 1)) * line))
  const lines = labels.map((label, line) => ({ y: PLOT.top + (plotHeight / (LINES - 1)) * line, label }))
  return { points, lines, dates: datedPoints(points), baseline }
}

/** As few decimals as tell the lines apart: a cat's month is a matter of grams. */
function axisLabels(values: number[]): string[] {
  const written = [0, 1, 2, 3].map(decimals => values.map(value => toDecimals(value, decimals)))
  return written.find(labels => new Set(labels).size === LINES) ?? written.at(-1)!
}

/** Up to eight points all have their date; of more only so many that they can be read. */
function datedPoints(points: ChartPoint[]): ChartPoint[] {
  const last = points.length - 1
  const every = Math.max(1, Math.round(last / Math.max(Math.min(points.length, 6) - 1, 1)))
  return points.filter((_, index) => index % every === 0 || index === last)
}

export function nearestPoint(points: readonly ChartPoint[], x: number, y: number): ChartPoint | undefined {
  let nearest: ChartPoint | undefined
  let shortest = Infinity
  for (const point of points) {
    const distance = Math.hypot(point.x - x, point.y - y)
    if (distance >= shortest) continue
    nearest = point
    shortest = distance
  }
  return shortest <= REACH ? nearest : undefined
}

const within = (value: number, most: number) => Math.min(Math.max(0, value), Math.max(0, most))

/** Beside the point and above it, as long as the chart has room there. */
export function placeTooltip({ x, y }: ChartPoint, width: number, height: number) {
  const right = x + TOOLTIP.beside
  const left = right + TOOLTIP.width > width ? x - TOOLTIP.width - TOOLTIP.beside : right
  const above = y - TOOLTIP.height - TOOLTIP.above
  const top = above < 0 ? y + TOOLTIP.above : above
  return { left: within(left, width - TOOLTIP.width), top: within(top, height - TOOLTIP.height) }
}

export function formatTooltipValue(value: number): string {
  const size = Math.abs(value)
  return toDecimals(value, size >= 1000 ? 0 : size >= 100 ? 1 : 2)
}
