import { videoIdFromUrl } from '../../../common/projects/video-id.ts'
import { keepText, unfinishedText, useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'

/**
 * What the user has typed into a member's input line, mostly the link of what is to be made next. It stays through other
 * desks, failures and restarts, until what it asks for is done.
 */
const placeOf = (member: string) => ({ desk: member, field })
const field = 'link'

export const useTypedLink = (member: string): string => useUnfinishedText(member, field).text

export const typedAt = (member: string): string => unfinishedText(placeOf(member))

export const typeAt = (member: string, text: string): void => keepText(placeOf(member), text)

/** Under whatever address. */
export function isSameVideo(one: string, other: string): boolean {
  const video = videoIdFromUrl(one)
  return one.trim() === other.trim() || (video !== null && video === videoIdFromUrl(other))
}

/** It is done. What the user has typed since stays. */
export function typedTaken(member: string, sent: string): void {
  if (isSameVideo(typedAt(member), sent)) typeAt(member, '')
}
