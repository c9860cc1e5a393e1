import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { LineKind } from '../script-lines.ts'

/** A line of the reference as the runner looks for it in the original. */
export interface ReferenceLine {
  /** Null where the reference gives no proper time. */
  readonly sec: number | null
  readonly text: string
  readonly kind: LineKind
}

/** Stricter than what people type: a wrong second would send the runner to a wrong place. */
export function lineTimecodeSeconds(timecode: string): number | null {
  const parts = /^(?:(\d+):)?(\d{1,2}):(\d{2})$/.exec(timecode.trim())
  if (!parts) return null
  const [, hours = 0, minutes, seconds] = parts
  return Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds)
}

export function referenceLines({ segments }: ReferenceExtract): readonly ReferenceLine[] {
  return segments.map(({ timecode, text, kind }) => ({
    sec: lineTimecodeSeconds(timecode),
    text,
    kind: kind === 'na' ? 'na' : 'subtitle',
  }))
}

/** The extract with those lines as subtitles that the original's subtitle file contains. */
export function withSubtitleLines(
  extract: ReferenceExtract,
  found: readonly Pick<ReferenceLine, 'sec' | 'text'>[],
): ReferenceExtract {
  const key = (line: Pick<ReferenceLine, 'sec' | 'text'>) => JSON.stringify([line.sec, line.text])
  const subtitles = new Set(found.map(key))
  const segments = extract.segments.map((segment) => {
    const line = { sec: lineTimecodeSeconds(segment.timecode), text: segment.text }
    return subtitles.has(key(line)) ? { ...segment, kind: 'subtitle' } : segment
  })
  return { ...extract, segments }
}
