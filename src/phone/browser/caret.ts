/**
 * A text field leaves its caret behind, even when its page is gone. Browsers would then look for a new place for it with
 * every frame that scrolls, through all of a long page.
 */
export function takeCaretAlong() {
  addEventListener('focusout', () => getSelection()?.removeAllRanges())
}
