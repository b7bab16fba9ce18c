import { lookOf, paws, peeking, sitting, walking, type Animal } from './animals'
import { boards, bubble, bunting, cloud, flowers, lamp, land, pane, peak, pine, room, specks, sun, tree } from './scenery'
import { box, circle, emoji, fade, glow, line, oval, pick, shadow, shape, standing, strewn, svg, type Frame } from './shapes'

interface Stage extends Frame {
  pet: Animal
  /** Another animal, for scenes that need company. */
  friend: Animal
  /** A good height for the animal in a frame of this shape. */
  size: number
  /** Counts on when the same scene comes back. */
  round: number
}

type Scene = (stage: Stage) => string

const meadow: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [from, to] = pick(
    [
      ['#a9dcf5', '#eaf8f4'],
      ['#ffd9b8', '#fff3d9'],
      ['#c9d6fa', '#fdeef4'],
    ] as const,
    round,
  )
  return (
    fade(0, 0, w, h * 0.7, from, to) +
    sun(w * 0.8, h * 0.17, size * 0.13) +
    cloud(w * 0.24, h * 0.2, size * 0.5) +
    cloud(w * 0.6, h * 0.32, size * 0.32, 0.6) +
    land(stage, h * 0.56, h * 0.1, '#b9dfa6') +
    tree(w * 0.12, h * 0.6, size * 0.42, '#7fbf7d') +
    tree(w * 0.9, h * 0.59, size * 0.3, '#8ac986') +
    land(stage, h * 0.66, -h * 0.06, '#9bd08d') +
    flowers(stage, h * 0.72, ['#fff', '#ffb3c4', '#fff'], 14) +
    sitting(pet, w * 0.46, h * 0.91, size, { collar: round }) +
    emoji('butterfly', w * 0.74, h * 0.5, size * 0.2, { turn: 18 })
  )
}

const sofa: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [wall, seat, back] = pick(
    [
      ['#fbe6d4', '#6fa8a0', '#5f968f'],
      ['#e3ecf5', '#f0a58b', '#e08f75'],
      ['#eef0dd', '#c79ac0', '#b588ae'],
    ] as const,
    round,
  )
  const top = h * 0.82 - size * 0.2
  return (
    room(stage, h * 0.84, wall, '#dcb892') +
    emoji('framed-picture', w * 0.2, top - size * 0.5, size * 0.36) +
    lamp(w * 0.84, h * 0.07, size * 0.36, '#ffc46b') +
    box(w * 0.06, top - size * 0.42, w * 0.88, size * 0.62, back, size * 0.12) +
    box(w * 0.1, top - size * 0.06, w * 0.8, size * 0.22, seat, size * 0.06) +
    box(w * 0.1, top + size * 0.1, w * 0.8, size * 0.2, back) +
    line(svg`M${w / 2} ${top - size * 0.04}v${size * 0.15}`, back, 4) +
    box(w * 0.02, top - size * 0.16, w * 0.11, size * 0.5, seat, size * 0.06) +
    box(w * 0.87, top - size * 0.16, w * 0.11, size * 0.5, seat, size * 0.06) +
    standing(
      box(4, 8, 22, 22, '#ffdf9e', 6) + line('M9 14q6 4 12 0M9 20q6 4 12 0', '#f2b866', 1.4),
      w * 0.25,
      top + size * 0.02,
      size * 0.4,
      { turn: -9 },
    ) +
    sitting(pet, w * 0.55, top + size * 0.05, size * 0.92, { collar: round + 1 })
  )
}

const beach: Scene = stage => {
  const { w, h, pet, size, round } = stage
  return (
    fade(0, 0, w, h * 0.45, pick(['#9fdcf2', '#ffc9a8'], round), pick(['#e6f8f6', '#fff0d6'], round)) +
    sun(w * 0.2, h * 0.17, size * 0.12) +
    cloud(w * 0.55, h * 0.16, size * 0.42) +
    fade(0, h * 0.42, w, h * 0.24, '#55bcd0', '#9fe0dc') +
    emoji('sailboat', w * 0.36, h * 0.455, size * 0.2) +
    line(svg`M${w * 0.1} ${h * 0.49}h${w * 0.12}M${w * 0.5} ${h * 0.47}h${w * 0.1}M${w * 0.62} ${h * 0.52}h${w * 0.16}`, '#fff', 5, 0.55) +
    land(stage, h * 0.6, h * 0.035, '#fff') +
    land(stage, h * 0.62, h * 0.035, '#fbe3b8') +
    land(stage, h * 0.8, -h * 0.05, '#f5d59f') +
    emoji('umbrella-on-ground', w * 0.8, h * 0.78, size * 0.72) +
    emoji('spiral-shell', w * 0.12, h * 0.94, size * 0.15, { turn: -20 }) +
    emoji('crab', w * 0.87, h * 0.95, size * 0.16) +
    walking(pet, w * 0.4, h * 0.88, size * 0.86, { collar: round + 2 })
  )
}

const snow: Scene = stage => {
  const { w, h, pet, size } = stage
  return (
    fade(0, 0, w, h, '#b4cfea', '#eef5fb') +
    peak(w * 0.3, h * 0.62, w * 0.7, h * 0.36, '#9db8d6') +
    peak(w * 0.82, h * 0.62, w * 0.6, h * 0.27, '#aac3dd') +
    land(stage, h * 0.6, h * 0.05, '#dfeaf5') +
    [0.08, 0.2, 0.92].map((at, index) => pine(w * at, h * (0.68 + (index % 2) * 0.03), size * (0.5 - index * 0.07), '#6e9fa0')).join('') +
    land(stage, h * 0.7, -h * 0.05, '#fff') +
    emoji('snowman-without-snow', w * 0.8, h * 0.87, size * 0.52) +
    sitting(pet, w * 0.42, h * 0.92, size * 0.95, { collar: 0 }) +
    specks(stage, 0, h * 0.95, 38, '#fff', size * 0.018)
  )
}

const nightWindow: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const sill = h * 0.8
  const [left, top, wide] = [w * 0.12, h * 0.09, w * 0.76]
  const towers = [0, 0.13, 0.3, 0.46, 0.6, 0.78].map((at, index) => {
    const rise = (sill - top) * [0.3, 0.42, 0.24, 0.36, 0.28, 0.45][index]!
    const [x, width] = [left + wide * at, wide * 0.17]
    const lit = strewn(5, index).map((place, row) =>
      box(x + width * (place > 0.5 ? 0.6 : 0.2), sill - rise + 14 + row * rise * 0.17, width * 0.16, rise * 0.08, '#ffd98a', 2, 0.85),
    )
    return box(x, sill - rise, width, rise, index % 2 ? '#3d4a78' : '#485789') + lit.join('')
  })
  return (
    box(0, 0, w, h, '#4a4670') +
    box(left - 16, top - 16, wide + 32, sill - top + 16, '#6b659a', 12) +
    fade(left, top, wide, sill - top, pick(['#27305e', '#4b3a6e'], round), pick(['#7d86c4', '#e59a9a'], round)) +
    specks({ w, h }, top + 20, top + (sill - top) * 0.45, 14, '#fff', 3.4, 0.8) +
    glow(w * 0.7, top + (sill - top) * 0.22, size * 0.3, '#fff1c2') +
    circle(w * 0.7, top + (sill - top) * 0.22, size * 0.13, '#fff1c2') +
    towers.join('') +
    box(left + wide / 2 - 6, top, 12, sill - top, '#6b659a') +
    box(0, sill, w, h * 0.05, '#8c84bd') +
    box(0, sill + h * 0.05, w, h * 0.15, '#3f3b62') +
    glow(w * 0.42, sill - size * 0.3, size * 0.8, '#ffcf87') +
    emoji('potted-plant', w * 0.83, sill + 8, size * 0.42) +
    sitting(pet, w * 0.42, sill + 12, size * 0.9, { collar: 1 })
  )
}

const picnic: Scene = stage => {
  const { w, h, pet, friend, size, round } = stage
  const cloth = pick(['#ff8f7a', '#6db3d9', '#f2b650'], round)
  const [near, far, top, bottom] = [w * 0.52, w * 0.36, h * 0.68, h * 0.97]
  const across = [0.25, 0.6].map(
    at => svg`M${w / 2 - far - (near - far) * at} ${top + (bottom - top) * at}h${2 * (far + (near - far) * at)}`,
  )
  const along = [-0.6, -0.2, 0.2, 0.6].map(at => svg`M${w / 2 + far * at} ${top}L${w / 2 + near * at} ${bottom}`)
  return (
    box(0, 0, w, h, '#a8d896') +
    fade(0, 0, w, h * 0.34, '#c7ecf2', '#eef9ee') +
    land(stage, h * 0.36, h * 0.07, '#8cc888') +
    tree(w * 0.14, h * 0.47, size * 0.62, '#62ad72') +
    tree(w * 0.86, h * 0.45, size * 0.5, '#6fb87b') +
    land(stage, h * 0.45, -h * 0.04, '#a8d896') +
    flowers(stage, h * 0.52, ['#fff', '#ffe27a'], 9) +
    shape(svg`M${w / 2 - far} ${top}h${2 * far}L${w / 2 + near} ${bottom}H${w / 2 - near}z`, cloth) +
    line([...across, ...along].join(''), '#fff', size * 0.045, 0.5) +
    sitting(friend, w * 0.68, h * 0.82, size * 0.66, { collar: round + 3 }) +
    sitting(pet, w * 0.38, h * 0.86, size * 0.8, { collar: round }) +
    emoji('basket', w * 0.86, h * 0.89, size * 0.34) +
    emoji('watermelon', w * 0.6, h * 0.94, size * 0.22) +
    emoji('sandwich', w * 0.16, h * 0.93, size * 0.22)
  )
}

const clinic: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const table = h * 0.78
  return (
    room(stage, h * 0.9, pick(['#d6efe8', '#dfe9f8'], round), '#c3d9d6') +
    box(w * 0.07, h * 0.1, size * 0.42, size * 0.5, '#fff', 14) +
    emoji('paw-prints', w * 0.07 + size * 0.21, h * 0.1 + size * 0.36, size * 0.26, { dye: { '#321b41': '#ff9b7d' } }) +
    line(svg`M${w * 0.07 + size * 0.1} ${h * 0.1 + size * 0.41}h${size * 0.22}`, '#d5e3e0', 6) +
    emoji(pick(['woman-health-worker-light', 'man-health-worker-light'], round), w * 0.74, table, size * 0.98) +
    box(w * 0.05, table, w * 0.9, h * 0.045, '#fff', 8) +
    box(w * 0.05, table + h * 0.035, w * 0.9, h * 0.018, '#a9c6c2', 4) +
    box(w * 0.16, table + h * 0.053, w * 0.05, h, '#a9c6c2') +
    box(w * 0.79, table + h * 0.053, w * 0.05, h, '#a9c6c2') +
    sitting(pet, w * 0.36, table + 6, size * 0.82, { collar: round + 1 }) +
    emoji('stethoscope', w * 0.57, table + 6, size * 0.2)
  )
}

const kitchen: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const counter = h * 0.72
  const [wall, cupboard] = pick(
    [
      ['#fff0d9', '#8fb8a8'],
      ['#fde4e0', '#8aa9cc'],
    ] as const,
    round,
  )
  const tile = size * 0.2
  const joints = Array.from({ length: Math.ceil(w / tile) }, (_, index) => svg`M${index * tile} ${counter - tile * 2}V${counter}`)
  return (
    box(0, 0, w, h, wall) +
    box(0, counter - tile * 2, w, tile * 2, '#fff', 0, 0.7) +
    line([svg`M0 ${counter - tile * 2}H${w}M0 ${counter - tile}H${w}`, ...joints].join(''), wall, 5) +
    lamp(w * 0.27, h * 0.05, size * 0.3, '#ff9b7d') +
    lamp(w * 0.73, h * 0.05, size * 0.3, '#ff9b7d') +
    box(0, counter + size * 0.06, w, h, cupboard) +
    box(0, counter, w, size * 0.085, '#d9a877') +
    peeking(pet, w * 0.44, counter, size * 0.72, { turn: -4 }) +
    emoji('teapot', w * 0.82, counter + 4, size * 0.38) +
    emoji('broccoli', w * 0.13, counter + 4, size * 0.22) +
    [0.05, 0.52]
      .map(
        at =>
          box(w * at, counter + size * 0.16, w * 0.43, h * 0.4, '#fff', 12, 0.22) +
          box(w * (at + 0.17), counter + size * 0.22, w * 0.09, 9, '#fff', 4, 0.85),
      )
      .join('')
  )
}

const forest: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [light, mid, near, path] = pick(
    [
      ['#e5f4d8', '#a9d3a1', '#6fae7d', '#f0dcb4'],
      ['#ffeccb', '#f3bf85', '#d98f58', '#f8e4c2'],
    ] as const,
    round,
  )
  const trunks = [0.04, 0.2, 0.34, 0.69, 0.82, 0.97].map((at, index) => {
    const width = w * (0.03 + Math.abs(at - 0.5) * 0.07)
    return box(w * at - width / 2, 0, width, h * (0.5 + Math.abs(at - 0.5) * 0.28), index % 2 ? '#9c7357' : '#8a6248')
  })
  return (
    fade(0, 0, w, h, light, mid) +
    shape(svg`M${w * 0.62} 0L${w * 0.2} ${h}h${w * 0.3}L${w * 0.76} 0z`, '#fff', 0.25) +
    trunks.join('') +
    strewn(11)
      .map((at, index) => circle(w * at, h * 0.02 * (index % 4), w * 0.12, index % 2 ? near : mid))
      .join('') +
    land(stage, h * 0.56, h * 0.03, near) +
    shape(
      svg`M${w * 0.43} ${h * 0.57}Q${w * 0.36} ${h * 0.74} ${w * 0.06} ${h}H${w * 0.94}Q${w * 0.64} ${h * 0.74} ${w * 0.57} ${h * 0.57}z`,
      path,
    ) +
    emoji('mushroom', w * 0.13, h * 0.82, size * 0.2) +
    emoji('herb', w * 0.9, h * 0.8, size * 0.24) +
    walking(pet, w * 0.5, h * 0.9, size * 0.84, { collar: round }) +
    specks(stage, h * 0.15, h * 0.6, 9, '#fffbe0', size * 0.014)
  )
}

const bath: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const rim = h * 0.66
  const [wall, floor] = pick(
    [
      ['#cfeaf3', '#a9d3e0'],
      ['#fbdfe3', '#efc2c9'],
    ] as const,
    round,
  )
  const tile = size * 0.26
  const joints = Array.from({ length: 14 }, (_, index) => svg`M0 ${index * tile}H${w}M${index * tile} 0V${h}`)
  const [left, wide] = [w * 0.1, w * 0.8]
  const foam = strewn(16).map((at, index) =>
    circle(left + wide * (0.04 + at * 0.92), rim - size * (0.02 + (index % 3) * 0.04), size * (0.07 + (index % 4) * 0.018), '#fff'),
  )
  return (
    box(0, 0, w, h, wall) +
    line(joints.join(''), '#fff', 4, 0.55) +
    box(0, h * 0.92, w, h, floor) +
    emoji('shower', w * 0.82, h * 0.28, size * 0.36) +
    peeking(pet, w * 0.46, rim, size * 0.74) +
    (lookOf(pet).face
      ? [
          circle(w * 0.46, rim - size * 0.68, size * 0.09, '#fff'),
          circle(w * 0.46 + size * 0.08, rim - size * 0.65, size * 0.07, '#fff'),
          circle(w * 0.46 - size * 0.08, rim - size * 0.65, size * 0.06, '#fff'),
        ].join('')
      : '') +
    foam.join('') +
    shape(
      svg`M${left} ${rim}h${wide}l${-wide * 0.06} ${h * 0.2}q${-wide * 0.02} ${h * 0.06} ${-wide * 0.12} ${h * 0.06}h${-wide * 0.6}q${-wide * 0.1} 0 ${-wide * 0.12} ${-h * 0.06}z`,
      '#fff',
    ) +
    box(left - 14, rim - 8, wide + 28, size * 0.08, '#fff', size * 0.04) +
    box(left, rim + size * 0.07, wide, 6, '#8fb9c9', 3, 0.35) +
    emoji('baby-chick', left + wide * 0.84, rim - 2, size * 0.24) +
    [
      [0.14, 0.3, 0.06],
      [0.24, 0.16, 0.035],
      [0.7, 0.42, 0.045],
      [0.9, 0.5, 0.03],
    ]
      .map(([x = 0, y = 0, r = 0]) => bubble(w * x, h * y, size * r))
      .join('')
  )
}

const birthday: Scene = stage => {
  const { w, h, pet, friend, size, round } = stage
  const wall = pick(['#ffe1d6', '#dfe6fb', '#e2f2df'], round)
  return (
    room(stage, h * 0.8, wall, '#f2cfa6') +
    bunting(stage, h * 0.04, ['#ff8f7a', '#ffd166', '#6cc3b0', '#8fb3f0']) +
    [
      ['#ff8f7a', 0.1, 0.52],
      ['#8fb3f0', 0.2, 0.44],
      ['#ffd166', 0.9, 0.5],
    ]
      .map(([colour, x, y]) =>
        emoji('balloon', w * Number(x), h * Number(y), size * 0.42, { dye: { '#f8312f': String(colour), '#ca0b4a': String(colour) } }),
      )
      .join('') +
    sitting(friend, w * 0.72, h * 0.88, size * 0.7, { collar: round + 2 }) +
    sitting(pet, w * 0.36, h * 0.9, size * 0.86, { collar: round }) +
    emoji('birthday-cake', w * 0.56, h * 0.96, size * 0.36) +
    emoji('wrapped-gift', w * 0.88, h * 0.95, size * 0.26) +
    specks(stage, h * 0.05, h * 0.75, 12, '#fff', size * 0.016)
  )
}

const leaves: Scene = stage => {
  const { w, h, pet, size } = stage
  const colours = ['#f08a4b', '#f6b042', '#d9603b', '#f3c969']
  const leaf = svg`M${-size * 0.12} 0q${size * 0.12} ${-size * 0.11} ${size * 0.24} 0q${-size * 0.12} ${size * 0.11} ${-size * 0.24} 0z`
  const heap = (top: number, start: number) =>
    strewn(26, start).map((at, index) => {
      const [x, y, turn] = [w * (at * 1.1 - 0.05), top + ((index % 5) * 0.035 + Math.abs(at - 0.5) * 0.1) * h, (index * 67) % 180]
      return svg`<path transform="translate(${x} ${y}) rotate(${turn})" d="${leaf}" fill="${pick(colours, index)}"/>`
    })
  return (
    fade(0, 0, w, h, '#ffe9c4', '#ffd9a8') +
    land(stage, h * 0.52, h * 0.05, '#f5c98c') +
    tree(w * 0.1, h * 0.62, size * 0.9, '#e8894a') +
    tree(w * 0.88, h * 0.6, size * 0.74, '#f0a94b') +
    tree(w * 0.66, h * 0.56, size * 0.4, '#f3bd68') +
    land(stage, h * 0.62, -h * 0.03, '#eab672') +
    heap(h * 0.68, 0).join('') +
    peeking(pet, w * 0.48, h * 0.78, size * 0.78, { turn: 5 }) +
    heap(h * 0.8, 5).join('') +
    heap(h * 0.9, 9).join('') +
    emoji('maple-leaf', w * 0.5 + size * 0.2, h * 0.78 - size * 0.6, size * 0.2, { turn: 30 }) +
    emoji('fallen-leaf', w * 0.22, h * 0.36, size * 0.17, { turn: -25 }) +
    emoji('maple-leaf', w * 0.78, h * 0.93, size * 0.2, { turn: -12 })
  )
}

const car: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [paint, shade] = pick(
    [
      ['#ff9f7f', '#ee8767'],
      ['#7fc4c0', '#66aeaa'],
      ['#ffd071', '#edb953'],
    ] as const,
    round,
  )
  const door = h * 0.62
  const [left, right] = [w * 0.1, w * 0.86]
  return (
    fade(0, 0, w, h, '#a9dcf5', '#eaf8f4') +
    cloud(w * 0.75, h * 0.1, size * 0.4) +
    shape(
      svg`M${-w * 0.1} ${door}C${w * 0.04} ${door} ${w * 0.02} ${h * 0.14} ${w * 0.2} ${h * 0.12}H${w * 0.8}C${w * 0.94} ${h * 0.12} ${w} ${door * 0.7} ${w * 1.1} ${door}z`,
      paint,
    ) +
    shape(
      svg`M${left} ${door}C${w * 0.14} ${h * 0.4} ${w * 0.13} ${h * 0.2} ${w * 0.24} ${h * 0.19}H${w * 0.74}C${w * 0.82} ${h * 0.2} ${w * 0.84} ${h * 0.4} ${right} ${door}z`,
      '#5d6f86',
    ) +
    shape(svg`M${w * 0.62} ${h * 0.19}h${w * 0.07}L${w * 0.5} ${door}H${w * 0.38}z`, '#fff', 0.12) +
    box(0, door + size * 0.05, w, h, paint) +
    box(0, door, w, size * 0.06, shade) +
    peeking(pet, w * 0.46, door + 6, Math.min(size * 0.84, h * 0.52), { turn: -7 }) +
    box(w * 0.66, door + size * 0.17, w * 0.17, size * 0.06, '#fff', size * 0.03, 0.85) +
    line(svg`M${w * 0.9} ${door}V${h}M${w * 0.06} ${door}V${h}`, shade, 6) +
    box(0, h * 0.87, w, h * 0.045, shade)
  )
}

/** So near that the picture can't hold it all. */
const closeUp: Scene = ({ w, h, pet, round }) => {
  const [ground, spot] = pick(
    [
      ['#f9d7c3', '#fce8da'],
      ['#c8e3da', '#dff0ea'],
      ['#d6d4f2', '#e8e6fa'],
    ] as const,
    round,
  )
  const near = Math.min(w * 1.02, h * 1.02)
  const look = lookOf(pet)
  const dots = strewn(18).map((at, index) => circle(w * at, (h * (index + 0.5)) / 18, near * 0.028, spot))
  if (!look.face) return box(0, 0, w, h, ground) + dots.join('') + walking(pet, w / 2, h * 0.5 + near * 0.42, near * 0.88)
  return (
    box(0, 0, w, h, ground) +
    dots.join('') +
    oval(w / 2, h * 0.5 + near * 0.72, near * 0.42, near * 0.45, look.coat) +
    oval(w / 2, h * 0.5 + near * 0.74, near * 0.2, near * 0.34, look.light) +
    standing(look.face(), w / 2, h * 0.5 + near * 0.42, near * 0.94, { turn: pick([-8, 7], round) })
  )
}

const asleep: Scene = ({ w, h, pet, size, round }) => {
  const [sheet, blanket, stripe, pillow] = pick(
    [
      ['#f3ece4', '#8fb4d8', '#a9c7e4', '#d3e3f3'],
      ['#f8ebe6', '#f3a58c', '#f7bba7', '#fbd9cb'],
      ['#eef1e6', '#9cc3a0', '#b5d3b6', '#d6e7d5'],
    ] as const,
    round,
  )
  const fold = h * 0.6
  const bands = [0.2, 0.5, 0.8].map(at => box(0, fold + (h - fold) * at, w, (h - fold) * 0.13, stripe))
  return (
    box(0, 0, w, h, sheet) +
    box(w / 2 - size * 0.68, fold - size * 0.92, size * 1.36, size * 0.86, '#3b2a4a', size * 0.2, 0.08) +
    box(w / 2 - size * 0.68, fold - size * 0.95, size * 1.36, size * 0.84, pillow, size * 0.2) +
    peeking(pet, w / 2, fold, size * 0.8, { turn: 3, asleep: true }) +
    box(0, fold, w, h, blanket) +
    bands.join('') +
    box(0, fold, w, size * 0.13, '#fff') +
    paws(pet, w / 2, fold + size * 0.05, size) +
    emoji('teddy-bear', w / 2 + size * 0.56, fold + size * 0.12, size * 0.38, { turn: 14 }) +
    emoji('zzz', w / 2 + size * 0.52, fold - size * 0.56, size * 0.2, { dye: { '#00a6ed': '#8fb4d8', '#0074ba': '#8fb4d8' } })
  )
}

const parcel: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [top, bottom, half] = [h * 0.62, h * 0.92, size * 0.52]
  const x = w * 0.48
  return (
    room(stage, h * 0.76, pick(['#e2ecdf', '#f9e3d2'], round), '#e3bd93') +
    boards(stage, h * 0.77, '#c99b6d') +
    pane(w * 0.66, h * 0.12, Math.min(w * 0.26, size * 0.62), h * 0.3, '#bfe5f4', '#f2fbf6') +
    emoji('potted-plant', w * 0.12, h * 0.8, size * 0.55) +
    shadow(x, bottom, size * 1.3) +
    box(x - half, top, half * 2, size * 0.2, '#a87444') +
    peeking(pet, x, top + size * 0.06, size * 0.74, { turn: -3 }) +
    box(x - half, top + size * 0.06, half * 2, bottom - top - size * 0.06, '#dba672', 6) +
    shape(
      svg`M${x - half} ${top + size * 0.06}l${-size * 0.2} ${size * 0.17}h${size * 0.22}l${size * 0.12} ${-size * 0.17}zM${x + half} ${top + size * 0.06}l${size * 0.2} ${size * 0.17}h${-size * 0.22}l${-size * 0.12} ${-size * 0.17}z`,
      '#c48d59',
    ) +
    paws(pet, x, top + size * 0.08, size) +
    emoji('red-heart', x, bottom - size * 0.02, size * 0.2, { dye: { '#f8312f': '#f2c79b', '#ca0b4a': '#e9b888', '#f37366': '#f2c79b' } }) +
    emoji('yarn', w * 0.84, h * 0.94, size * 0.26)
  )
}

const lake: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const [high, low, water] = pick(
    [
      ['#f9a58f', '#ffe1b0', '#f3b8a0'],
      ['#8f9fdc', '#f7cfd8', '#a9b3e2'],
    ] as const,
    round,
  )
  const shore = h * 0.52
  return (
    fade(0, 0, w, shore, high, low) +
    circle(w * 0.5, shore - h * 0.06, size * 0.2, '#fff3cf') +
    peak(w * 0.2, shore, w * 0.62, h * 0.28, '#a8789a', '#ffe9dc') +
    peak(w * 0.85, shore, w * 0.56, h * 0.22, '#b98aa4', '#ffe9dc') +
    fade(0, shore, w, h * 0.3, low, water) +
    line(
      svg`M${w * 0.4} ${shore + h * 0.04}h${w * 0.2}M${w * 0.36} ${shore + h * 0.08}h${w * 0.16}M${w * 0.46} ${shore + h * 0.12}h${w * 0.14}`,
      '#fff3cf',
      6,
      0.8,
    ) +
    [0.03, 0.12, 0.93].map((at, index) => pine(w * at, shore + h * 0.13, size * (0.56 - index * 0.08), '#5d5878')).join('') +
    land(stage, h * 0.7, -h * 0.05, '#7c6a86') +
    land(stage, h * 0.8, h * 0.04, '#6b5a78') +
    emoji('tent', w * 0.8, h * 0.82, size * 0.6, { dye: { '#f9c23c': 'none' } }) +
    glow(w * 0.12, h * 0.86, size * 0.4, '#ffcf87') +
    emoji('fire', w * 0.12, h * 0.91, size * 0.24) +
    walking(pet, w * 0.44, h * 0.93, size * 0.82, { collar: 3 })
  )
}

const rain: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const colour = pick(['#ff8f7a', '#ffd166'], round)
  const drops = strewn(30).map((at, index) => svg`M${w * at} ${(h * index) / 32}l${-size * 0.015} ${size * 0.06}`)
  const [x, top] = [w * 0.48, h * 0.9 - size * 1.12]
  const r = size * 0.58
  return (
    fade(0, 0, w, h, '#a9c1d3', '#d8e5ec') +
    [0.02, 0.2, 0.42, 0.62, 0.82]
      .map((at, index) => box(w * at, h * [0.36, 0.26, 0.4, 0.3, 0.38][index]!, w * 0.17, h, '#fff', 10, 0.22))
      .join('') +
    land(stage, h * 0.74, h * 0.02, '#93adb5') +
    oval(x, h * 0.9, size * 0.72, size * 0.1, '#c3dbe6') +
    oval(w * 0.9, h * 0.83, size * 0.2, size * 0.03, '#c3dbe6') +
    line(drops.join(''), '#fff', 4, 0.7) +
    line(svg`M${x + r * 0.5} ${top + r * 0.4}V${h * 0.88}`, '#8a6248', size * 0.022) +
    sitting(pet, x, h * 0.9, size * 0.82, { collar: 1 }) +
    shape(
      svg`M${x - r} ${top + r * 0.62}a${r} ${r * 0.8} 0 0 1 ${2 * r} 0q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0z`,
      colour,
    ) +
    shape(
      svg`M${x - r * 0.5} ${top + r * 0.62}q${r * 0.08} ${-r * 0.6} ${r * 0.5} ${-r * 0.8}q${r * 0.42} ${r * 0.2} ${r * 0.5} ${r * 0.8}q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0q${-r * 0.25} ${-r * 0.2} ${-r * 0.5} 0z`,
      '#fff',
      0.3,
    )
  )
}

const aquarium: Scene = stage => {
  const { w, h, pet, size, round } = stage
  const weed = (x: number, tall: number, colour: string) =>
    line(svg`M${x} ${h * 0.9}q${-size * 0.1} ${-tall * 0.25} 0 ${-tall * 0.5}t0 ${-tall * 0.5}`, colour, size * 0.05)
  return (
    fade(0, 0, w, h, pick(['#bfeaf2', '#cfd8fa'], round), pick(['#5fb6cf', '#7f95d6'], round)) +
    shape(svg`M${w * 0.2} 0h${w * 0.16}L${w * 0.3} ${h}H0z`, '#fff', 0.14) +
    weed(w * 0.1, h * 0.5, '#5fae7f') +
    weed(w * 0.17, h * 0.32, '#7cc492') +
    weed(w * 0.9, h * 0.42, '#5fae7f') +
    land(stage, h * 0.86, h * 0.03, '#f6dfae') +
    emoji('coral', w * 0.76, h * 0.92, size * 0.5) +
    emoji('spiral-shell', w * 0.3, h * 0.95, size * 0.18) +
    standing(lookOf(pet).whole?.() ?? '', w * 0.46, h * 0.74, size * 0.8, { turn: -5, flip: round % 2 > 0 }) +
    emoji('tropical-fish', w * 0.8, h * 0.36, size * 0.3) +
    [
      [0.2, 0.4, 0.04],
      [0.24, 0.28, 0.026],
      [0.19, 0.18, 0.034],
      [0.62, 0.16, 0.022],
    ]
      .map(([x = 0, y = 0, r = 0]) => bubble(w * x, h * y, size * r))
      .join('')
  )
}

/** Scene 1 is the first of these, and after the last it starts anew in other colours and another frame. */
const SCENES = [
  meadow,
  sofa,
  beach,
  snow,
  nightWindow,
  picnic,
  clinic,
  kitchen,
  forest,
  bath,
  birthday,
  leaves,
  car,
  closeUp,
  asleep,
  parcel,
  lake,
  rain,
]

const FRAMES = [
  [800, 800],
  [800, 600],
  [600, 800],
  [800, 450],
  [450, 800],
] as const

const FRIENDS = ['cat', 'dog', 'rabbit', 'corgi', 'grey-cat'] as const

export function drawScene(pet: Animal, n: number): Frame & { content: string } {
  const [w, h] = pick(FRAMES, n)
  const round = Math.floor((n - 1) / SCENES.length)
  const scene = pet === 'goldfish' ? aquarium : pick(SCENES, n - 1)
  const friend = pick(FRIENDS, n) === pet ? 'poodle' : pick(FRIENDS, n)
  return { w, h, content: scene({ w, h, pet, friend, size: Math.min(w * 0.8, h * 0.6), round }) }
}
