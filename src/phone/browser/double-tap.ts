/** Less than anybody takes to see what has appeared, in ms. */
const QUICK = 300

const CONTROLS = 'button, a, label, input, textarea, [role], article'

/** The second of two quick taps at one place ("detail" counts them) was meant for what lay there at the first. */
export function dropSecondTaps() {
  let first: { control: EventTarget | null; at: number } | undefined

  function drop(click: MouseEvent) {
    const control = (click.target as Element).closest(CONTROLS) ?? click.target
    if (click.detail > 1 && first && first.control !== control && click.timeStamp - first.at < QUICK) {
      click.preventDefault()
      click.stopImmediatePropagation()
      return
    }
    first = { control, at: click.timeStamp }
  }
  addEventListener('click', drop, true)
}
