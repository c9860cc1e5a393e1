export interface TextPart {
  /** Where it begins in the whole text. */
  readonly at: number
  readonly text: string
  readonly marked: boolean
}

const shortestPassage = 2

/** The text in parts, with the first place of each passage marked. Where two overlap, the one that begins first. */
export function highlightPassages(text: string, passages: readonly string[]): readonly TextPart[] {
  const places = passages
    .map((passage) => passage.trim())
    .filter((passage) => passage.length >= shortestPassage)
    .map((passage) => ({ at: text.indexOf(passage), passage }))
    .filter(({ at }) => at >= 0)
    .sort((first, second) => first.at - second.at)
  const parts: TextPart[] = []
  let end = 0
  const addPlain = (to: number) => {
    if (to > end) parts.push({ at: end, text: text.slice(end, to), marked: false })
  }
  for (const { at, passage } of places) {
    if (at < end) continue
    addPlain(at)
    parts.push({ at, text: passage, marked: true })
    end = at + passage.length
  }
  addPlain(text.length)
  return parts
}
