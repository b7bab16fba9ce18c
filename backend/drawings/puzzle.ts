import { drawScene } from './scenes'
import { svg } from './shapes'

export const PUZZLE = { width: 670, height: 335, piece: 110 }

/** The piece in its box: a square with a tab at the top and one at the right. */
const OUTLINE = 'M6 24h28a13 13 0 1 1 26 0h28v28a13 13 0 1 1 0 26v26h-82z'

const picture = (width: number, height: number, content: string) =>
  `data:image/svg+xml;base64,${Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`,
  ).toString('base64')}`

/** A scene with a gap at this place, and the piece that was cut out of it. */
export function drawPuzzle(x: number, y: number, n: number) {
  const { width, height, piece } = PUZZLE
  // Every fifth scene is as wide as a puzzle.
  const { w, h, content } = drawScene(n % 2 ? 'dog' : 'cat', n * 5 + 3)
  const scene = svg`<svg width="${width}" height="${height}" viewBox="0 0 ${w} ${h}" preserveAspectRatio="xMidYMax slice">${content}</svg>`
  return {
    background: picture(
      width,
      height,
      scene +
        svg`<path id="gap" transform="translate(${x} ${y})" d="${OUTLINE}" fill="#1f2940" fill-opacity=".55" stroke="#fff" stroke-opacity=".8" stroke-width="2"/>`,
    ),
    piece: picture(
      piece,
      piece,
      svg`<clipPath id="piece"><path d="${OUTLINE}"/></clipPath><g clip-path="url(#piece)"><g transform="translate(${-x} ${-y})">${scene}</g></g>` +
        svg`<path d="${OUTLINE}" fill="none" stroke="#fff" stroke-width="3"/>`,
    ),
  }
}
