const ROW_HEIGHT = 93.28
const LIST_EXTRA = 37.31
const HIGHEST = 960
const FRAME = 320

interface Viewport {
  width: number
  height: number
  /** What the phone keeps free at the bottom. */
  inset: number
}

/** Heights of the breed sheet in design units: the list always ends with a whole row. */
export function breedSheetHeights({ width, height, inset }: Viewport) {
  const units = (px: number) => Math.max(0, Math.floor((750 * px) / width))
  const most = Math.min(HIGHEST, Math.floor(0.86 * units(height)) || HIGHEST)
  const frame = FRAME + Math.min(units(inset), 88)
  const space = Math.max(ROW_HEIGHT + LIST_EXTRA, most - frame)
  const rows = Math.max(1, Math.floor((space - LIST_EXTRA) / ROW_HEIGHT))
  const list = Number((rows * ROW_HEIGHT + LIST_EXTRA).toFixed(2))
  return { list, sheet: Math.min(most, Math.ceil(frame + list)) }
}
