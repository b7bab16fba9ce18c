import './vant-base.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/picker/index.css'
import './picker-sheet.css'
import { DatePicker } from 'vant/es/date-picker'
import { Picker } from 'vant/es/picker'
import { Popup } from 'vant/es/popup'
import { TimePicker } from 'vant/es/time-picker'
import { createApp, defineComponent, h, onMounted, ref, type Component } from 'vue'

import { onBackKey } from '../pages/back-key'
import { element, phoneLayer } from './dialogs'

export { DatePicker, Picker, TimePicker }

/** Lets the user turn the picker's wheels; answers what stands there in the end, or nothing after a step back. */
export function turnWheels(picker: Component, wheels: { title: string; modelValue: unknown[] } & Record<string, unknown>) {
  // On a low screen, as of a phone on its side, fewer lines leave its buttons in view.
  const visibleOptionNum = phoneLayer().clientHeight < 400 ? 3 : 6
  return new Promise<(string | number)[] | undefined>(resolve => {
    const host = element('div', 'phone-picker')
    const sheet = defineComponent(() => {
      const show = ref(false)
      const close = (chosen?: (string | number)[]) => {
        letGo()
        show.value = false
        resolve(chosen)
      }
      const letGo = onBackKey(close)
      onMounted(() => (show.value = true))
      const onConfirm = ({ selectedValues }: { selectedValues: (string | number)[] }) => close(selectedValues)
      const onClosed = () => {
        app.unmount()
        host.remove()
      }
      return () =>
        h(
          Popup,
          { show: show.value, position: 'bottom', round: true, lockScroll: false, role: 'dialog', onClickOverlay: () => close(), onClosed },
          () =>
            h(picker, {
              confirmButtonText: '确定',
              cancelButtonText: '取消',
              visibleOptionNum,
              ...wheels,
              onConfirm,
              onCancel: () => close(),
            }),
        )
    })
    const app = createApp(sheet)
    phoneLayer().append(host)
    app.mount(host)
  })
}
