/*
 * Draws shop products as strings of SVG. isProduct checks a name from outside, then drawProduct
 * picks a set of colours, adds the number and calls the matching entry of the products table. That
 * entry draws in a small box of 32 by 32, which standing enlarges to 560 and sets on a round
 * platform. A new entry in the table is at once part of the Product type and accepted by
 * isProduct.
 */
import { lookOf } from './animals'
import { bubble } from './scenery'
import { box, circle, emoji, emojiShapes, fade, glow, line, oval, pick, shape, standing, strewn, svg } from './shapes'

/**
 * By use, main paints the body, deep the edges and shaded parts, soft the labels and light
 * details; soft also tints the lower end of the backdrop.
 */
interface Colours {
  main: string
  deep: string
  soft: string
  /** Counts on with the picture, for things that come in kinds. */
  n: number
}

/**
 * The choice goes by position, so reordering or adding a set recolours existing products.
 */
const COLOURS = [
  { main: '#ff9b7d', deep: '#e87d5f', soft: '#ffe1d6' },
  { main: '#6cb9ae', deep: '#4f9b91', soft: '#dcf1ed' },
  { main: '#7ba7e0', deep: '#5c89c6', soft: '#dfeafa' },
  { main: '#f6bf57', deep: '#dda136', soft: '#fdf0d2' },
  { main: '#ab93dc', deep: '#8c73c2', soft: '#ebe4f9' },
  { main: '#ee92a9', deep: '#d6738c', soft: '#fce3e9' },
]

/**
 * One pad and four toes, all given as shares of r. The outer toes end at 0.92 r and the tips at
 * 0.87 r, so the paw stays within r of its centre to every side.
 */
const paw = (x: number, y: number, r: number, colour: string) =>
  oval(x, y + r * 0.35, r * 0.62, r * 0.5, colour) +
  [
    [-0.72, -0.2],
    [-0.26, -0.6],
    [0.26, -0.6],
    [0.72, -0.2],
  ]
    .map(([dx = 0, dy = 0]) => oval(x + dx * r, y + dy * r, r * 0.2, r * 0.27, colour))
    .join('')

/**
 * x is the middle of the heap and y its lowest row; the crumbs lie in three rows, 1.1 apart, going
 * up from there.
 */
const crumbs = (x: number, y: number, wide: number, count: number) =>
  strewn(count)
    .map((at, index) => circle(x + (at - 0.5) * wide, y - (index % 3) * 1.1, 1.1, index % 2 ? '#a8683f' : '#c2824f'))
    .join('')

/**
 * Gives an empty string when the animal has no face, so the product is still drawn, only without
 * its picture.
 */
const faceOf = (n: number) => lookOf(pick(['dog', 'cat', 'corgi', 'grey-cat', 'poodle', 'rabbit'] as const, n)).face?.() ?? ''

/** Every product stands in a box of 32 × 32, its foot at 30. */
const products = {
  // The label circle comes before the face, and the face before the white strips, which read as
  // lines of print below it.
  food: ({ main, deep, soft, n }: Colours) =>
    shape('M7.5 4h17l-.6 3c2 7 2 15 .8 22-.1.6-.6 1-1.2 1h-15c-.6 0-1.1-.4-1.2-1-1.2-7-1.2-15 .8-22z', main) +
    shape('M20 7h3.9c2 7 2 15 .8 22-.1.6-.6 1-1.2 1H20c1.5-7 1.5-16 0-23z', deep, 0.45) +
    box(7.4, 3.4, 17.2, 3.2, deep, 0.8) +
    line('M9 5h14', '#fff', 0.5, 0.6) +
    circle(15.6, 16.5, 6.4, soft) +
    standing(faceOf(n), 15.6, 21, 9.6) +
    box(10.5, 24.6, 10.2, 1.4, '#fff', 0.7, 0.9) +
    box(12.5, 26.8, 6.2, 1, '#fff', 0.5, 0.6) +
    crumbs(27, 29.4, 5, 5),
  can: ({ main, deep, soft, n }: Colours) => {
    // Odd numbers show a paw, even ones a fish dyed in the product's colours.
    const label = n % 2 ? paw(0, -8, 2.4, main) : standing(emojiShapes('fish', { '#00a6ed': main, '#0074ba': deep }), 0, -4.7, 7)
    // Drawn around its own origin, with the foot near y = 0, so that the same string can be placed
    // twice. The label is moved down by 1.4 because the band behind it sags by 1.8 in the middle.
    const can =
      shape('M-7-15V-1.5a7 1.8 0 0 0 14 0V-15z', main) +
      shape('M-7-11.5a7 1.8 0 0 0 14 0V-4a7 1.8 0 0 1-14 0z', soft) +
      oval(0, -15, 7, 1.9, '#dfe3ea') +
      oval(0, -15, 5.8, 1.3, '#c5ccd8') +
      line('M-1.5-15.2h3', '#f4f6fa', 0.7) +
      svg`<g transform="translate(0 1.4)">${label}</g>`
    // The rear can comes first. It starts at 14.5 and the front one ends at 18, so the front can
    // overlaps it.
    return svg`<g transform="translate(21.5 26.5)">${can}</g><g transform="translate(11 30)">${can}</g>`
  },
  bone: ({ n }: Colours) => {
    const baked = pick(['#ffe3bb', '#f7cfa4', '#ffd6cf'], n)
    // The keys are colours in the emoji, the values what replaces them. Bones keep to baked tones
    // and leave the six product colours aside.
    const dye = { '#fff': baked, '#d3d3d3': '#e9bd88', '#9b9b9b': '#d9a871' }
    return emoji('bone', 12.5, 28, 23, { turn: 32, dye }) + emoji('bone', 20, 30, 23, { turn: -8, dye })
  },
  // Both balls touch the foot line at 30: 19.5 + 10.5 and 25.5 + 4.5.
  ball: ({ main, deep, soft }: Colours) =>
    circle(13, 19.5, 10.5, main) +
    line('M4.5 13.5q8 4 6.5 16M15 9.3q-1 10 8.3 12.5', soft, 1.3) +
    circle(9.5, 13.5, 1.5, '#fff', 0.55) +
    circle(25.5, 25.5, 4.5, deep) +
    line('M22 23q3.5 1 3.5 6.8', soft, 0.7),
  // The front wall follows the food and the crumbs and hides their lower half, so they seem to lie
  // inside the bowl.
  bowl: ({ main, deep, soft }: Colours) =>
    oval(16, 17.5, 13, 3.6, deep) +
    oval(16, 17.7, 11, 2.6, '#8b5636') +
    crumbs(16, 18, 19, 17) +
    shape('M3 17.5c0 2 5.8 3.6 13 3.6s13-1.6 13-3.6l2 10.5c.2 1.2-.6 2-1.8 2H2.8C1.6 30 .8 29.2 1 28z', main) +
    paw(16, 25.2, 2.6, soft),
  // The animal stands on 26 and the front cushion is painted after it from 23.5 on, so it looks
  // tucked in.
  bed: ({ main, deep, soft, n }: Colours) =>
    oval(16, 23, 15, 7.2, deep) +
    oval(16, 21.5, 15, 6.8, main) +
    oval(16, 20.6, 10.5, 4, deep, 0.5) +
    oval(16, 21.1, 10, 3.6, soft) +
    standing(faceOf(n), 16, 26, 15) +
    [-1, 1].map(side => line(svg`M${16 + side * 12.2} 24.5q${side * 0.6} 1.5 ${side * 0.2} 2.6`, deep, 0.6)).join('') +
    shape('M7 23.5q9 4.2 18 0l1.5 3.8q-10.5 4.4-21 0z', main) +
    paw(16, 27, 1.7, soft),
  // Drawn upright and then turned by 38 degrees about the middle of the box, so positions here are
  // those before the turn. The twenty bristles form four rows of five.
  brush: ({ main, deep, soft }: Colours) =>
    svg`<g transform="rotate(38 16 16)">${[
      box(13.8, 15, 4.4, 17, main, 2.2),
      box(14.8, 18, 1, 10, '#fff', 0.5, 0.4),
      box(7, 1, 18, 14.5, deep, 5),
      box(8.2, 2.2, 15.6, 12, soft, 4),
      ...Array.from({ length: 20 }, (_, index) => circle(10.2 + (index % 5) * 2.9, 4.4 + Math.floor(index / 5) * 2.5, 0.6, deep)),
    ]}</g>`,
  fish: ({ main, deep, soft }: Colours) =>
    emoji('fish', 14.5, 28, 26, { turn: -6, dye: { '#00a6ed': main, '#0074ba': deep } }) +
    line('M17 15.5l1.5 1.5M19 15l1.5 1.5M16.5 20l1.5 1.5M18.8 19.6l1.5 1.5', soft, 0.7) +
    emoji('feather', 28, 30, 8, { turn: 20 }),
  // The handle comes first, so that the coil covers its lower end. The three ellipses share a
  // centre and shrink by 3.4 in width, which gives evenly nested loops.
  leash: ({ main, deep, soft }: Colours) =>
    line('M10 22C3 13 5 4 11 4s7 9 2 16', deep, 2.6) +
    [
      [11, 5],
      [7.6, 3.2],
      [4.2, 1.5],
    ]
      .map(([rx = 0, ry = 0]) => svg`<ellipse cx="14" cy="24" rx="${rx}" ry="${ry}" fill="none" stroke="${main}" stroke-width="2.1"/>`)
      .join('') +
    line('M4 26q4 3.6 11 3.2', soft, 0.5, 0.9) +
    line('M23 20.5q5 .5 5 4.5', main, 2.1) +
    line('M28 25.5v1', '#aab2c0', 2.6) +
    svg`<ellipse cx="28" cy="28.6" rx="1.3" ry="1.7" fill="none" stroke="#b9c1ce" stroke-width="1"/>`,
  // The rear half arches up and the front half down from the same ends at y = 16. The front comes
  // second, with buckle and tag on top of it.
  collar: ({ main, deep, soft }: Colours) =>
    shape('M2.5 16c0-10 27-10 27 0v5c0-10-27-10-27 0z', deep) +
    shape('M2.5 16c0 10 27 10 27 0v5c0 10-27 10-27 0z', main) +
    line('M4.5 21.2q11.5 7 23 0', soft, 0.6) +
    box(21, 20.6, 4, 5.6, '#ffd35c', 1) +
    circle(14.5, 28, 2.8, '#ffd35c') +
    paw(14.5, 27.9, 1.3, '#c98b23'),
  litter: ({ main, deep, soft }: Colours) =>
    box(2, 17, 28, 3, deep, 1.5) +
    shape('M4 19h24l-1.7 9.5c-.2 1-.9 1.5-1.8 1.5h-17c-.9 0-1.6-.5-1.8-1.5z', main) +
    shape('M4.5 17c3-3.5 8-1.5 11-3s8 0 12 3z', '#efe6da') +
    strewn(12)
      .map((at, index) => circle(6 + at * 20, 16.3 - (index % 3) * 0.5, 0.4, '#cdbfae'))
      .join('') +
    line('M21 14.5L26 5.5', deep, 1.8) +
    shape('M17.5 12.5l5.5 3-2 2.5h-5z', soft) +
    paw(16, 24.5, 2.3, soft),
  // Takes n + 1, so the carrier shows another animal than food or bed with the same number. The
  // white glare follows the face to make it look as if it were behind glass. The shaded lower part
  // repeats the body's corner radius of 7.
  carrier: ({ main, deep, soft, n }: Colours) =>
    line('M11 6q0-4 5-4t5 4', deep, 1.8) +
    box(4, 5, 24, 25, main, 7) +
    shape('M4 22h24v1a7 7 0 0 1-7 7H11a7 7 0 0 1-7-7z', deep, 0.55) +
    circle(16, 15.5, 8.6, soft) +
    circle(16, 15.5, 7.6, '#dff0f7') +
    standing(faceOf(n + 1), 16, 21.3, 11.5) +
    line('M10.8 12.5q1-3 4-4', '#fff', 0.9, 0.9) +
    box(11, 26, 10, 1.3, '#fff', 0.6, 0.7),
  shampoo: ({ main, deep, soft }: Colours) =>
    box(13.5, 2.5, 9, 2.4, deep, 1.2) +
    box(14.5, 4, 3, 4, deep) +
    box(12, 7.5, 8, 3, main, 1) +
    box(8, 10, 16, 20, main, 4) +
    box(8, 15, 16, 10, soft) +
    paw(16, 20, 2.8, main) +
    box(10, 12, 1.2, 15, '#fff', 0.6, 0.45) +
    [
      [3.5, 26, 2.6],
      [5.5, 20.5, 1.5],
      [28, 27, 2.1],
      [27, 8, 1.3],
    ]
      .map(([x = 0, y = 0, r = 0]) => bubble(x, y, r))
      .join(''),
  // The shirt's four greens fall into two groups: two become main, two become deep.
  shirt: ({ main, deep, soft }: Colours) =>
    emoji('t-shirt', 16, 29, 30, { dye: { '#86d72f': main, '#44911b': deep, '#c3ef3c': main, '#00d26a': deep } }) +
    paw(16, 20.5, 3.4, soft),
  // Odd numbers give a teddy bear in its own colours, even ones a ball of yarn in the product's.
  toy: ({ main, deep, n }: Colours) =>
    n % 2 ? emoji('teddy-bear', 16, 30, 31) : emoji('yarn', 16, 29, 29, { dye: { '#00a6ed': main, '#0074ba': deep, '#0084ce': deep } }),
  house: ({ main, deep, soft }: Colours) =>
    shape('M5 15L16 5l11 10v13.5c0 .9-.6 1.5-1.5 1.5h-19c-.9 0-1.5-.6-1.5-1.5z', soft) +
    line('M3 15.5L16 4l13 11.5', main, 3) +
    shape('M10 30v-7a6 6 0 0 1 12 0v7z', '#7a5546') +
    oval(16, 29.3, 6, 1.6, main) +
    paw(16, 12.6, 1.9, deep),
  // Picks from cats only instead of using faceOf. The head stands on 10.6 and the platform,
  // painted after it, starts at 9.5, so the chin rests behind its edge.
  tree: ({ main, deep, soft, n }: Colours) =>
    box(3, 28, 26, 2, deep, 1) +
    box(8, 11, 2.6, 17, '#e0bb8d') +
    box(21, 17, 2.6, 11, '#e0bb8d') +
    line('M8.3 14h2M8.3 17h2M8.3 20h2M8.3 23h2M8.3 26h2M21.3 20h2M21.3 23h2M21.3 26h2', '#c3976a', 0.7) +
    standing(lookOf(pick(['grey-cat', 'cat', 'white-cat'] as const, n)).face?.() ?? '', 9.3, 10.6, 9.6) +
    box(3, 9.5, 13, 2.6, main, 1.3) +
    box(15.5, 16, 14, 2.4, main, 1.2) +
    line('M27 18v3.5', deep, 0.5) +
    circle(27, 22.8, 1.5, soft) +
    circle(27, 22.8, 1, main),
  vitamins: ({ main, deep, soft }: Colours) =>
    box(9, 3, 14, 5.5, deep, 1.5) +
    line('M12 4.5v2.6M15 4.5v2.6M18 4.5v2.6M21 4.5v2.6', '#fff', 0.5, 0.5) +
    box(7, 8.5, 18, 21.5, main, 4) +
    box(7, 14, 18, 10.5, '#fff') +
    paw(16, 19.2, 2.8, main) +
    box(9, 10.5, 1.2, 17, soft, 0.6, 0.6) +
    emoji('pill', 28, 30.5, 6, { turn: 20, dye: { '#f8312f': main, '#ffb02e': soft, '#ca0b4a': deep } }),
} satisfies Record<string, (colours: Colours) => string>

/**
 * Stays a union of the exact keys because the table uses satisfies; a Record annotation would
 * widen it to string.
 */
export type Product = keyof typeof products

/**
 * Looks at own keys only, so inherited names such as toString are refused, which the in operator
 * would let through.
 */
export const isProduct = (name: string): name is Product => Object.hasOwn(products, name)

/** A thing in a bright studio. */
export function drawProduct(thing: Product, n: number): string {
  // The name's length shifts the choice: for 1, a can takes index 4 and a ball index 5. The spread
  // makes a new object, so adding n leaves the shared list untouched.
  const colours = { ...pick(COLOURS, n + thing.length), n }
  // Platform and contact shadow come first. The product stands at 646, slightly below the shadow's
  // centre at 642, so that it seems to touch the surface.
  return (
    fade(0, 0, 800, 800, '#fffdfb', colours.soft) +
    glow(400, 380, 440, '#ffffff') +
    shape('M60 634v44c0 96 680 96 680 0v-44z', '#fff', 0.6) +
    oval(400, 634, 340, 72, '#fff') +
    oval(400, 642, 236, 30, '#3b2a4a', 0.1) +
    standing(products[thing](colours), 400, 646, 560)
  )
}
