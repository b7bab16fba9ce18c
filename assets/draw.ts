import { createRequire } from 'node:module'
import { emojiShapes } from '../backend/drawings/shapes.ts'
import { tones, type Emoji, type Icon, type Picture } from './icons.ts'

const phosphor = (createRequire(import.meta.url)('@iconify-json/ph') as typeof import('@iconify-json/ph')).icons

export function drawing(name: string, line: string, fill?: string): string {
  const found = phosphor.icons[name]
  if (!found) throw new Error(`No drawing is named "${name}"`)
  const body = found.body.replaceAll('currentColor', line)
  return fill ? body.replaceAll('opacity=".2"', `fill="${fill}"`) : body
}

export const svg = (size: number, content: string, box = 256) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 ${box} ${box}">${content}</svg>`

function drawPicture({ picture, corner, tone = 'warm' }: Picture): string {
  const { line, fill, ground } = tones[tone]
  return svg(
    256,
    `<circle cx="128" cy="132" r="104" fill="${ground}"/>` +
      `<g fill="${fill}"><circle cx="38" cy="58" r="8"/><circle cx="222" cy="76" r="6"/><circle cx="206" cy="46" r="10"/></g>` +
      `<g transform="translate(54 56) scale(.56)">${drawing(`${picture}-fill`, '#fff')}${drawing(`${picture}-duotone`, line, fill)}</g>` +
      `<circle cx="190" cy="188" r="34" fill="#fff"/><circle cx="190" cy="188" r="28" fill="${line}"/>` +
      `<g transform="translate(171 169) scale(.148)">${drawing(corner, '#fff')}</g>`,
  )
}

/** The SVG text of an entry of the icon table. */
export function draw(entry: Icon | Picture | Emoji): string {
  if ('emoji' in entry) return svg(32, emojiShapes(entry.emoji), 32)
  return 'picture' in entry ? drawPicture(entry) : svg(48, drawing(entry.draw, entry.color))
}
