import { keepText, textTaken, unfinishedText, useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { isSameVideo, typeAt, typedAt, typedTaken } from '../../office/state/typed-link.ts'
import type { ShortBoard } from '../short-board.ts'

/**
 * What the user types for the next short: the link of another one, and words that are searched for. Both belong to their
 * fields until the short is made, and neither to the one after it.
 */
type Typed = Pick<ShortBoard, 'url' | 'addText'>

const field = 'search words'
const wordsOf = (member: string) => ({ desk: member, field })

export const useSearchWords = (member: string) => useUnfinishedText(member, field)

export const typedForShort = (member: string): Typed => ({
  url: typedAt(member).trim(),
  addText: unfinishedText(wordsOf(member)),
})

export function shortTaken(member: string, { url, addText }: Typed): void {
  typedTaken(member, url)
  textTaken(wordsOf(member), addText)
}

/**
 * Puts back what the short was ordered with, for it was given up before it was made. A link that was typed since stays,
 * and needs other words.
 */
export function putTypedBack(member: string, { url, addText }: Typed): void {
  const next = typedAt(member).trim()
  if (next && !isSameVideo(next, url)) {
    textTaken(wordsOf(member), addText)
    return
  }
  if (!next) typeAt(member, url)
  if (!unfinishedText(wordsOf(member))) keepText(wordsOf(member), addText)
}
