import { ref } from 'vue'

import { chooseImageWithPermission } from './camera'
import { hideAppLoading, showAppLoading } from './feedback'

/** In pixels: sharp on a card of half the screen, and no portrait is shown larger. */
export const PORTRAIT_SIDE = 800

/**
 * Picks photos for a form. A phone takes seconds to make large ones smaller: whoever saves the form meanwhile first waits
 * until they have `arrived`. When one of them turns out to be unreadable, that save ends there: its user has been told, and
 * may choose another photo or save without it.
 */
export function usePhotoPicker(longestSide?: number) {
  const preparing = ref(false)
  let arrival = Promise.resolve(0)

  async function pick(count: number, take: (filePaths: string[]) => unknown) {
    let arrive = (_unreadable: number) => {}
    let unreadable = 0
    function onChosen() {
      preparing.value = true
      arrival = new Promise(resolve => (arrive = resolve))
    }
    try {
      const chosen = await chooseImageWithPermission({ count, sizeType: ['compressed'], longestSide, onChosen })
      if (!chosen) return
      unreadable = chosen.unreadable ?? 0
      take(chosen.tempFilePaths.slice(0, count))
    } finally {
      preparing.value = false
      arrive(unreadable)
    }
  }

  async function arrived() {
    if (preparing.value && (await arrival)) throw Object.assign(new Error('a photo could not be read'), { handled: true })
  }

  return { preparing, pick, arrived }
}

/** Picks one photo that is used at once. Until it is ready, an overlay says that the phone is at work. */
export async function pickPhoto(longestSide?: number): Promise<string | undefined> {
  const onChosen = () => void showAppLoading({ title: '处理中...', mask: true })
  const chosen = await chooseImageWithPermission({ count: 1, sizeType: ['compressed'], longestSide, onChosen })
  void hideAppLoading()
  return chosen?.tempFilePaths[0]
}
