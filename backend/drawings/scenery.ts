/*
 * Builds the pieces of landscape and room that the larger drawings put together. Each function
 * turns positions and colours into a string of SVG and keeps no state, so the caller decides by
 * order what lies in front. Those that take a Frame stretch with its width or run down to its
 * lower edge; the others are placed by a point and a size.
 */
import { box, circle, emoji, fade, line, shape, strewn, svg, type Frame } from './shapes'

/**
 * Two faint haloes of 2 and 1.45 times the radius lie below the disc, so a sun of 34 needs 68 free
 * on every side to show whole.
 */
export const sun = (x: number, y: number, r: number, colour = '#ffe08a') =>
  circle(x, y, r * 2, '#fff', 0.2) + circle(x, y, r * 1.45, '#fff', 0.3) + circle(x, y, r, colour)

/**
 * The opacity sits on the group, not on the parts, so the places where bar and puffs overlap do
 * not show up brighter.
 */
export const cloud = (x: number, y: number, size: number, opacity = 0.85) =>
  svg`<g fill="#fff" opacity="${opacity}">${[
    svg`<rect x="${x - size / 2}" y="${y - size * 0.16}" width="${size}" height="${size * 0.2}" rx="${size * 0.1}"/>`,
    svg`<circle cx="${x - size * 0.14}" cy="${y - size * 0.14}" r="${size * 0.17}"/><circle cx="${x + size * 0.14}" cy="${y - size * 0.1}" r="${size * 0.13}"/>`,
  ]}</g>`

/** Land whose upper edge swings around `y`. */
export const land = ({ w, h }: Frame, y: number, swing: number, colour: string) =>
  shape(svg`M0 ${y}C${w * 0.3} ${y - swing} ${w * 0.62} ${y + swing} ${w} ${y - swing * 0.4}V${h}H0z`, colour)

/**
 * The curve runs from 0.95 through a control point at 1.05, so the summit lies at exactly the
 * given height above y. The snow repeats that summit; its four zigzag steps add up to 0.34 of the
 * width and their rises and falls cancel out, so it ends on the left as high as it began on the
 * right.
 */
export const peak = (x: number, y: number, width: number, height: number, colour: string, snow = '#fff') =>
  shape(
    svg`M${x - width / 2} ${y}L${x - width * 0.07} ${y - height * 0.95}Q${x} ${y - height * 1.05} ${x + width * 0.07} ${y - height * 0.95}L${x + width / 2} ${y}z`,
    colour,
  ) +
  shape(
    svg`M${x - width * 0.07} ${y - height * 0.95}Q${x} ${y - height * 1.05} ${x + width * 0.07} ${y - height * 0.95}L${x + width * 0.17} ${y - height * 0.7}l${-width * 0.09} ${height * 0.06}l${-width * 0.08} ${-height * 0.07}l${-width * 0.08} ${height * 0.08}l${-width * 0.09} ${-height * 0.07}z`,
    snow,
    0.85,
  )

const blossom = (x: number, y: number, r: number, colour: string) =>
  svg`<g fill="${colour}"><circle cx="${x - r}" cy="${y}" r="${r}"/><circle cx="${x + r}" cy="${y}" r="${r}"/><circle cx="${x}" cy="${y - r}" r="${r}"/><circle cx="${x}" cy="${y + r}" r="${r}"/></g>` +
  circle(x, y, r * 0.8, '#ffc94d')

/** Small flowers and blades of grass from `top` to the lower edge. */
export const flowers = ({ w, h }: Frame, top: number, colours: readonly string[], count = 12) =>
  strewn(count)
    .map((place, index) => {
      // Runs from just above 0 to just below 1. Later flowers are lower and larger and paint over
      // those behind: with 12 of them from 350 to 450, y goes from about 354 to 446 and r from 3.2
      // to 7.8.
      const depth = (index + 0.5) / count
      const y = top + (h - top) * depth
      const r = 3 + 5 * depth
      // Every third one is grass. The colours count by the same index, so with exactly three
      // colours the third would fall on the blades and not appear. An empty list gives white.
      return index % 3 === 2
        ? line(
            svg`M${place * w} ${y}q${-r} ${-r * 2} ${-r * 2} ${-r * 3}M${place * w} ${y}q${r * 0.4} ${-r * 2} ${r * 1.6} ${-r * 3.4}`,
            '#4f9a5b',
            2 + depth * 2,
            0.5,
          )
        : blossom(place * w, y, r, colours[index % colours.length] ?? '#fff')
    })
    .join('')

/**
 * Heights are spread evenly with half a step free at both ends; only the sideways place is strewn.
 * The radius runs from 0.45 to 0.95 of most, so that limit is not reached.
 */
export const specks = ({ w }: Frame, top: number, bottom: number, count: number, colour: string, most: number, opacity = 0.9) =>
  svg`<g fill="${colour}" opacity="${opacity}">${strewn(count).map(
    (place, index) =>
      svg`<circle cx="${place * w}" cy="${top + ((index + 0.5) / count) * (bottom - top)}" r="${most * (0.45 + ((index * 7) % 10) / 18)}"/>`,
  )}</g>`

/** A wall and a floor that meet at `floorAt`. */
export const room = ({ w, h }: Frame, floorAt: number, wall: string, floor: string) =>
  box(0, 0, w, floorAt, wall) +
  box(0, floorAt, w, h - floorAt, floor) +
  box(0, floorAt - 12, w, 12, '#fff', 0, 0.7) +
  box(0, floorAt, w, 10, '#6b4a3a', 0, 0.1)

/**
 * The boards are 0.13 of the width apart at the top and 0.3 at the bottom, so they fan out towards
 * the viewer around an upright middle one.
 */
export const boards = ({ w, h }: Frame, top: number, colour: string) =>
  line(
    Array.from({ length: 7 }, (_, index) => svg`M${w / 2 + (index - 3) * w * 0.13} ${top}L${w / 2 + (index - 3) * w * 0.3} ${h}`).join(''),
    colour,
    3,
    0.35,
  )

/**
 * The given box is the glass alone. Frame and sill reach 22 further to each side, 10 above and 19
 * below, so leave room for them.
 */
export function pane(x: number, y: number, w: number, h: number, from: string, to: string): string {
  return (
    box(x - 10, y - 10, w + 20, h + 20, '#fff', 10) +
    fade(x, y, w, h, from, to) +
    box(x + w / 2 - 4, y, 8, h, '#fff') +
    box(x, y + h * 0.45, w, 8, '#fff') +
    box(x - 22, y + h + 4, w + 44, 14, '#fff', 6) +
    box(x - 22, y + h + 14, w + 44, 5, '#6b4a3a', 2, 0.12)
  )
}

/**
 * Hangs from the upper edge of the picture. The bulb is centred on the shade's lower rim and
 * painted before it, so only its lower half shows.
 */
export const lamp = (x: number, length: number, size: number, colour: string) =>
  box(x - 2, 0, 4, length, '#8b7668') +
  circle(x, length + size * 0.42, size * 0.17, '#fff3c4') +
  shape(svg`M${x - size * 0.14} ${length}h${size * 0.28}l${size * 0.26} ${size * 0.42}h${-size * 0.8}z`, colour)

export const bunting = ({ w }: Frame, y: number, colours: readonly string[]) =>
  line(svg`M0 ${y}Q${w / 2} ${y + w * 0.16} ${w} ${y}`, '#fff', 4) +
  Array.from({ length: 9 }, (_, index) => {
    const at = (index + 0.5) / 9
    // The height of the string at this point. Its control point lies in the middle, so the share
    // of the width is also the curve's parameter. At a width of 800 the string sags by 64 in the
    // middle, half of the control point's 128.
    const top = y + 2 * at * (1 - at) * w * 0.16
    return shape(svg`M${(at - 0.04) * w} ${top}h${w * 0.08}l${-w * 0.04} ${w * 0.085}z`, colours[index % colours.length] ?? '#fff')
  }).join('')

export const tree = (x: number, y: number, size: number, colour = '#5fae6b', trunk = '#8a6248') =>
  emoji('deciduous-tree', x, y, size, { dye: { '#44911b': colour, '#6d4534': trunk } })

/**
 * Only the main green follows the colour; the lighter green and the trunk are fixed.
 */
export const pine = (x: number, y: number, size: number, colour = '#4f9470') =>
  emoji('evergreen-tree', x, y, size, { dye: { '#44911b': colour, '#86d72f': '#8cc79e', '#6d4534': '#8a6248' } })

/**
 * The disc at 0.86 of the radius leaves a white rim, and the glint at the upper left stays inside
 * it.
 */
export const bubble = (x: number, y: number, r: number) =>
  circle(x, y, r, '#fff', 0.75) + circle(x, y, r * 0.86, '#cfeafa', 0.6) + circle(x - r * 0.35, y - r * 0.35, r * 0.22, '#fff')
