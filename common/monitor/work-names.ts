/** Which film or series a video comes from, told by its hashtags. */

/** Only small letters, digits and Hangul, so that spellings meet. */
const normalizeHashtag = (text: string): string => text.toLowerCase().replace(/[^0-9a-z가-힣]/g, '')

/** The texts behind the title's "#", as written. */
export const hashtagsOf = (title: string): readonly string[] =>
  [...title.matchAll(/#([^\s#]+)/g)].map(([, tag = '']) => tag)

/** Leads from a normalised hashtag to the work's name. */
export function workHashtagIndex(names: Iterable<string>): ReadonlyMap<string, string> {
  const index = new Map<string, string>()
  for (const name of names) {
    const key = normalizeHashtag(name)
    if (key.length >= 2 && !index.has(key)) index.set(key, name.trim())
  }
  return index
}

export function firstKnownHashtag(title: string, index: ReadonlyMap<string, string>): string {
  if (index.size === 0) return ''
  for (const tag of hashtagsOf(title)) {
    const name = index.get(normalizeHashtag(tag))
    if (name !== undefined) return name
  }
  return ''
}
