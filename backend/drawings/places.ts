/*
 * Draws the wide cover pictures as strings of SVG. drawPlace takes a number that counts from 1,
 * picks a scene from PLACES with n - 1 and hands it the number of full turns through the list, so
 * 14 gives the first scene again with round 1. A scene joins its fragments from back to front: a
 * later term paints over an earlier one, so the order of the sum is part of the picture. No outer
 * svg element is added here. Moving or inserting an entry in PLACES gives existing numbers another
 * cover.
 */
import { peeking, sitting, walking, type Animal } from './animals'
import { bunting, cloud, flowers, lamp, land, pane, peak, pine, room, specks, sun, tree } from './scenery'
import { box, circle, emoji, fade, glow, line, pick, shadow, shape, strewn, svg } from './shapes'

/**
 * Handed to the scenery functions that span the whole picture. Most positions in the scenes are
 * plain numbers meant for 800 by 450, so a change here would not scale them.
 */
const WIDE = { w: 800, h: 450 }
const { w, h } = WIDE

/**
 * Each pair holds the left edge and the top of a tower. All are 300 high, so even the one that
 * starts at 120 reaches down to 420, and a scene has to paint its ground after them to hide their
 * feet.
 */
const towers = (colour: string, windows: string) =>
  [
    [60, 170],
    [150, 120],
    [250, 190],
    [420, 140],
    [520, 200],
    [640, 130],
    [730, 180],
  ]
    .map(([x = 0, top = 0], index) => {
      // One window for each of six rows, 24 apart. The strewn value puts it 16 or 46 from the
      // tower's left edge, and the right one still fits a width of 78, since 46 + 14 = 60.
      const lit = strewn(6, index).map((at, row) => box(x + (at > 0.5 ? 46 : 16), top + 20 + row * 24, 14, 12, windows, 2))
      return box(x, top, 78, 300, colour, 8) + lit.join('')
    })
    .join('')

/**
 * The sky ends at 300, which is enough because the first land, at 276 with a swing of 24, cannot
 * dip below 300. The second land has a negative swing, which mirrors its wave so that the two
 * edges do not run in step. Only the left sitting dog depends on the round.
 */
const park = (round: number) =>
  fade(0, 0, w, 300, '#a9dcf5', '#eef9f2') +
  sun(690, 76, 34) +
  cloud(200, 90, 130) +
  towers('#cfe4ee', '#ffffff') +
  emoji('ferris-wheel', 640, 282, 150) +
  land(WIDE, 276, 24, '#b9dfa6') +
  tree(70, 312, 170, '#6fb87b') +
  tree(745, 318, 150, '#62ad72') +
  land(WIDE, 318, -18, '#9bd08d') +
  flowers(WIDE, 350, ['#fff', '#ffb3c4'], 12) +
  sitting(pick(['poodle', 'white-dog'], round), 250, 392, 150, { collar: 2 }) +
  walking('dog', 560, 396, 150, { collar: 1 }) +
  sitting('corgi', 400, 414, 178) +
  emoji('flying-disc', 480, 190, 58, { turn: -14 })

/** Five friends who look over the lower edge. */
const lineUp = (friends: readonly Animal[], ground: string, shade: string, above: string) =>
  box(0, 0, w, h, ground) +
  strewn(8)
    .map((at, index) => circle(at * w, 40 + ((index * 97) % 260), 26 + (index % 3) * 16, shade))
    .join('') +
  [110, 400, 690].map((x, index) => emoji(above, x, 128 + (index % 2) * -18, 62, { turn: index * 12 - 12 })).join('') +
  box(0, 396, w, 54, '#fff', 0, 0.9) +
  friends.map((friend, index) => peeking(friend, 80 + index * 160, 396, index % 2 ? 176 : 160, { turn: (index % 3) * 4 - 4 })).join('')

/**
 * The friends stand 160 apart from x = 80, so five of them fill the width of 800 (80, 240, 400,
 * 560, 720); a sixth would land at 880, outside the picture.
 */
const dogs = () => lineUp(['dog', 'poodle', 'corgi', 'grey-dog', 'white-dog'], '#ffdcc4', '#ffcfb0', 'bone')
/**
 * The cat comes twice because lineUp needs five friends to fill its row.
 */
const cats = () => lineUp(['grey-cat', 'cat', 'white-cat', 'black-cat', 'cat'], '#d9d2f5', '#cbc1f0', 'yarn')

const cafe = (round: number) => {
  // Wall and awning are picked as a pair, so a round never mixes the colours of two fronts. The
  // awning colour also dyes the paw prints on the sign.
  const [front, awning] = pick(
    [
      ['#8fbcae', '#ff9b7d'],
      ['#f0b6a2', '#6fa8a0'],
    ] as const,
    round,
  )
  // Twelve stripes of 55 make 660, from x = 70 to 730, which leaves 20 of the wall free on both
  // sides. The arc has a radius of 27.5, half a stripe, so each one ends in a full scallop.
  const stripes = Array.from({ length: 12 }, (_, index) =>
    shape(`M${70 + index * 55} 96h55v52a27.5 22 0 0 1-55 0z`, index % 2 ? '#fff' : awning),
  )
  // The cats have their feet at 334 and the sill is painted after them from 332, so they seem to
  // sit behind it. The stripes come after window and door to hang over the tops of both.
  return (
    fade(0, 0, w, h, '#fdeede', '#fbe0c8') +
    box(50, 30, 700, 380, front, 12) +
    box(300, 44, 200, 40, '#fff', 20) +
    emoji('paw-prints', 400, 82, 34, { dye: { '#321b41': awning } }) +
    emoji('hot-beverage', 350, 80, 30) +
    emoji('hot-beverage', 450, 80, 30) +
    box(96, 130, 400, 214, '#6b5346', 8) +
    fade(106, 130, 380, 204, '#ffe9bd', '#ffd79a') +
    sitting('white-cat', 180, 334, 130, { collar: 1 }) +
    sitting('black-cat', 296, 334, 140, { collar: 3 }) +
    sitting('cat', 416, 334, 128, { collar: 2 }) +
    box(86, 332, 420, 18, '#fff', 6) +
    box(560, 150, 130, 260, '#6b5346', 8) +
    box(574, 164, 102, 130, '#ffe9bd', 6) +
    circle(668, 326, 7, '#ffd35c') +
    stripes.join('') +
    box(0, 408, w, 42, '#d9bfa8') +
    emoji('potted-plant', 530, 414, 96) +
    emoji('potted-plant', 726, 414, 96) +
    emoji('bicycle', 190, 424, 110)
  )
}

/**
 * The round changes only the upper colour of the sky. The land follows wheel and tent to cover
 * their feet, and the sandy path widens from 30 at the horizon to 196 at the lower edge. The
 * second balloon is the same emoji with its reds dyed blue.
 */
const carnival = (round: number) =>
  fade(0, 0, w, h, pick(['#ffc7a6', '#b9c4f5'], round), '#fff1d8') +
  cloud(120, 130, 120, 0.6) +
  emoji('ferris-wheel', 650, 330, 250) +
  emoji('circus-tent', 190, 344, 270) +
  bunting(WIDE, 4, ['#ff8f7a', '#ffd166', '#6cc3b0', '#8fb3f0']) +
  land(WIDE, 326, 14, '#a9d696') +
  shape('M330 450C360 390 380 350 396 326h30c20 30 60 70 100 124z', '#f6dfb4') +
  emoji('balloon', 348, 250, 84) +
  emoji('balloon', 484, 220, 74, { dye: { '#f8312f': '#7ba7e0', '#ca0b4a': '#5c89c6', '#ff8687': '#cfe0f7' } }) +
  sitting('corgi', 350, 416, 160, { collar: 1 }) +
  sitting('rabbit', 482, 418, 150, { collar: 3 }) +
  emoji('popcorn', 590, 428, 72) +
  emoji('soft-ice-cream', 240, 426, 66) +
  specks(WIDE, 80, 300, 16, '#fff', 6)

/**
 * Eight scallops of 62.5 make 500, the width of the counter top, and both start at x = 150. The
 * roof reaches down to 94 and so covers the straight upper ends of the scallops at 90. The animals
 * come before the counter, which hides their feet.
 */
const adoption = () =>
  fade(0, 0, w, h, '#dcefe6', '#f4faf1') +
  tree(60, 330, 210, '#8cc79e') +
  tree(750, 330, 230, '#7cbd92') +
  land(WIDE, 322, 10, '#bfe0b4') +
  box(168, 130, 12, 250, '#b98a63') +
  box(620, 130, 12, 250, '#b98a63') +
  Array.from({ length: 8 }, (_, index) =>
    shape(`M${150 + index * 62.5} 90h62.5v60a31.2 24 0 0 1-62.5 0z`, index % 2 ? '#fff' : '#ff9b7d'),
  ).join('') +
  shape('M180 40h440l30 54H150z', '#f08463') +
  emoji('red-heart', 400, 92, 46, { dye: { '#f8312f': '#fff', '#ca0b4a': '#ffe1d6', '#f37366': '#fff' } }) +
  sitting('dog', 270, 320, 140, { collar: 1 }) +
  sitting('grey-cat', 402, 320, 132, { collar: 0 }) +
  sitting('brown-rabbit', 528, 320, 138, { collar: 3 }) +
  box(150, 312, 500, 20, '#e3b98d', 6) +
  box(164, 330, 472, 92, '#fff', 4) +
  [250, 400, 550]
    .map((x, index) => emoji(pick(['pink-heart', 'paw-prints', 'pink-heart'], index), x, 404, 54, { dye: { '#321b41': '#f0a58b' } }))
    .join('')

const agility = () => {
  // The ring's outer edge ends at 310 (236 + 66 + half the stroke of 16), and the post starts at
  // 308, so no gap shows between them.
  const hoop = (x: number, colour: string) =>
    svg`<ellipse cx="${x}" cy="236" rx="46" ry="66" fill="none" stroke="${colour}" stroke-width="16"/>` + box(x - 6, 308, 12, 84, '#c9d3dc')
  // Hills and trees come before the lawn, which starts at 276 and hides the trunks' feet at 278.
  // The ramp lies over its shadow, and its two white stripes must follow it to be seen.
  return (
    fade(0, 0, w, 300, '#bfe5f4', '#f4fbf4') +
    cloud(300, 80, 140) +
    sun(110, 80, 34) +
    land(WIDE, 250, 16, '#8cc888') +
    [40, 130, 690, 770].map((x, index) => tree(x, 278, 110 + (index % 2) * 30, '#6fb87b')).join('') +
    box(0, 276, w, 180, '#a8d896') +
    [0, 1, 2, 3, 4, 5, 6, 7, 8, 9].map(index => box(index * 88 + 8, 262, 14, 56, '#fff', 5)).join('') +
    box(0, 276, w, 10, '#fff') +
    shadow(200, 400, 180) +
    shape('M90 396L190 300h40l110 96z', '#f6bf57') +
    line('M128 376h176M160 346h112', '#fff', 8) +
    hoop(640, '#7ba7e0') +
    walking('dog', 470, 322, 200, { flip: true, turn: -10 }) +
    emoji('trophy', 730, 424, 78) +
    emoji('chequered-flag', 70, 424, 80)
  )
}

/**
 * The pickets are 52 wide and 70 apart, starting at -10 so that the fence runs out of the picture
 * on both sides. They end at 330, and the land after them has its edge no lower than 328, so their
 * feet stay hidden. Sunflowers at the outside get 170, the tulips between them 110.
 */
const garden = () =>
  fade(0, 0, w, h, '#fff0d0', '#e9f5d8') +
  [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11].map(index => shape(`M${index * 70 - 10} 330V140l26-30 26 30v190z`, '#fff')).join('') +
  box(0, 180, w, 18, '#fff') +
  box(0, 270, w, 18, '#fff') +
  land(WIDE, 318, 10, '#a8d896') +
  [60, 150, 660, 750]
    .map((x, index) => emoji(pick(['sunflower', 'tulip', 'tulip', 'sunflower'], index), x, 352, index % 3 ? 110 : 170))
    .join('') +
  sitting('rabbit', 270, 402, 176, { collar: 4 }) +
  sitting('hamster', 404, 410, 136, { collar: 1 }) +
  sitting('chinchilla', 520, 404, 150, { collar: 3 }) +
  walking('hedgehog', 640, 420, 90) +
  emoji('carrot', 342, 430, 54, { turn: 20 }) +
  emoji('strawberry', 462, 430, 44) +
  emoji('butterfly', 420, 150, 60, { turn: 12 })

/**
 * The peaks stand on 340 and the first land cannot dip below 326, so no base shows. The lower,
 * paler peak comes last and lies before the other two. The second land follows the pines to cover
 * their feet, and the walkers come after the path they walk on.
 */
const hike = (round: number) =>
  fade(0, 0, w, h, pick(['#ffcfa8', '#b8d8f5'], round), '#fff6e6') +
  sun(420, 130, 44, '#fff0b8') +
  peak(180, 340, 460, 240, '#9fb2d8') +
  peak(640, 340, 520, 280, '#8aa2cf') +
  peak(420, 340, 380, 150, '#b4c3e2') +
  land(WIDE, 296, 30, '#8cc19a') +
  [40, 110, 700, 770, 620].map((x, index) => pine(x, 330 + (index % 2) * 14, 120 - (index % 3) * 18)).join('') +
  land(WIDE, 344, -26, '#74b088') +
  shape('M470 330C380 350 560 372 340 450h220c40-60-70-90-70-120z', '#f3dfb8') +
  walking('grey-dog', 300, 410, 150, { flip: true }) +
  walking('cat', 480, 420, 118, { flip: true }) +
  emoji('backpack', 640, 420, 82) +
  emoji('person-walking-light', 170, 412, 190, { flip: true })

/**
 * The two white bars share the centre of the disc at 400, 160 and so form an even cross. The
 * health worker follows the pane, otherwise its white bars would cross her face. The door leaves
 * are 42 wide with 4 of the frame left between them.
 */
const clinic = () =>
  fade(0, 0, w, h, '#c4e6f2', '#eef9f6') +
  cloud(120, 90, 130) +
  cloud(690, 70, 110) +
  tree(60, 386, 190, '#7cbd92') +
  tree(745, 386, 170, '#8cc79e') +
  box(170, 90, 460, 310, '#fff', 16) +
  box(150, 76, 500, 34, '#6cb9ae', 10) +
  circle(400, 160, 38, '#ff9b7d') +
  box(392, 138, 16, 44, '#fff', 4) +
  box(378, 152, 44, 16, '#fff', 4) +
  pane(206, 210, 100, 90, '#bfe5f4', '#e9f8fb') +
  pane(494, 210, 100, 90, '#bfe5f4', '#e9f8fb') +
  emoji('woman-health-worker-light', 544, 308, 100) +
  box(344, 230, 112, 170, '#6cb9ae', 8) +
  box(356, 242, 42, 150, '#dff3f0', 5) +
  box(402, 242, 42, 150, '#dff3f0', 5) +
  box(0, 396, w, 60, '#cfd9dc') +
  sitting('poodle', 256, 428, 150, { collar: 1 }) +
  sitting('white-cat', 640, 430, 136, { collar: 2 })

/**
 * The road from 356 down covers the feet of the towers and of the lamp posts, which end at 380.
 * For each lamp the glow comes first, so that post and lantern stand out against it.
 */
const nightWalk = () =>
  fade(0, 0, w, h, '#343c72', '#8f86c6') +
  specks(WIDE, 10, 160, 24, '#fff', 3.5, 0.8) +
  emoji('crescent-moon', 670, 130, 90) +
  towers('#4b5390', '#ffd98a') +
  [170, 630]
    .map(x => glow(x, 176, 150, '#ffd98a') + box(x - 5, 170, 10, 210, '#2b2f57') + box(x - 22, 146, 44, 44, '#ffe9b0', 12))
    .join('') +
  box(0, 356, w, 100, '#5f5a94') +
  line('M40 412h90M220 412h90M400 412h90M580 412h90', '#8f89c4', 8) +
  walking('white-dog', 340, 396, 160, { flip: true }) +
  walking('black-cat', 500, 400, 118, { flip: true }) +
  walking('dog', 180, 402, 130, { flip: true })

/**
 * Sea and sky overlap between 176 and 200, so no gap opens at the horizon. White land and sand
 * have the same swing and lie 10 apart, which leaves an even rim of foam along the beach.
 */
const seaside = () =>
  fade(0, 0, w, 200, '#9fdcf2', '#e6f8f6') +
  sun(120, 76, 36) +
  cloud(560, 80, 150) +
  fade(0, 176, w, 130, '#55bcd0', '#9fe0dc') +
  emoji('sailboat', 300, 206, 80) +
  line('M90 226h90M420 216h70M560 240h110', '#fff', 6, 0.55) +
  land(WIDE, 284, 14, '#fff') +
  land(WIDE, 294, 14, '#fbe3b8') +
  emoji('palm-tree', 720, 352, 250) +
  emoji('umbrella-on-ground', 130, 396, 210) +
  sitting('corgi', 330, 414, 160, { collar: 1 }) +
  sitting('dog', 468, 420, 168, { collar: 4 }) +
  walking('turtle', 616, 426, 90) +
  emoji('bucket', 238, 434, 54)

/**
 * The mirror's corner radii are half its widths (95 of 190, 79 of 158), which gives round ends and
 * an even frame of 16. The poodle comes before the table top, which hides its feet.
 */
const studio = () =>
  room(WIDE, 356, '#f8d9dd', '#e8bfa2') +
  box(60, 60, 190, 210, '#fff', 95) +
  box(76, 76, 158, 178, '#d9eef5', 79) +
  line('M110 190L180 100M140 214L206 130', '#fff', 10, 0.7) +
  lamp(400, 40, 90, '#ff9b7d') +
  lamp(560, 26, 90, '#6cb9ae') +
  box(600, 120, 160, 12, '#c98f66', 4) +
  emoji('lotion-bottle', 636, 124, 64) +
  emoji('lotion-bottle', 682, 124, 64, { dye: { '#fbb8ab': '#a9d8c6', '#ff8687': '#6cb9ae', '#f8312f': '#4f9b91' } }) +
  emoji('soap', 730, 124, 46) +
  sitting('poodle', 410, 336, 210, { collar: 5 }) +
  box(270, 330, 280, 24, '#fff', 10) +
  box(396, 352, 28, 70, '#c9d3dc') +
  box(340, 416, 140, 14, '#aab6c2', 7) +
  emoji('scissors', 600, 424, 84, { turn: -16 }) +
  emoji('hair-pick', 214, 424, 84, { turn: 14 })

/** Place 1 is the first of these; after the last they start anew, some in other colours. */
const PLACES: readonly ((round: number) => string)[] = [
  park,
  dogs,
  cats,
  cafe,
  carnival,
  adoption,
  agility,
  garden,
  hike,
  clinic,
  nightWalk,
  seaside,
  studio,
]

/** A wide cover for a community or an activity. */
export const drawPlace = (n: number) => pick(PLACES, n - 1)(Math.floor((n - 1) / PLACES.length))
