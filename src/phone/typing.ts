/**
 * Writes into a text field in place of what stands between two positions, as if it had been typed: the browser's own
 * undo takes it back. A field without the focus changes too, but forgets how to undo.
 */
export function typeText(field: HTMLTextAreaElement, text: string, from: number, to = from) {
  const focused = document.activeElement === field
  if (focused) field.setSelectionRange(from, to)
  const wanted = field.value.slice(0, from) + text + field.value.slice(to)
  if (focused && document.execCommand?.('insertText', false, text) && field.value === wanted) return
  field.value = wanted
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Takes the last typing back, and puts the caret where it was. */
export function restoreText(field: HTMLTextAreaElement, text: string) {
  if (document.activeElement === field) document.execCommand?.('undo')
  if (field.value !== text) field.value = text
}

/** Where the scroller that holds the field is too short, it scrolls to the caret. `copy` draws the same text as the field. */
export function showCaret(field: HTMLTextAreaElement, copy: HTMLElement) {
  const texts = document.createTreeWalker(copy, NodeFilter.SHOW_TEXT)
  let left = field.selectionEnd
  while (texts.nextNode()) {
    const { length } = texts.currentNode as Text
    if (left <= length) break
    left -= length
  }
  const range = document.createRange()
  range.setStart(texts.currentNode, Math.min(left, texts.currentNode.textContent?.length ?? 0))
  const caret = range.getBoundingClientRect()
  const scroller = scrollerOf(field)
  if (!scroller || !caret.height) return
  const view = scroller.getBoundingClientRect()
  const bottom = view.bottom - (Number.parseFloat(getComputedStyle(scroller).scrollPaddingBottom) || 0)
  if (caret.bottom > bottom) scroller.scrollTop += caret.bottom - bottom
  // The lines above it show what was written last.
  else if (caret.top < view.top) scroller.scrollTop -= view.top - caret.top + (bottom - view.top) / 3
}

function scrollerOf(element: HTMLElement): HTMLElement | null {
  const parent = element.parentElement
  return !parent || getComputedStyle(parent).overflowY === 'auto' ? parent : scrollerOf(parent)
}
