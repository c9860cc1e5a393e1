import { useEffect } from 'react'
import { oneOf, shape, text } from '../../../common/json-shape.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import { Generation } from '../../../common/races.ts'
import { readStoredMatch, type SearchResult } from '../../../common/search/search-result.ts'
import { createStore } from '../../../common/store.ts'
import { AccountPreference } from '../../kit/account/account-preference.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { textTaken } from '../../kit/saving/unfinished-texts.ts'
import { type Desktop, useDesktop } from '../../kit/service/desktop-context.ts'
import { RunnerRuns } from '../../kit/service/runner-runs.ts'
import { stoppedWork } from '../../kit/texts/error-text.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import { useStore } from '../../kit/use-store.ts'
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

/** The link is there until the clip has been looked for. */
export const linkPlace = { desk: 'library-search', field: 'link' } as const

/** One search at a time. It goes on while the user looks at something else, and its result waits for them. */
const search = createStore<ClipSearch>({ status: 'idle', problem: null })
const searches = new Generation()
let runs: RunnerRuns | null = null

/** It is the only way out of a search for the wrong clip, which no other page ends. */
export function stopClipSearch(): void {
  searches.begin()
  runs?.dropAll()
  search.reset()
}

registerAccountReset('clip-search', stopClipSearch)

/** What was found took minutes, and is there again after a reload. */
const kept = new AccountPreference('kestrelby:clip-search')

const readFound = shape<Extract<ClipSearch, { readonly status: 'done' }>>({
  status: () => 'done',
  query: shape<ClipQuery>({ name: text, kind: oneOf('file', 'url') }),
  result: readStoredMatch,
  foundBy: oneOf('audio', 'visual'),
})

export function closeClipSearch(): void {
  kept.remove()
  search.reset()
}

export function useClipSearch() {
  const desktop = useDesktop()
  useEffect(() => {
    const found = kept.readJson()
    if (found && search.get().status === 'idle') search.set(readFound(found))
  }, [])
  return {
    search: useStore(search),
    start: (clip: string, kind: ClipQuery['kind']) => searchClip(desktop, clip, kind),
  }
}

async function searchClip(desktop: Desktop, clip: string, kind: ClipQuery['kind']): Promise<void> {
  if (search.get().status === 'searching') return
  const round = searches.begin()
  kept.remove()
  const show = (next: ClipSearch) => {
    if (!searches.isStale(round)) search.set(next)
  }
  const query = { name: kind === 'file' ? pathBaseName(clip) : clip, kind }
  const own = new RunnerRuns(desktop, pageTimers)
  runs = own
  const endNews = desktop.onProgress((news) => own.tell(news))
  const look = async (send: (clip: string, run: { readonly run_token: string }) => Promise<SearchResult>) => {
    // The runner may end a stopped search with an answer, which leads to no other one.
    if (searches.isStale(round)) throw stoppedWork()
    return own.call({
      owner: 'library-search',
      job: 'library_search',
      send: (run_token) => send(clip, { run_token }),
      onNews: ({ percent, detail }) => {
        const now = search.get()
        const news = { percent, detail: typeof detail === 'string' ? detail : null }
        if (now.status === 'searching') show({ ...now, news })
      },
    })
  }
  const [byEar, byEye] =
    kind === 'file'
      ? [desktop.searchByFile, desktop.searchVisualByFile]
      : [desktop.searchByUrl, desktop.searchVisualByUrl]
  try {
    const { result, foundBy } = await searchAudioThenVisual(
      () => look(byEar),
      () => look(byEye),
      (phase) => show({ status: 'searching', query, phase, news: null }),
    )
    if (searches.isStale(round)) return
    const found = { status: 'done', query, result, foundBy } as const
    search.set(found)
    kept.writeJson(found)
    if (kind === 'url') textTaken(linkPlace, clip)
  } catch (failure) {
    const { text: problem, aborted } = taskErrorText(failure, kind === 'url' ? 'video' : 'company')
    show({ status: 'idle', problem: aborted ? null : problem })
  } finally {
    endNews()
  }
}
