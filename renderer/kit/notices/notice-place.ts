type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>

/** Between the notices and the window's edge, and between them and a button below. */
const edge = 16
const gap = 8

/**
 * How far above the window's lower edge the notices stand: in the corner, and higher where they would lie over a main
 * button, for a click on a notice does nothing but remove it.
 */
export function noticeBottom(notices: Box, mainButtons: readonly Box[], windowHeight: number): number {
  const height = notices.bottom - notices.top
  let bottom = windowHeight - edge
  for (const button of mainButtons.toSorted((one, other) => other.bottom - one.bottom)) {
    const isBeside = button.right < notices.left || button.left > notices.right
    if (!isBeside && button.bottom > bottom - height && button.top < bottom) bottom = button.top - gap
  }
  // Without room above, the corner is still the best place.
  return bottom - height < edge ? edge : windowHeight - bottom
}

export const mainButtonMark = 'data-main-button'

/** Keeps the notices clear of main buttons, also of those that come later. Returns the function that ends it. */
export function keepClearOfMainButtons(notices: HTMLElement): () => void {
  const place = () => {
    const buttons = [...document.querySelectorAll(`[${mainButtonMark}]`)].map((button) =>
      button.getBoundingClientRect(),
    )
    notices.style.bottom = `${noticeBottom(notices.getBoundingClientRect(), buttons, window.innerHeight)}px`
  }
  place()
  const screens = new MutationObserver(place)
  screens.observe(document.body, { childList: true, subtree: true })
  const moments = ['scroll', 'resize'] as const
  for (const moment of moments) window.addEventListener(moment, place, { capture: true, passive: true })
  return () => {
    screens.disconnect()
    for (const moment of moments) window.removeEventListener(moment, place, { capture: true })
  }
}
