import { createRequire } from 'node:module'

const require = createRequire(import.meta.url)

type Value = string | number | string[]

/** Markup in which numbers are kept short and lists are joined. */
export const svg = (texts: TemplateStringsArray, ...values: Value[]) =>
  String.raw(
    { raw: texts },
    ...values.map(value => (typeof value === 'number' ? Math.round(value * 10) / 10 : Array.isArray(value) ? value.join('') : value)),
  )

export interface Frame {
  w: number
  h: number
}

/** Which colour of an emoji becomes which. */
export type Dye = Record<string, string>

/** An emoji's own shapes, in a box of 32 × 32. */
export function emojiShapes(name: string, dye: Dye = {}): string {
  const { icons } = require('@iconify-json/fluent-emoji-flat/icons.json') as typeof import('@iconify-json/fluent-emoji-flat').icons
  const icon = icons[name]
  if (!icon) throw new Error(`No emoji is named "${name}"`)
  return icon.body.replace(/#[0-9a-f]{3,6}/g, colour => dye[colour] ?? colour)
}

export interface Placing {
  turn?: number
  flip?: boolean
}

/** Shapes from a box of 32 × 32, standing at a point: `x` is their middle and `y` the ground under them. */
export function standing(shapes: string, x: number, y: number, size: number, { turn = 0, flip = false }: Placing = {}): string {
  const scale = Math.round((size / 32) * 1000) / 1000
  return svg`<g transform="translate(${x} ${y}) rotate(${turn}) scale(${flip ? `-${scale} ${scale}` : `${scale}`}) translate(-16 -30)">${shapes}</g>`
}

export const emoji = (name: string, x: number, y: number, size: number, placing?: Placing & { dye?: Dye }) =>
  standing(emojiShapes(name, placing?.dye), x, y, size, placing)

export const circle = (x: number, y: number, r: number, fill: string, opacity = 1) =>
  svg`<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"${seen(opacity)}/>`

export const oval = (x: number, y: number, rx: number, ry: number, fill: string, opacity = 1) =>
  svg`<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"${seen(opacity)}/>`

export const box = (x: number, y: number, w: number, h: number, fill: string, round = 0, opacity = 1) =>
  svg`<rect x="${x}" y="${y}" width="${w}" height="${h}"${round ? svg` rx="${round}"` : ''} fill="${fill}"${seen(opacity)}/>`

export const shape = (d: string, fill: string, opacity = 1) => `<path d="${d}" fill="${fill}"${seen(opacity)}/>`

export const line = (d: string, colour: string, width: number, opacity = 1) =>
  svg`<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"${seen(opacity)}/>`

const seen = (opacity: number) => (opacity < 1 ? ` opacity="${opacity}"` : '')

/** The soft shadow that puts a thing on the ground. */
export const shadow = (x: number, y: number, width: number) => oval(x, y, width / 2, width / 11, '#3b2a4a', 0.13)

/** A box that fades from one colour to another, downwards. Its id says what it holds, so equal ids mean equal colours. */
export function fade(x: number, y: number, w: number, h: number, from: string, to: string): string {
  const id = `fade${from}${to}`.replaceAll('#', '-')
  return (
    `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>` +
    box(x, y, w, h, `url(#${id})`)
  )
}

/** Light that fades out from its middle. */
export function glow(x: number, y: number, r: number, colour: string): string {
  const id = `glow${colour.replace('#', '-')}`
  return (
    `<radialGradient id="${id}"><stop stop-color="${colour}" stop-opacity=".55"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>` +
    circle(x, y, r, `url(#${id})`)
  )
}

export const pick = <Item>(items: readonly Item[], n: number): Item => items[((n % items.length) + items.length) % items.length] as Item

/** `count` numbers between 0 and 1 that look strewn and are always the same. */
export const strewn = (count: number, start = 0) => Array.from({ length: count }, (_, index) => ((index + 1 + start) * 0.618034) % 1)
