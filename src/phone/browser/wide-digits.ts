/** Chinese keyboards can type digits at full width, and "。" for the point. Fields for numbers take them as plain ones. */
export function takeWideDigits() {
  function makePlain({ target: field, isComposing }: Event & { isComposing?: boolean }) {
    if (isComposing || !(field instanceof HTMLInputElement) || !field.matches('[inputmode="numeric"], [inputmode="decimal"]')) return
    const plain = field.value.normalize('NFKC').replaceAll('。', '.')
    if (plain === field.value) return
    const caret = field.selectionStart
    field.value = plain
    field.setSelectionRange(caret, caret)
  }
  addEventListener('input', makePlain, true)
}
