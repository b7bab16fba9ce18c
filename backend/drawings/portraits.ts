/*
 * Draws square portraits as strings of SVG, 800 by 800: drawPet for animals, drawPerson for users.
 * Both turn a number into choices from fixed lists, so the order and length of those lists decide
 * which picture a number gets. Each starts with a ground and adds body, clothes and head from back
 * to front. Animals without a face and people without clothes take an early return with a whole
 * figure. No outer svg element is added here.
 */
import { COLLARS, lookOf, type Animal } from './animals'
import { box, circle, emoji, emojiShapes, line, oval, pick, shape, standing, strewn, svg, type Dye } from './shapes'

const SIDE = 800

/** A ground, and the shade that goes with it. */
const GROUNDS = [
  ['#ffd9c7', '#ffc3a8'],
  ['#c9e8dc', '#a9d8c6'],
  ['#cde3f7', '#aacdee'],
  ['#ffe8b3', '#ffd884'],
  ['#ddd6f7', '#c5b9ee'],
  ['#fbd3dc', '#f5b5c4'],
  ['#dfe8c4', '#c8d79f'],
] as const

/**
 * A pattern painted over the plain ground. It gets only the shade, so it works with every pair in
 * GROUNDS.
 */
type Ground = (shade: string) => string

const disc: Ground = shade => circle(400, 430, 330, shade)
const hills: Ground = shade => shape('M0 560C180 440 330 620 520 520S760 480 800 500V800H0z', shade)
/**
 * The rows are 33 apart from 20 to 779, so with a radius of 20 the last dot ends at 799, just
 * inside the square.
 */
const dots: Ground = shade =>
  strewn(24)
    .map((at, index) => circle(at * SIDE, 20 + index * 33, 20, shade))
    .join('')
/**
 * Nine rays, 40 degrees apart, close the circle. Each is 700 long, more than the 595 or so from
 * the centre at 400, 440 to the farthest corner, so their ends stay out of sight.
 */
const rays: Ground = shade =>
  Array.from(
    { length: 9 },
    (_, index) => svg`<path transform="rotate(${index * 40} 400 440)" d="M400 440L290-260h220z" fill="${shade}" opacity=".7"/>`,
  ).join('')
const halves: Ground = shade => shape('M0 620L800 180V800H0z', shade)
const PATTERNS = [disc, hills, dots, rays, halves]

/**
 * Gets the height of the eyes in the face's own box, which only the sunglasses use. Three of the
 * eight things in WORN are empty strings, so some animals go bare.
 */
type Thing = (eyes: number) => string

/** What an animal wears in its portrait, drawn in the box of its face. */
const WORN: readonly Thing[] = [
  () => '',
  () => emoji('ribbon', 25, 12.5, 10, { turn: 16 }),
  () => emoji('hibiscus', 7, 12.5, 9, { turn: -12 }),
  () => '',
  eyes => emoji('sunglasses', 16, eyes + 8.3, 19),
  () => emoji('crown', 16, 9.5, 11),
  () => '',
  () => emoji('billed-cap', 17, 12, 17, { turn: -4 }),
]

/**
 * Left and right emoji of a pair; the left one is drawn a little larger.
 */
const AROUND = [
  ['sparkles', 'sparkles'],
  ['red-heart', 'pink-heart'],
  ['cherry-blossom', 'cherry-blossom'],
  ['bone', 'paw-prints'],
  ['star', 'sparkles'],
  ['herb', 'herb'],
] as const

/** Head and shoulders, near enough to fill a round avatar. */
export function drawPet(animal: Animal, n: number): string {
  const look = lookOf(animal)
  // The length of the name shifts the choice, so animals with the same number can differ: for 1, a
  // dog starts at 7 and a corgi at 11. Names of equal length, such as dog and cat, share their
  // ground and what surrounds them.
  const start = n + animal.length * 2
  const [ground, shade] = pick(GROUNDS, start)
  const [left, right] = pick(AROUND, start)
  const back =
    box(0, 0, SIDE, SIDE, ground) +
    pick(PATTERNS, n)(shade) +
    emoji(left, 205, 190, 84, { turn: -14 }) +
    emoji(right, 604, 176, 72, { turn: 16 })
  // Without a face the whole animal stands on a soft shadow, turned the other way for even
  // numbers. If there is no whole drawing either, only ground and shadow remain.
  if (!look.face)
    return (
      back +
      oval(400, 634, 230, 34, '#3b2a4a', 0.12) +
      standing(look.whole?.() ?? '', 400, 634, 500, { flip: n % 2 === 0, turn: pick([0, -3, 3], n) })
    )

  const collar = pick(COLLARS, n)
  // The head comes last and covers the upper part of body and collar. What the animal wears is
  // joined to the face before standing places it, so it scales and tilts with the head. Where no
  // eyes are given, 16, the middle of the box, stands in.
  return (
    back +
    shape('M400 540c150 0 212 110 226 260H174c14-150 76-260 226-260z', look.coat) +
    oval(400, 760, 96, 130, look.light) +
    line('M262 640q138 84 276 0', collar, 40) +
    circle(400, 704, 32, '#ffd35c') +
    circle(400, 704, 11, '#d99a2b') +
    standing(look.face() + pick(WORN, start)(look.eyes?.[0] ?? 16), 400, 664, 504, { turn: pick([0, -5, 4, 7, -3], n) })
  )
}

/**
 * The name of the face matters beyond the emoji: for entries without clothes, drawPerson reads
 * from it how to place the figure.
 */
interface Person {
  face: string
  dye?: Dye
  /** The colour of the clothes; who has none is drawn with a body already. */
  wears?: string
}

/** Faces come with black, blond or brown hair; brows and beard follow. */
const hair = (colour: string): Dye => ({ '#212121': colour, '#433d3d': colour, '#fff9ba': colour, '#593b39': colour })
const BROWN = hair('#6b4436')
const CHESTNUT = hair('#8a4f35')
const DARK = hair('#3a2d33')

/**
 * The position is the user's number minus one, so inserting or moving an entry gives existing
 * users another face. Adding at the end changes the faces of numbers past the present last one.
 */
const PEOPLE: readonly Person[] = [
  { face: 'woman-light', dye: BROWN, wears: '#ff9b7d' },
  { face: 'man-beard-light', dye: DARK, wears: '#5b8db8' },
  { face: 'girl-light', dye: DARK, wears: '#f7c04f' },
  { face: 'fox', wears: '#5fa58a' },
  { face: 'smiling-face-with-sunglasses', wears: '#ee7f9b' },
  { face: 'person-light', dye: CHESTNUT, wears: '#8f84d8' },
  { face: 'man-health-worker-light' },
  { face: 'woman-medium-light', dye: hair('#4b3430'), wears: '#6cb8ad' },
  { face: 'ghost' },
  { face: 'man-light', dye: DARK, wears: '#f0a04b' },
  { face: 'woman-red-hair-light', wears: '#5f9e8c' },
  { face: 'panda', wears: '#f2849c' },
  { face: 'old-woman-light', wears: '#b08fd0' },
  { face: 'boy-light', dye: BROWN, wears: '#57a5d8' },
  { face: 'woman-artist-light' },
  { face: 'bear', wears: '#ffd071' },
  { face: 'woman-blonde-hair-light', wears: '#7d9fe0' },
  { face: 'old-man-light', wears: '#6d9a7f' },
  { face: 'frog', wears: '#ffb25e' },
  { face: 'girl-medium-light', dye: CHESTNUT, wears: '#ef8a8a' },
  { face: 'man-medium-light', dye: DARK, wears: '#5aa6a6' },
  { face: 'woman-farmer-light' },
  { face: 'koala', wears: '#e78fb3' },
  { face: 'man-red-hair-light', wears: '#6f86c9' },
  { face: 'woman-light', dye: DARK, wears: '#c7a6e8' },
  { face: 'avocado' },
  { face: 'woman-with-headscarf-light' },
  { face: 'boy-medium-light', dye: DARK, wears: '#f28f63' },
  { face: 'man-cook-light' },
  { face: 'tiger-face', wears: '#4f93b8' },
  { face: 'woman-white-hair-light', wears: '#df7f86' },
  { face: 'man-blonde-hair-light', wears: '#5c9d76' },
  { face: 'polar-bear', wears: '#7db2e8' },
  { face: 'woman-astronaut-light' },
  { face: 'girl-light', dye: CHESTNUT, wears: '#86b96d' },
  { face: 'person-medium-light', dye: DARK, wears: '#e6a13d' },
  { face: 'robot' },
  { face: 'man-bald-light', dye: DARK, wears: '#7c73b8' },
  { face: 'penguin' },
  { face: 'woman-medium', dye: DARK, wears: '#f3b23f' },
]

/** A user's picture. After the last of them the faces come again on other grounds. */
export function drawPerson(n: number): string {
  const { face, dye, wears } = pick(PEOPLE, n - 1)
  // Steps of 3 through seven grounds reach all of them before one repeats, so neighbours differ.
  // With 40 people a full turn adds 121, which moves the same face on by two grounds.
  const [ground, shade] = pick(GROUNDS, n * 3 + Math.floor((n - 1) / PEOPLE.length))
  const back = box(0, 0, SIDE, SIDE, ground) + circle(400, 400, 330, shade, 0.6)
  if (!wears) {
    // People who bring their own body are drawn large and end at 802, just past the lower edge, so
    // no gap shows. Others, such as the ghost or the robot, stand free on a shadow.
    const toTheEdge = /woman|man/.test(face)
    return (
      back +
      (toTheEdge ? emoji(face, 400, 802, 660, { dye }) : oval(400, 664, 190, 28, '#3b2a4a', 0.12) + emoji(face, 400, 660, 500, { dye }))
    )
  }
  // The head covers the top of the clothes, and the white neckline follows it so that it stays
  // visible below the chin.
  return (
    back +
    shape('M400 580c190 0 282 80 296 220H104c14-140 106-220 296-220z', wears) +
    line('M206 800q2-50 16-80M594 800q-2-50-16-80', '#2b2026', 8, 0.14) +
    standing(emojiShapes(face, dye), 400, 640, 480) +
    line('M326 650q74 54 148 0', '#fff', 22, 0.55)
  )
}
