const edgePx = 8

/** Moves a pop-up that would leave the window back into it; the zoom decides how much room there is. */
export function keepInWindow(element: HTMLElement): void {
  element.style.translate = ''
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const x = shiftInto(left, right, window.innerWidth)
  const y = shiftInto(top, bottom, window.innerHeight)
  if (x !== 0 || y !== 0) element.style.translate = `${x}px ${y}px`
}

/** The near edge counts when there is no room for both. */
function shiftInto(from: number, to: number, size: number): number {
  const fromFarEdge = Math.min(0, size - edgePx - to)
  return Math.max(edgePx - from, fromFarEdge)
}
