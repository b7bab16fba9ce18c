// Without the library's icon font, which would weigh more than all the rest.
import './vant-base.css'
import 'vant/es/image/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/swipe/index.css'
import 'vant/es/swipe-item/index.css'
import 'vant/es/image-preview/index.css'
import './preview.css'
import { showImagePreview } from 'vant/es/image-preview'
import { nextTick } from 'vue'

import { onBackKey } from '../pages/back-key'
import { holdFocus } from '../pages/hold-focus'
import { element, phoneLayer } from './dialogs'

const host = element('div', '')
let isOpen = false

/** Photos over the whole phone, until a tap or a press of back. */
export function showPhotos(images: string[], startPosition: number) {
  // A second tap, while this script was on its way.
  if (isOpen) return
  isOpen = true
  phoneLayer().append(host)
  let giveFocusBack = () => {}
  const letGo = onBackKey(() => viewer?.close())
  const viewer = showImagePreview({
    images,
    startPosition,
    teleport: host,
    closeOnPopstate: false,
    showIndex: images.length > 1,
    onClose() {
      isOpen = false
      letGo()
      giveFocusBack()
    },
  })
  void nextTick(() => (giveFocusBack = holdFocus(host)))
}
