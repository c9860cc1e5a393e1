import type { CSSProperties } from 'react'

/** Background of the dark team screens, and the text on every accent fill. */
export const teamInk = '#0B0B0E'

/** The team's own colours, where no persona lends hers. */
export const teamAccent = '#C6F82A'
export const teamAccentText = '#D9FB74'

/** Soft ground in the manner of a colour. */
function accentSoftMix(color: string): string {
  return `color-mix(in oklab, ${color} 15%, #14151A)`
}

/**
 * Everything inside an element with this style takes its accent colours from it: `--acc` and `--acc-text`, and made
 * from the first `--acc-soft` for fills, `--acc-line` for borders and `--acc-ghost` for the faintest ground.
 */
export function accentStyle(accent: string, accentText: string): CSSProperties {
  return {
    '--acc': accent,
    '--acc-text': accentText,
    '--acc-soft': accentSoftMix(accent),
    '--acc-line': `color-mix(in oklab, ${accent} 40%, #16171C)`,
    '--acc-ghost': `color-mix(in oklab, ${accent} 10%, #0B0B0E)`,
  }
}

const accentNames = Object.keys(accentStyle('', ''))

/** Gives an element that stands elsewhere in the document the accent colours of a place. */
export function takeAccents(place: Element, element: HTMLElement): void {
  const colours = getComputedStyle(place)
  for (const name of accentNames) element.style.setProperty(name, colours.getPropertyValue(name))
}
