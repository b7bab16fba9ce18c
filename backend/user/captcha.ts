import { randomInt, randomUUID } from 'node:crypto'

import type { CaptchaPuzzle } from '../../src/components/shell/slider-captcha'
import { drawPuzzle, PUZZLE } from '../drawings/puzzle'
import { area, bodyOf, ok, oneOf, refuse } from '../http'
import { MINUTE } from '../times'

const LIFE = 5 * MINUTE
const TRIES = 3
/** How far from the gap the piece may lie, in pixels of the puzzle. */
const TOLERANCE = 10
const MOST_POINTS = 400

interface Puzzle {
  x: number
  triesLeft: number
  until: number
}

const puzzles = new Map<string, Puzzle>()
/** Each proves one solved puzzle, once. */
const tokens = new Map<string, number>()

/** Ends the call unless its sender has just solved a puzzle. */
export function checkCaptcha(token: unknown) {
  if (!token) refuse(400, 'CAPTCHA_REQUIRED', '请先完成安全验证')
  const until = tokens.get(String(token)) ?? 0
  tokens.delete(String(token))
  if (until < Date.now()) refuse(400, 'CAPTCHA_INVALID', '安全验证已失效，请重新验证')
}

/** Points of [right, down, ms] from where the finger came down; a machine that only names the place has none. */
function isSlide(trail: unknown): boolean {
  if (!Array.isArray(trail) || trail.length < 3 || trail.length > MOST_POINTS) return false
  const points = trail as unknown[]
  const isPoint = (point: unknown): point is number[] => Array.isArray(point) && point.length === 3 && point.every(Number.isInteger)
  if (!points.every(isPoint) || points[0]!.some(start => start !== 0)) return false
  return points.every((point, index) => index === 0 || point[2]! >= points[index - 1]![2]!)
}

export const captcha = area()

captcha.post('/captcha/generate', async call => {
  oneOf((await bodyOf(call)).scene, ['sms_login'], '验证场景')
  for (const [id, { until }] of puzzles) if (until < Date.now()) puzzles.delete(id)

  const { width, height, piece } = PUZZLE
  const [x, y] = [randomInt(piece + 60, width - piece - 10), randomInt(10, height - piece - 10)]
  const { background, piece: pieceImage } = drawPuzzle(x, y, randomInt(12))
  const captchaId = randomUUID()
  puzzles.set(captchaId, { x, triesLeft: TRIES, until: Date.now() + LIFE })
  return ok<CaptchaPuzzle>(call, { captchaId, bgImage: background, pieceImage, bgWidth: width, pieceSize: piece, pieceY: y })
})

captcha.post('/captcha/verify', async call => {
  const { captchaId, x, trail } = await bodyOf(call)
  const puzzle = puzzles.get(String(captchaId))
  if (!puzzle || puzzle.until < Date.now()) return refuse(400, 'CAPTCHA_EXPIRED', '验证已过期，请重新拖动')

  if (!isSlide(trail) || !(Math.abs(Number(x) - puzzle.x) <= TOLERANCE)) {
    puzzle.triesLeft -= 1
    if (!puzzle.triesLeft) puzzles.delete(String(captchaId))
    return refuse(400, 'CAPTCHA_FAILED', puzzle.triesLeft ? '未对准缺口' : '尝试次数过多，已换一张拼图', { attemptsLeft: puzzle.triesLeft })
  }
  puzzles.delete(String(captchaId))
  const captchaToken = randomUUID()
  tokens.set(captchaToken, Date.now() + LIFE)
  return ok<{ captchaToken: string }>(call, { captchaToken })
})
