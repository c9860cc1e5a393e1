import { audioCoverageThreshold, hasSearchMatch } from '../../../common/search/search-match.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'
import { cleanInvokeError, isStoppedByUser } from '../../kit/texts/error-text.ts'
import { mergeVisualSegments } from './merge-visual-segments.ts'

export type SearchPhase = 'audio' | 'visual'

export interface SearchOptions {
  /** Has the picture search complete a sound match that explains too little of the clip. */
  readonly fillCoverage?: boolean
  /** Trusts no unsure match of pictures from the shared index, and looks at the user's own films instead. */
  readonly dropWeakCloudVisual?: boolean
}

export interface SearchOutcome {
  readonly result: SearchResult
  readonly foundBy: SearchPhase
  /** Why the sound search failed, where the picture search took its place. */
  readonly audioError?: string
}

type Search = () => Promise<SearchResult>

/**
 * Traces a clip back to its original: by sound, and by picture where sound fails, finds nothing or too little. Rejects
 * only when the picture search fails that had to decide, or when the user has stopped it.
 */
export async function searchAudioThenVisual(
  searchAudio: Search,
  searchVisual: Search,
  onPhase: (phase: SearchPhase) => void = () => undefined,
  { fillCoverage = false, dropWeakCloudVisual = false }: SearchOptions = {},
): Promise<SearchOutcome> {
  onPhase('audio')
  const heard = await searchAudio().then(
    (result) => ({ result }),
    (failure: unknown) => {
      if (isStoppedByUser(failure)) throw failure
      return { audioError: cleanInvokeError(failure) }
    },
  )
  const result = 'result' in heard ? heard.result : null
  const byPicture = result?.found_by === 'visual'
  const isWeak = dropWeakCloudVisual && byPicture && result.verdict !== 'confident'
  if (!result || !hasSearchMatch(result) || isWeak) {
    onPhase('visual')
    const seen = { result: await searchVisual(), foundBy: 'visual' as const }
    return 'audioError' in heard ? { ...seen, audioError: heard.audioError } : seen
  }
  if (byPicture) {
    onPhase('visual')
    return { result, foundBy: 'visual' }
  }
  if (!fillCoverage || result.match_coverage >= audioCoverageThreshold) return { result, foundBy: 'audio' }
  onPhase('visual')
  const seen = await searchVisual().catch(() => null)
  return { result: seen ? mergeVisualSegments(result, seen) : result, foundBy: 'audio' }
}

/** The user's own film that explains most of the clip. */
export function longestPrivateSource(
  result: SearchResult | null | undefined,
): { readonly video_id: string; readonly file_path: string } | null {
  const films = new Map<string, { readonly file_path: string; seconds: number }>()
  for (const { source, video_id, file_path, shorts_range } of result?.segments ?? []) {
    if (source !== 'private' || !file_path) continue
    const film = films.get(video_id) ?? { file_path, seconds: 0 }
    film.seconds += shorts_range[1] - shorts_range[0]
    films.set(video_id, film)
  }
  // A stable sort: of equal films the one met first comes first.
  const [longest] = [...films].sort(([, one], [, other]) => other.seconds - one.seconds)
  return longest ? { video_id: longest[0], file_path: longest[1].file_path } : null
}
