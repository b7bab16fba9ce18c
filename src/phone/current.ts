import type { Phone } from './types'

/** The phone that the app runs on; set before anything asks for it. */
export let phone: Phone

export function usePhone(next: Phone) {
  phone = next
  const { statusBarHeight = 0, safeArea, screenHeight = 0 } = next.device.system()
  const edges = document.documentElement.style
  edges.setProperty('--status-bar', `${statusBarHeight}px`)
  edges.setProperty('--safe-bottom', `${safeArea ? screenHeight - safeArea.bottom : 0}px`)
  next.keyboard.onCovered(height => edges.setProperty('--keyboard', `${height}px`))
  next.keyboard.onHeight(height => {
    // Sheets end above the keyboard, and the field in use may stand where they ended before.
    if (height) document.querySelector('.page-layer :is(input, textarea):focus')?.scrollIntoView({ block: 'nearest' })
  })
}
