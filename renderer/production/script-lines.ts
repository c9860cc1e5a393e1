/** na: narration. subtitle: what the video itself says. */
export type LineKind = 'na' | 'subtitle'

export const lineKindNames: Readonly<Record<LineKind, string>> = { na: 'NA', subtitle: '자막' }

const kindWords = '영상|NA|나레이션|대사|자막'
const kindTag = new RegExp(`^\\s*(?:[[(【]\\s*(${kindWords})\\s*[\\])】]|(${kindWords})\\s*[:：])\\s*`, 'i')

/** Takes the kind off the start of a pasted line: "[나레이션] 안녕", "자막: 안녕". */
export function parseLineKindTag(text: string): { readonly kind: LineKind | null; readonly text: string } {
  const tag = kindTag.exec(text)
  if (!tag) return { kind: null, text }
  const isNarration = /^(?:na|나레이션)$/i.test(tag[1] ?? tag[2] ?? '')
  return { kind: isNarration ? 'na' : 'subtitle', text: text.slice(tag[0].length) }
}

export interface TimedLine {
  /** Seconds from the start of the video. */
  readonly sec?: number | null
  /** Its second before lines were moved, where any were. */
  readonly origSec?: number | null
}

const lineSpacingSec = 3

/**
 * The second of a line that is inserted before the index, and by how much the lines from there on move later. The new
 * line takes over the second of the line it pushes away.
 */
export function insertionTiming(
  lines: readonly TimedLine[],
  index: number,
): { readonly sec: number | null; readonly delta: number } {
  const next = lines[index]
  if (!next) {
    const last = lines.at(-1)?.sec
    return { sec: typeof last === 'number' ? last + lineSpacingSec : null, delta: 0 }
  }
  if (typeof next.sec !== 'number') return { sec: null, delta: 0 }
  return { sec: next.sec, delta: Math.max(1, next.sec - (lines[index - 1]?.sec ?? 0)) }
}

export function shiftLineSecs<Line extends TimedLine>(
  lines: readonly Line[],
  from: number,
  delta: number,
): readonly Line[] {
  if (delta === 0) return lines
  return lines.map((line, index) =>
    index >= from && typeof line.sec === 'number' ? { ...line, sec: line.sec + delta } : line,
  )
}

export function originalInsertSec(lines: readonly TimedLine[], index: number): number | null {
  return insertionTiming(
    lines.map((line) => ({ sec: line.origSec ?? line.sec ?? null })),
    index,
  ).sec
}
