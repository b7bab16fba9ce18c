export * from './address'
export { closeUppermost, onBackKey, useBackEnds } from './back-key'
export { drawn } from './drawn'
export * from './hooks'
export { useLateSheet, whileOnTop } from './late-sheet'
export { onResized, usePlaceInPage, useScrollPage } from './scroll'
export {
  canOpen,
  entryAddress,
  livingPages,
  movesDone,
  navigateBack,
  navigateTo,
  openPages,
  preloadPage,
  redirectTo,
  reLaunch,
  renewPages,
  switchTab,
  topPage,
} from './stack'
export type * from './types'
export type { MoveFailure, PageWatcher } from './stack'
