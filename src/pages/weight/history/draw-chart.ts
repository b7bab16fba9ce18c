import { PLOT, type ChartLayout, type ChartPoint } from './chart'

type Context = CanvasRenderingContext2D

const LINE = '#4082FF'
const FONT = '12px sans-serif'
/** The least distance of two points that both have a dot, in px. */
const DOT_ROOM = 4

export function drawGround(context: Context, width: number, height: number) {
  context.clearRect(0, 0, width, height)
  context.fillStyle = gradient(context, 0, height, 'rgba(255, 255, 255, 0.95)', 'rgba(245, 246, 249, 0.85)')
  context.fillRect(0, 0, width, height)
}

export function drawChart(context: Context, { points, lines, dates, baseline }: ChartLayout, width: number, smooth: boolean) {
  const right = width - PLOT.right
  // A single point still shows as a short line.
  const path = points.length > 1 ? points : [points[0]!, { ...points[0]!, x: points[0]!.x + 1 }]

  context.lineWidth = 1
  context.strokeStyle = 'rgba(64, 130, 255, 0.08)'
  context.setLineDash([4, 6])
  for (const { y } of lines) strokeLine(context, PLOT.left, y, right, y)
  context.setLineDash([])
  context.strokeStyle = 'rgba(17, 26, 52, 0.1)'
  strokeLine(context, PLOT.left, PLOT.top, PLOT.left, baseline)
  strokeLine(context, PLOT.left, baseline, right, baseline)

  context.beginPath()
  context.moveTo(path[0]!.x, baseline)
  tracePoints(context, path, smooth)
  context.lineTo(path.at(-1)!.x, baseline)
  context.closePath()
  context.fillStyle = gradient(context, PLOT.top, baseline, 'rgba(64, 130, 255, 0.25)', 'rgba(64, 130, 255, 0)')
  context.fill()

  for (const [lineWidth, color] of [[6, 'rgba(64, 130, 255, 0.35)'] as const, [2.5, LINE] as const]) {
    context.beginPath()
    context.moveTo(path[0]!.x, path[0]!.y)
    tracePoints(context, path, smooth)
    context.lineWidth = lineWidth
    context.strokeStyle = color
    context.stroke()
  }

  context.lineWidth = 2
  // Closer together, the dots would hide the line.
  const dots = path[1]!.x - path[0]!.x >= DOT_ROOM || points.length === 1 ? points : []
  for (const { x, y } of dots) {
    dot(context, x, y, 4, '#ffffff')
    context.stroke()
    dot(context, x, y, 9, 'rgba(64, 130, 255, 0.18)')
  }

  context.font = FONT
  context.fillStyle = 'rgba(17, 26, 52, 0.45)'
  context.textAlign = 'right'
  context.textBaseline = 'middle'
  const room = PLOT.left - 4
  for (const { label, y } of lines) context.fillText(label, context.measureText(label).width > 20 ? room : 20, y, room)
  context.fillStyle = 'rgba(17, 26, 52, 0.55)'
  context.textAlign = 'center'
  context.textBaseline = 'top'
  for (const { label, x } of dates) context.fillText(label, x, baseline + 14)
}

function gradient(context: Context, from: number, to: number, first: string, last: string): CanvasGradient {
  const fill = context.createLinearGradient(0, from, 0, to)
  fill.addColorStop(0, first)
  fill.addColorStop(1, last)
  return fill
}

function strokeLine(context: Context, fromX: number, fromY: number, toX: number, toY: number) {
  context.beginPath()
  context.moveTo(fromX, fromY)
  context.lineTo(toX, toY)
  context.stroke()
}

function dot(context: Context, x: number, y: number, radius: number, fill: string) {
  context.beginPath()
  context.arc(x, y, radius, 0, 2 * Math.PI)
  context.fillStyle = fill
  context.fill()
}

function tracePoints(context: Context, [first, ...rest]: readonly ChartPoint[], smooth: boolean) {
  let before = first!
  context.lineTo(before.x, before.y)
  for (const point of rest) {
    if (smooth) context.quadraticCurveTo((before.x + point.x) / 2, before.y, point.x, point.y)
    else context.lineTo(point.x, point.y)
    before = point
  }
}
