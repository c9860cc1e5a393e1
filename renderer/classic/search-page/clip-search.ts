import { useEffect, useState } from 'react'
import { pathBaseName } from '../../../common/path-parts.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'
import { useDesktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { RunnerRuns } from '../../kit/runner-runs.ts'
import { type SearchPhase, searchAudioThenVisual } from '../../production/matching/clip-search.ts'

export interface ClipQuery {
  readonly name: string
  readonly kind: 'file' | 'url'
}

export type ClipSearch =
  | { readonly status: 'idle'; readonly problem: string | null }
  | {
      readonly status: 'searching'
      readonly query: ClipQuery
      readonly phase: SearchPhase
      readonly news: { readonly percent: number; readonly detail: string | null } | null
    }
  | { readonly status: 'done'; readonly query: ClipQuery; readonly result: SearchResult; readonly foundBy: SearchPhase }

const atRest: ClipSearch = { status: 'idle', problem: null }
const owner = 'library-search'

/** One search at a time, which belongs to the screen and is given up with it. */
export function useClipSearch() {
  const desktop = useDesktop()
  const [runs] = useState(() => new RunnerRuns(desktop, pageTimers))
  const [search, setSearch] = useState<ClipSearch>(atRest)
  useEffect(() => {
    const unsubscribe = desktop.onProgress((news) => runs.tell(news))
    return () => {
      unsubscribe()
      runs.dropAll()
    }
  }, [desktop, runs])

  const start = async (clip: string, kind: ClipQuery['kind']) => {
    const query = { name: kind === 'file' ? pathBaseName(clip) : clip, kind }
    const look = (send: (clip: string, run: { readonly run_token: string }) => Promise<SearchResult>) =>
      runs.call({
        owner,
        job: 'library_search',
        send: (run_token) => send(clip, { run_token }),
        onNews: ({ percent, detail }) => {
          const news = { percent, detail: typeof detail === 'string' ? detail : null }
          setSearch((now) => (now.status === 'searching' ? { ...now, news } : now))
        },
      })
    const [byEar, byEye] =
      kind === 'file'
        ? [desktop.searchByFile, desktop.searchVisualByFile]
        : [desktop.searchByUrl, desktop.searchVisualByUrl]
    try {
      const { result, foundBy } = await searchAudioThenVisual(
        () => look(byEar),
        () => look(byEye),
        (phase) => setSearch({ status: 'searching', query, phase, news: null }),
      )
      setSearch({ status: 'done', query, result, foundBy })
    } catch (failure) {
      setSearch({ status: 'idle', problem: cleanInvokeError(failure) })
    }
  }
  return {
    search,
    start,
    reset: () => setSearch(atRest),
  }
}
