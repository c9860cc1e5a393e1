const doubleClickMs = 500
const steadyPx = 4

/** A press on a label is one on its field: the browser sends a second click there, at the same moment and place. */
function pressedControl(target: Element): Element | null {
  const pressed = target.closest('button, a, label, input, select, [role="button"]')
  return pressed instanceof HTMLLabelElement ? (pressed.control ?? pressed) : pressed
}

/**
 * A double click is meant for what stood under its first click. Where that has made a list move up, the second one would
 * press a button that nobody has read yet, so it is dropped. Returns the function that ends it.
 */
export function dropStraySecondPresses(page: Pick<Document, 'addEventListener' | 'removeEventListener'>): () => void {
  let last: { readonly at: number; readonly x: number; readonly y: number; readonly on: Element } | null = null
  const press = (event: MouseEvent) => {
    // By keyboard a button is named before it is pressed, and whoever does that is past any double click.
    if (event.detail === 0) last = null
    if (event.detail === 0 || !(event.target instanceof Element)) return
    const on = pressedControl(event.target)
    const first =
      last !== null &&
      event.timeStamp - last.at < doubleClickMs &&
      Math.hypot(event.clientX - last.x, event.clientY - last.y) <= steadyPx
        ? last
        : null
    if (first && on && on !== first.on) {
      event.preventDefault()
      event.stopPropagation()
      // Measured from the first one: whoever goes on clicking, row by row, means it.
      return
    }
    last = on && { at: event.timeStamp, x: event.clientX, y: event.clientY, on }
  }
  page.addEventListener('click', press, true)
  return () => page.removeEventListener('click', press, true)
}
