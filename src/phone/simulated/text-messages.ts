import './text-messages.css'
import { element, phoneLayer } from '../browser/dialogs'
import type { Wire } from '../browser/network'

const ON_ITS_WAY = 2500
const SHOWN_FOR = 8000

/** The local backend sends a text message along with its answer; the phone gets it a little later. */
export const withTextMessages = (wire: Wire): Wire => ({
  ...wire,
  async fetch(url, init) {
    const answer = await wire.fetch(url, init)
    const message = answer.headers.get('x-text-message')
    if (message) setTimeout(() => show(decodeURIComponent(message)), ON_ITS_WAY)
    return answer
  },
})

/** A tap puts the message's code in the field that waits for one, as phones offer it. */
function show(message: string) {
  const banner = element('button', 'phone-message', message)
  banner.type = 'button'
  banner.prepend(element('strong', '', '信息'))
  banner.onclick = () => {
    banner.remove()
    const field = document.querySelector<HTMLInputElement>('.page:not([inert]) [autocomplete="one-time-code"]')
    const code = /\d{4,8}/.exec(message)?.[0]
    if (!field || !code) return
    field.value = code
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  phoneLayer().append(banner)
  setTimeout(() => banner.remove(), SHOWN_FOR)
}
