const isForNumbers = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches('[type="tel"], [inputmode="tel"], [inputmode="numeric"], [inputmode="decimal"]')

/** They come along when a number is copied, and nobody sees them. */
const MARKS = /\p{Cf}/gu

/**
 * Chinese keyboards can type digits at full width, and "。" for the point; some have only a comma for it. Fields for numbers
 * take them as plain ones, and report none while the keyboard still composes: whoever wrote into the field would double it.
 */
export function takeWideDigits() {
  function makePlain(event: Event & Partial<InputEvent>) {
    const field = event.target
    if (!isForNumbers(field)) return
    if (event.isComposing) return event.stopPropagation()
    const typed = (event.data ?? '').normalize('NFKC')
    // In a copied or spoken "1,200" it stands between the thousands.
    const isPoint = field.inputMode === 'decimal' && typed.includes(',') && !/[1-9]\d*,\d{3}(?!\d)/.test(typed)
    const points = isPoint ? /[。,]/g : /。/g
    const plain = (text: string) => text.normalize('NFKC').replace(MARKS, '').replace(points, '.')
    const { value, selectionStart } = field
    if (plain(value) === value) return
    const caret = plain(value.slice(0, selectionStart ?? value.length)).length
    field.value = plain(value)
    field.setSelectionRange(caret, caret)
  }
  addEventListener('input', makePlain, true)
  // Browsers don't report a composed text once more when it is done.
  addEventListener(
    'compositionend',
    ({ target, data }) => isForNumbers(target) && target.dispatchEvent(new InputEvent('input', { bubbles: true, data })),
  )
}
