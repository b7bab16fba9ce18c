import './vant-base.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/picker/index.css'
import './picker-sheet.css'
import { DatePicker } from 'vant/es/date-picker'
import { Picker } from 'vant/es/picker'
import { Popup } from 'vant/es/popup'
import { TimePicker } from 'vant/es/time-picker'
import { createApp, defineComponent, h, nextTick, onMounted, ref, type Component } from 'vue'

import { onBackKey } from '../pages/back-key'
import { holdFocus } from '../pages/hold-focus'
import { element, phoneLayer } from './dialogs'

export { DatePicker, Picker, TimePicker }

const CHOSEN = '.van-picker-column__item--selected'
/** How far a mouse wheel turns for one line of a date wheel, in px. */
const LINE = 44

/** Tab and arrow keys go from wheel to wheel, the arrows also turn them, and Enter takes what stands there. */
function turnByKey(event: KeyboardEvent) {
  const { currentTarget, target } = event
  const sheet = currentTarget as HTMLElement
  const chosen = [...sheet.querySelectorAll<HTMLElement>(CHOSEN)]
  if (event.key === 'Tab') {
    // A wheel of years has a hundred other lines.
    const stops = [...sheet.querySelectorAll<HTMLElement>('button'), ...chosen]
    const from = stops.indexOf(target as HTMLElement)
    event.preventDefault()
    return stops.at(event.shiftKey ? Math.max(0, from) - 1 : (from + 1) % stops.length)?.focus({ preventScroll: true })
  }
  const at = Math.max(0, chosen.indexOf(target as HTMLElement))
  const next = {
    ArrowUp: chosen[at]?.previousElementSibling,
    ArrowDown: chosen[at]?.nextElementSibling,
    ArrowLeft: chosen[at - 1],
    ArrowRight: chosen[at + 1],
    Enter: (target as HTMLElement).matches('button') ? undefined : sheet.querySelector('.van-picker__confirm'),
  }[event.key]
  if (!(next instanceof HTMLElement)) return
  event.preventDefault()
  next.click()
  next.focus({ preventScroll: true })
}

let rolled = 0
function turnByMouse({ target, deltaY, ctrlKey }: WheelEvent) {
  // Two fingers that zoom on a trackpad.
  if (ctrlKey) return
  rolled += deltaY
  if (Math.abs(rolled) < LINE) return
  const chosen = (target as Element).closest('.van-picker-column')?.querySelector(CHOSEN)
  const next = rolled > 0 ? chosen?.nextElementSibling : chosen?.previousElementSibling
  rolled = 0
  if (next instanceof HTMLElement) next.click()
}

let isOpen = false

/** Lets the user turn the picker's wheels; answers what stands there in the end, or nothing after a step back. */
export async function turnWheels(picker: Component, wheels: { title: string; modelValue: unknown[] } & Record<string, unknown>) {
  // A second tap, while this script was on its way.
  if (isOpen) return undefined
  isOpen = true
  // On a low screen, as of a phone on its side, fewer lines leave its buttons in view.
  const visibleOptionNum = phoneLayer().clientHeight < 400 ? 3 : 6
  return new Promise<(string | number)[] | undefined>(resolve => {
    const host = element('div', 'phone-picker')
    const sheet = defineComponent(() => {
      const show = ref(false)
      let giveFocusBack = () => {}
      const close = (chosen?: (string | number)[]) => {
        isOpen = false
        letGo()
        giveFocusBack()
        show.value = false
        resolve(chosen)
      }
      const letGo = onBackKey(close)
      onMounted(async () => {
        show.value = true
        await nextTick()
        giveFocusBack = holdFocus(host)
      })
      const onConfirm = ({ selectedValues }: { selectedValues: (string | number)[] }) => close(selectedValues)
      const onClosed = () => {
        app.unmount()
        host.remove()
      }
      return () =>
        h(
          Popup,
          {
            show: show.value,
            position: 'bottom',
            round: true,
            lockScroll: false,
            role: 'dialog',
            'aria-label': wheels.title,
            onClickOverlay: () => close(),
            onClosed,
          },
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
    host.addEventListener('keydown', turnByKey)
    host.addEventListener('wheel', turnByMouse, { passive: true })
    const app = createApp(sheet)
    phoneLayer().append(host)
    app.mount(host)
  })
}
