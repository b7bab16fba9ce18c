import { nextTick } from 'vue'

const REACHABLE = ['button', 'input', 'textarea', 'select', 'a[href]', '[tabindex="0"]'].map(one => `${one}:not(:disabled)`).join()

/**
 * What opens over a page takes the focus and keeps it: the element with `autofocus` has it first, else the dialog. Answers
 * how to give it back.
 */
export function holdFocus(layer: HTMLElement): () => void {
  const before = document.activeElement
  const withKeyboard = before?.matches(':focus-visible')
  const first = layer.querySelector<HTMLElement>('[autofocus]') ?? layer.querySelector<HTMLElement>('[role="dialog"]')
  first?.focus({ preventScroll: true })
  layer.addEventListener('keydown', keepFocus)

  return () => {
    function focus() {
      const movedOn = document.activeElement !== document.body && !layer.contains(document.activeElement)
      if (!movedOn && before instanceof HTMLElement && !before.closest('[inert]')) before.focus({ preventScroll: true })
    }
    // A page that opens now remembers where the keyboard was. Nobody else needs it in this frame, where it costs a layout.
    if (withKeyboard) void nextTick(focus)
    else requestAnimationFrame(focus)
  }
}

/** Making the page below inert would say the same, but on a long page it costs a slow phone several frames. */
function keepFocus(event: KeyboardEvent) {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const reachable = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(REACHABLE)].filter(
    element => element.getClientRects().length,
  )
  const [end, begin] = event.shiftKey ? [reachable.at(0), reachable.at(-1)] : [reachable.at(-1), reachable.at(0)]
  const active = document.activeElement as HTMLElement
  const leaves = reachable.includes(active) ? active === end : event.shiftKey || !reachable.length
  if (!leaves) return
  event.preventDefault()
  begin?.focus()
}
