/** The key picks a word in an input method. Safari has ended the composition by then, and only its old code tells. */
export const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229
