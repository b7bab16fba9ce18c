import { watch } from 'vue'

import './status-bar.css'
import { element, phoneLayer } from '../browser/dialogs'
import type { ScreenEdges } from '../browser/device'
import { now } from '../clock'
import { stack, topPage } from '../pages/stack'

/** What lies over every page: the strip with the time, and on some phones the bar at the bottom. */
export function drawStatusBar({ statusBar, homeBar }: ScreenEdges) {
  const bar = element('div', 'phone-status')
  bar.ariaHidden = 'true'
  bar.style.height = `${statusBar}px`
  const time = element('span', 'phone-status__time')
  const tick = () => (time.textContent = new Date(now()).toTimeString().slice(0, 5))
  tick()
  setInterval(tick, 10_000)
  bar.append(time, element('span', 'phone-status__battery'))
  phoneLayer().append(bar)
  if (homeBar) phoneLayer().append(element('div', 'phone-home-bar'))
  watch(stack, () => bar.classList.toggle('phone-status--white', topPage()?.flags.dark === true))
}
