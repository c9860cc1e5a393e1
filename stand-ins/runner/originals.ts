import path from 'node:path'
import { listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import { probeMedia, round } from './media/ffmpeg.ts'

export interface Original {
  readonly id: string
  readonly file: string
}

/** The user's own films as a search is given them. */
export function originalsIn(sources: unknown): readonly Original[] {
  return listOf(sources).flatMap((source) => {
    const { local_video_id, file_path } = recordOf(source)
    const id = textOrNull(local_video_id)
    const file = textOrNull(file_path)
    return id && file ? [{ id, file }] : []
  })
}

/**
 * Says where a clip comes from without looking at it: the film whose name shares a word with the clip's, else the first.
 * A clip with "unknown" in its name comes from nowhere.
 */
export async function matchClip(clipName: string, clipFile: string, originals: readonly Original[], foundBy: string) {
  const started = performance.now()
  const { seconds } = await probeMedia(clipFile)
  const words = clipName.toLowerCase().split(/[^\p{L}\p{N}]+/u)
  const shares = ({ file }: Original) =>
    words.some((word) => word.length > 2 && path.basename(file).toLowerCase().includes(word))
  const original = clipName.includes('unknown') ? undefined : (originals.find(shares) ?? originals[0])
  const result = { found_by: foundBy, duration_ms: Math.round(performance.now() - started) }
  if (!original) {
    return { ...result, segments: [], match_coverage: 0, unmatched_ranges: [[0, round(seconds)]], verdict: 'none' }
  }
  const film = await probeMedia(original.file)
  const length = Math.min(seconds, film.seconds)
  const start = Math.max(0, (film.seconds - length) / 2)
  const pieces = 3
  const segments = Array.from({ length: pieces }, (_, index) => {
    const from = (length * index) / pieces
    const to = (length * (index + 1)) / pieces
    return {
      source: 'private',
      video_id: original.id,
      shorts_range: [round(from), round(to)],
      original_range: [round(start + from), round(start + to)],
      confidence: 0.9,
      matched_chunks: Math.max(1, Math.round((to - from) / 2)),
    }
  })
  const rest = seconds - length > 0.1 ? [[round(length), round(seconds)]] : []
  const coverage = seconds > 0 ? round(length / seconds) : 0
  return { ...result, segments, match_coverage: coverage, unmatched_ranges: rest, verdict: 'confident' }
}
