import type { VoiceRow } from './voice-rows.ts'

export type VoiceFilter = (row: VoiceRow, nick?: string) => boolean

const voiceIdMatchMinLength = 6
const shortestWholeId = 12

/** Null when there is nothing to look for. */
export function voiceSearchFilter(search: string): VoiceFilter | null {
  const words = search.normalize('NFC').toLowerCase().split(/\s+/).filter(Boolean)
  if (words.length === 0) return null
  return ({ id, parsed }, nick = '') => {
    const names = [parsed.title, parsed.code, parsed.raw, nick].join(' ').toLowerCase()
    return words.every((word) => names.includes(word) || isAboutId(word, id.toLowerCase()))
  }
}

/** A part of the id, or a pasted address with the id in it. */
function isAboutId(word: string, id: string): boolean {
  return (
    (word.length >= voiceIdMatchMinLength && id.includes(word)) || (id.length >= shortestWholeId && word.includes(id))
  )
}
