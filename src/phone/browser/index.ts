import { socketChat } from '../chat/client'
import { failure, words } from '../failure'
import { lateScript } from '../pages/late-sheet'
import type { Phone, Pickers } from '../types'
import { browserDevice } from './device'
import { browserDialogs } from './dialogs'
import { browserImages } from './images'
import { browserLifecycle } from './lifecycle'
import { browserLocation } from './location'
import { browserNetwork, browserWire, reach, type Wire } from './network'
import { browserStorage } from './storage'

/** The app as a web page: whatever a browser can't do is missing. */
export function browserPhone(wire: Wire = browserWire): Phone {
  const network = browserNetwork(wire)
  return {
    storage: browserStorage(),
    origin: location.origin,
    ...network,
    device: browserDevice(),
    dialogs: browserDialogs(),
    images: browserImages(),
    pickers: latePickers,
    clipboard: navigator.clipboard && { write: text => navigator.clipboard.writeText(text) },
    share: navigator.share && (options => navigator.share(shareData(options)).catch(refused)),
    keyboard: {
      hide: hideKeyboard,
      onHeight: onView(['resize'], keyboardHeight),
      onCovered: onView(['resize', 'scroll'], view => keyboardHeight(view) - Math.max(0, view.pageTop)),
    },
    lifecycle: browserLifecycle(),
    location: browserLocation(),
    chat: socketChat(wire.connect, network.network, 'pawlyra'),
    webPages: { address: url => url, origin: origin => origin, reach: url => reach(wire, url) },
  }
}

const wheels = async () => (await lateScript(() => import('./pickers')))?.pickers

const latePickers: Pickers = {
  date: async options => (await wheels())?.date(options),
  time: async options => (await wheels())?.time(options),
  choice: async options => (await wheels())?.choice(options),
}

/** Most targets put text and address together, so a text that ends with the address loses it. */
const shareData = ({ text, href, title }: { text: string; href?: string; title?: string }) => ({
  title,
  url: href,
  text: href && text.endsWith(href) ? text.slice(0, -href.length).trim() : text,
})

function refused(error: unknown): never {
  throw failure(`share:fail ${words(error)}`)
}

function hideKeyboard() {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** The keyboard takes what the visible part of the window lacks. */
const keyboardHeight = (view: VisualViewport) => innerHeight - view.height

/** Measures the visible part of the window anew with each of these events. */
const onView = (events: string[], measure: (view: VisualViewport) => number) => (listener: (height: number) => void) => {
  const view = window.visualViewport
  // Whoever zooms into the page sees less of it too.
  const changed = () => view && view.scale <= 1.01 && listener(Math.max(0, Math.round(measure(view))))
  for (const event of events) view?.addEventListener(event, changed)
  return () => events.forEach(event => view?.removeEventListener(event, changed))
}
