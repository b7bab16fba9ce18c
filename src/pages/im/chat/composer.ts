import { computed, nextTick, onBeforeUnmount, ref } from 'vue'

import { phone, useBackEnds } from '@/phone'
import { getSafeAreaBottom } from '@/utils/device/system'

export type Panel = 'emoji' | 'actions'

const LEAST = 300
const MOST = 460
/** A phone with a keyboard of its own raises none on the screen. */
const KEYBOARD_RISE = 400

/** Keyboard and panel take each other's place: of the two only one lifts the text field. */
export function useComposerPanels(mayWrite: () => boolean) {
  const safeAreaBottom = getSafeAreaBottom()
  const activePanel = ref<Panel | ''>('')
  const composerFocus = ref(false)
  const coveredHeight = ref(0)
  const lastKeyboardHeight = ref(0)
  let closing: ReturnType<typeof setTimeout> | undefined

  const above = (height: number) => Math.max(0, height - safeAreaBottom)
  const keyboardOffset = computed(() => (activePanel.value ? 0 : above(coveredHeight.value)))
  const composerPanelHeight = computed(() => Math.min(MOST, Math.max(LEAST, above(lastKeyboardHeight.value))))

  function closePanel() {
    clearTimeout(closing)
    activePanel.value = ''
  }

  useBackEnds(() => activePanel.value !== '', closePanel)

  const unbindCovered = phone.keyboard.onCovered(height => (coveredHeight.value = height))
  const unbindHeight = phone.keyboard.onHeight(height => {
    // On its way down it may tell heights too.
    if (!height || !composerFocus.value) return
    lastKeyboardHeight.value = height
    closePanel()
  })
  onBeforeUnmount(() => {
    unbindCovered()
    unbindHeight()
    clearTimeout(closing)
  })

  return {
    activePanel,
    composerFocus,
    keyboardOffset,
    composerPanelHeight,
    closePanel,

    /** The panel holds the place until the keyboard has come. */
    handleComposerFocus() {
      composerFocus.value = true
      if (!lastKeyboardHeight.value) return closePanel()
      clearTimeout(closing)
      closing = setTimeout(closePanel, KEYBOARD_RISE)
    },
    handleComposerBlur: () => void (composerFocus.value = false),

    async toggleComposerPanel(name: Panel) {
      if (!mayWrite()) return
      clearTimeout(closing)
      if (activePanel.value === name) {
        composerFocus.value = false
        await nextTick()
        composerFocus.value = true
        return
      }
      activePanel.value = name
      composerFocus.value = false
      phone.keyboard.hide()
    },
  }
}

/** The last sign goes whole: a heart is two codes, a family five. */
export const withoutLastCharacter = (text: string) =>
  Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
    .slice(0, -1)
    .join('')
