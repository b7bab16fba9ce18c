import { box, circle, emojiShapes, line, oval, pick, shadow, shape, standing, svg, type Dye, type Placing } from './shapes'

interface Look {
  /** The head from the front, in a box of 32 × 32. Who has none is always drawn whole. */
  face?: () => string
  /** How high the eyes are in the face, and how far from its middle. */
  eyes?: readonly [y: number, apart: number]
  /** The whole animal from the side. */
  whole?: () => string
  coat: string
  light: string
  dark: string
}

const eyesAndNose = (y: number, nose: string, apart = 5) =>
  oval(16 - apart, y, 1.25, 1.6, '#2b2026') +
  oval(16 + apart, y, 1.25, 1.6, '#2b2026') +
  circle(15.6 - apart, y - 0.6, 0.45, '#fff') +
  circle(15.6 + apart, y - 0.6, 0.45, '#fff') +
  oval(16, y + 4, 1.8, 1.3, nose)

const smile = (y: number, colour: string) => line(`M12.8 ${y}q1.6 1.8 3.2 0q1.6 1.8 3.2 0`, colour, 0.8)

const tongue = (y: number) => shape(`M14.2 ${y}h3.6v2.4a1.8 1.8 0 0 1-3.6 0z`, '#f2708a')

interface Cat {
  coat: string
  ear: string
  mark?: string
}

const catFace = ({ coat, ear, mark = '' }: Cat) =>
  // The ears and head of the emoji with a calmer mouth of our own.
  emojiShapes('cat-face', { '#ffb02e': coat, '#ff822d': ear, '#ff6723': '#00000030' }).replace(
    /<path fill="#(?:bb1d80|402a32|f70a8d)"[^>]*>/g,
    '',
  ) +
  mark +
  oval(16, 24, 5.4, 3.9, '#fff', 0.55) +
  eyesAndNose(18, '#e86f86', 4.8) +
  smile(24, '#5b3a3f')

const stripes = (colour: string) => line('M16 11v3.4M12.6 11.2l.7 2.6M19.4 11.2l-.7 2.6M4.6 17.6l2.4.7M27.4 17.6l-2.4.7', colour, 1.3)

const corgiFace = () =>
  shape('M5 15L3.6 4.6c-.2-1.8 1.6-2.8 3-1.8L14 9zM27 15l1.4-10.4c.2-1.8-1.6-2.8-3-1.8L18 9z', '#eb9a4b') +
  shape('M6.8 12.5L6 6.4c0-.8.7-1 1.2-.6L11 9.5zM25.2 12.5l.8-6.1c0-.8-.7-1-1.2-.6L21 9.5z', '#ffc9bd') +
  oval(16, 18.8, 12, 11, '#f2a65a') +
  shape('M16 7.9c1.6 0 2.2 2 2.3 5 .2 3.6 6.7 4.7 6.7 9.6 0 4.6-4 7.3-9 7.3s-9-2.7-9-7.3c0-4.9 6.5-6 6.7-9.6.1-3 .7-5 2.3-5z', '#fffaf2') +
  tongue(25.2) +
  eyesAndNose(17.4, '#3a2a2d', 5.6) +
  smile(24, '#5b3a3f')

const poodleFace = (coat: string, light: string, dark: string) =>
  [
    [5.5, 15],
    [4.5, 19],
    [6, 23],
    [26.5, 15],
    [27.5, 19],
    [26, 23],
  ]
    .map(([x = 0, y = 0]) => circle(x, y, 3.8, dark))
    .join('') +
  oval(16, 19.5, 9.5, 9.8, coat) +
  [
    [10.5, 9],
    [16, 6.4],
    [21.5, 9],
    [13, 11],
    [19, 11],
    [8.8, 13],
    [23.2, 13],
  ]
    .map(([x = 0, y = 0]) => circle(x, y, 4, coat))
    .join('') +
  line('M12.5 6.8q1.8-1.6 3.2 0M18.5 9q1.6-1.4 2.8 0M10 10.5q1.4-1.4 2.6 0', light, 0.8, 0.7) +
  oval(16, 23.4, 5.4, 4.4, light) +
  tongue(25) +
  eyesAndNose(17.8, '#3a2a2d', 4.8) +
  smile(24, '#5b3a3f')

const dog = (coat: string, light: string, dark: string, ear = dark): Look => ({
  face: () => emojiShapes('dog-face', { '#f3c07b': coat, '#ffdea7': light, '#6d4534': ear, '#ca0b4a': '#f2708a' }),
  eyes: [14, 3],
  whole: () => emojiShapes('dog', { '#f3ad61': coat, '#ffdea7': light, '#d3883e': dark }),
  coat,
  light,
  dark,
})

const cat = (coat: string, light: string, dark: string, looks: Cat): Look => ({
  face: () => catFace(looks),
  eyes: [18, 4.8],
  whole: () => emojiShapes('cat', { '#f3ad61': coat, '#ffdea7': light, '#d3883e': dark }),
  coat,
  light,
  dark,
})

const rabbit = (coat: string, light: string, dark: string): Look => ({
  face: () => emojiShapes('rabbit-face', { '#cdc4d6': coat, '#b4acbc': dark, '#ca0b4a': '#e86f86' }),
  eyes: [18.9, 4],
  coat,
  light,
  dark,
})

const rodent = (name: string, coat: string, light: string, dark: string, dye: Dye): Look => ({
  face: () => emojiShapes(name, { ...dye, '#f70a8d': '#e86f86' }),
  eyes: name === 'hamster' ? [19.4, 4] : [22.5, 4],
  coat,
  light,
  dark,
})

const whole = (name: string, coat: string, dye?: Dye): Look => ({ whole: () => emojiShapes(name, dye), coat, light: coat, dark: coat })

const looks = {
  dog: dog('#f3c07b', '#ffe9c7', '#d3944e', '#8a5a3f'),
  corgi: { face: corgiFace, eyes: [17.4, 5.6], coat: '#f2a65a', light: '#fffaf2', dark: '#d9823a' },
  poodle: {
    face: () => poodleFace('#b9714a', '#dba27c', '#9a5a38'),
    eyes: [17.8, 4.8],
    coat: '#b9714a',
    light: '#dba27c',
    dark: '#9a5a38',
  },
  'white-dog': dog('#fdf6ea', '#fff', '#e4d3bb', '#e9d3b4'),
  'grey-dog': dog('#9aa6b8', '#fff', '#6d7889', '#5c6678'),
  cat: cat('#f6b25e', '#fff0d8', '#dd8f3c', { coat: '#f6b25e', ear: '#ffcfb0', mark: stripes('#dd8f3c') }),
  'black-cat': cat('#5a5468', '#8d86a0', '#474154', { coat: '#5a5468', ear: '#a88fa6' }),
  'white-cat': cat('#fffaf3', '#fff', '#e3d6cb', { coat: '#fffaf3', ear: '#ffc6c6' }),
  'grey-cat': cat('#a3afc2', '#dfe5ee', '#7f8ba0', { coat: '#a3afc2', ear: '#e2c3cd', mark: stripes('#7f8ba0') }),
  rabbit: rabbit('#f7f1ee', '#fff', '#dccfca'),
  'brown-rabbit': rabbit('#cfa27c', '#f0dcc6', '#ab7e58'),
  hamster: rodent('hamster', '#f0b271', '#fff1dc', '#d59350', { '#f3ad61': '#f0b271' }),
  chinchilla: rodent('mouse-face', '#b3b7c6', '#eceef4', '#8f94a6', { '#cdc4d6': '#b3b7c6', '#b4acbc': '#8f94a6' }),
  parrot: whole('parrot', '#ef5f57', { '#f70a8d': '#ef5f57' }),
  budgie: whole('parrot', '#58c472', { '#f70a8d': '#58c472', '#ff822d': '#ffd84d', '#ffb02e': '#ffe98a', '#00a6ed': '#2f9fd8' }),
  turtle: whole('turtle', '#2fae74'),
  hedgehog: whole('hedgehog', '#f3ad61'),
  duck: whole('duck', '#d3d3d3'),
  lizard: whole('lizard', '#63bd7b', { '#00d26a': '#63bd7b' }),
  goldfish: whole('fish', '#ff9448', { '#00a6ed': '#ff9448', '#0074ba': '#f2683a' }),
} satisfies Record<string, Look>

export type Animal = keyof typeof looks

export const isAnimal = (name: string): name is Animal => Object.hasOwn(looks, name)

export const lookOf = (animal: Animal): Look => looks[animal]

export const COLLARS = ['#ff7f5c', '#3fa7d6', '#f2b134', '#59b27b', '#a47be0']

/** Front legs, belly and collar under a face; the face comes on top. In a box of 32 × 32 like any emoji. */
function seated(look: Look, collar: string): string {
  const { coat, light, dark } = look
  return (
    line('M22.5 27.5q5.5-.5 4.8-5', dark, 2.6) +
    shape('M10.5 14h11c2.5 4 4.5 9 4 13-.2 2-1.5 3-3.5 3H10c-2 0-3.3-1-3.5-3-.5-4 1.5-9 4-13z', coat) +
    oval(16, 21, 4.2, 5.5, light) +
    oval(8.8, 27.2, 2.9, 2.8, dark, 0.5) +
    oval(23.2, 27.2, 2.9, 2.8, dark, 0.5) +
    box(11.6, 20, 3.9, 10, coat, 1.9) +
    box(16.5, 20, 3.9, 10, coat, 1.9) +
    oval(13.5, 28.8, 2.2, 1.3, light) +
    oval(18.5, 28.8, 2.2, 1.3, light) +
    shape('M10 16.5q6 3.6 12 0l.4 2q-6.4 3.8-12.8 0z', collar) +
    circle(16, 20, 1.2, '#ffd35c')
  )
}

export interface Pose extends Placing {
  collar?: number
  asleep?: boolean
}

function shutEyes({ coat, eyes: [y, apart] = [0, 0] }: Look): string {
  return [16 - apart, 16 + apart].map(x => oval(x, y, 1.7, 2.1, coat) + line(svg`M${x - 1.5} ${y}q1.5 1.6 3 0`, '#4a3438', 0.8)).join('')
}

/** An animal that looks at the camera; `size` is its height. */
export function sitting(animal: Animal, x: number, y: number, size: number, pose: Pose = {}): string {
  const look = lookOf(animal)
  if (!look.face) return walking(animal, x, y, size * 0.8, pose)
  const collar = pick(COLLARS, pose.collar ?? 0)
  const figure = standing(seated(look, collar), 16, 30, 23) + standing(look.face(), 16, 19.5, 20, { turn: pose.turn })
  return shadow(x, y, size * 0.66) + standing(figure, x, y, size * 1.06, { flip: pose.flip })
}

/** The animal from the side, on its feet; `size` is its width. */
export function walking(animal: Animal, x: number, y: number, size: number, pose: Pose = {}): string {
  const look = lookOf(animal)
  if (!look.whole) return sitting(animal, x, y, size, pose)
  return shadow(x, y, size * 0.8) + standing(look.whole(), x, y, size, pose)
}

/** Head and paws over an edge at `y`; `size` is the width of the head. */
export function peeking(animal: Animal, x: number, y: number, size: number, pose: Pose = {}): string {
  const look = lookOf(animal)
  if (!look.face) return standing(look.whole?.() ?? '', x, y, size, pose)
  const paws = [8.5, 23.5].map(
    paw => box(paw - 2.8, 27, 5.6, 6, look.coat, 2.8) + line(svg`M${paw - 0.9} 31v1.4M${paw + 0.9} 31v1.4`, look.dark, 0.6),
  )
  return standing(look.face() + (pose.asleep ? shutEyes(look) : '') + paws.join(''), x, y, size, pose)
}

/** Two paws laid on an edge that hides the rest; who is drawn whole shows none. */
export function paws(animal: Animal, x: number, y: number, size: number): string {
  const { face, coat } = lookOf(animal)
  return face ? [-1, 1].map(side => oval(x + side * size * 0.2, y, size * 0.08, size * 0.075, coat)).join('') : ''
}
