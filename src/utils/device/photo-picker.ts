import { ref } from 'vue'

import { chooseImageWithPermission } from './camera'
import { hideAppLoading, showAppLoading } from './feedback'

/** In pixels: sharp on a card of half the screen, and no portrait is shown larger. */
export const PORTRAIT_SIDE = 800

/**
 * Picks photos for a form. A phone takes seconds to make large ones smaller: whoever saves the form meanwhile first waits
 * until they have `arrived`.
 */
export function usePhotoPicker(longestSide?: number) {
  const preparing = ref(false)
  let arrival = Promise.resolve()

  async function pick(count: number, take: (filePaths: string[]) => unknown) {
    let arrive = () => {}
    function onChosen() {
      preparing.value = true
      arrival = new Promise(resolve => (arrive = resolve))
    }
    try {
      const chosen = await chooseImageWithPermission({ count, sizeType: ['compressed'], longestSide, onChosen })
      if (chosen) take(chosen.tempFilePaths.slice(0, count))
    } finally {
      preparing.value = false
      arrive()
    }
  }

  return { preparing, pick, arrived: () => arrival }
}

/** Picks one photo that is used at once. Until it is ready, an overlay says that the phone is at work. */
export async function pickPhoto(longestSide?: number): Promise<string | undefined> {
  const onChosen = () => void showAppLoading({ title: '处理中...', mask: true })
  const chosen = await chooseImageWithPermission({ count: 1, sizeType: ['compressed'], longestSide, onChosen })
  void hideAppLoading()
  return chosen?.tempFilePaths[0]
}
