import { keepText, type TextPlace, textTaken, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'

/**
 * What the user writes beside channels and references, which their other computers change too. Until it is stored it is
 * kept with the text that it replaces: once another one stands there, the newer one counts.
 */

const replacedPlace = ({ desk, field }: TextPlace): TextPlace => ({ desk, field: `${field} replaces` })

export function keepUnsent(place: TextPlace, text: string, replaced: string): void {
  keepText(place, text)
  keepText(replacedPlace(place), text === '' ? '' : replaced)
}

/** Empty when there is none, or when it is out of date. */
export const unsentText = (place: TextPlace, stored: string): string =>
  unfinishedText(replacedPlace(place)) === stored ? unfinishedText(place) : ''

/** What was sent is stored now, and what has been typed since replaces that. */
export function unsentTaken(place: TextPlace, sent: string, stored: string): void {
  textTaken(place, sent)
  keepUnsent(place, unfinishedText(place), stored)
}
