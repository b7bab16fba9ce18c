const isForNumbers = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches('[type="tel"], [inputmode="tel"], [inputmode="numeric"], [inputmode="decimal"]')

/**
 * Chinese keyboards can type digits at full width, and "。" for the point. Fields for numbers take them as plain ones, and
 * report none while the keyboard still composes: whoever wrote into the field would double it.
 */
export function takeWideDigits() {
  function makePlain(event: Event & { isComposing?: boolean }) {
    const field = event.target
    if (!isForNumbers(field)) return
    if (event.isComposing) return event.stopPropagation()
    const plain = field.value.normalize('NFKC').replaceAll('。', '.')
    if (plain === field.value) return
    const caret = field.selectionStart
    field.value = plain
    field.setSelectionRange(caret, caret)
  }
  addEventListener('input', makePlain, true)
  // Browsers don't report a composed text once more when it is done.
  addEventListener('compositionend', ({ target }) => isForNumbers(target) && target.dispatchEvent(new Event('input', { bubbles: true })))
}
