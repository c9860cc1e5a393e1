import type { OrderToken } from '../../../../common/app/run-token.ts'
import type { OriginalClip } from '../../../../common/production/remake-export.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberTask } from '../../../office/actions/member-task.ts'
import type { LibraryPick } from '../../../office/state/member-state.ts'
import { type FoundOriginal, findOriginal } from '../../../production/matching/find-original.ts'
import { locateLinesBySpeech, locateLinesBySubtitles } from '../../../production/matching/locate-lines.ts'
import { matchedClips } from '../../../production/matching/matched-clips.ts'
import { recordWaitSample } from '../../../production/progress/wait-history.ts'
import { matchNews } from '../../../production/progress/work-news.ts'
import { scheduleProjectSave } from '../../../production/saving/project-saving.ts'
import { remakeDeskOf } from '../remake-desks.ts'

/** A reference short whose original is wanted. */
export interface WantedOriginal {
  readonly url: string
  readonly extract: ReferenceExtract | null
  /** Films to look in; none means the whole library. */
  readonly films: readonly LibraryPick[]
  /** The original's subtitle file. */
  readonly srtPath: string | null
}

export function searchOriginal(
  { bridge }: DeskContext,
  task: MemberTask<OrderToken>,
  { url, films }: WantedOriginal,
): Promise<FoundOriginal> {
  const look = <T>(search: (run: { readonly run_token: OrderToken }) => Promise<T>) =>
    task.call('library_search', (run_token) => search({ run_token }))
  return findOriginal(url, films, {
    matchFile: (request) => look((run) => bridge.modeCMatchOriginal({ ...request, ...run })),
    searchAudio: () => look((run) => bridge.searchByUrl(url, run)),
    searchVisual: () => look((run) => bridge.searchVisualByUrl(url, run)),
  })
}

/**
 * Waits for a search, refines its match by the lines of the reference, and shows the desk what came of it. `onFound` hears
 * of the match before it is refined.
 */
export async function settleOriginal(
  context: DeskContext,
  task: MemberTask<OrderToken>,
  wanted: WantedOriginal,
  search: Promise<FoundOriginal>,
  onFound: (match: SearchResult | null) => void = () => undefined,
): Promise<void> {
  try {
    const { result, error } = await search
    if (task.isStale()) return
    const match = hasSearchMatch(result) ? result : null
    onFound(match)
    const original = match && (await locateLinesInOriginal(context, task, wanted, match))
    if (task.isStale()) return
    const origClips = matchedClips(original)
    task.patch({ ...searchEnded, original, origClips, ...(original ? noSearchError : missOf(wanted, error)) })
    if (origClips && context.member(task.member).stage !== 'export') void prewarm(context, task, wanted, origClips)
  } catch (failure) {
    // Every step takes care of its own failures. Whatever else goes wrong, the desk doesn't wait for ever.
    task.patch({ ...searchEnded, prodError: taskErrorText(failure).text })
  }
  if (!task.isStale()) scheduleProjectSave(task.member)
}

const searchEnded = { origMatching: false, origRematch: false }
const noSearchError = { origError: null, origPickMiss: null }

/** Only a film that was picked alone can be the wrong one. */
function missOf({ films }: WantedOriginal, origError: string | null) {
  const [film = null, ...others] = films
  return { origError, origPickMiss: others.length > 0 ? null : film }
}

async function locateLinesInOriginal(
  { bridge, now }: DeskContext,
  task: MemberTask<OrderToken>,
  { url, extract, srtPath }: WantedOriginal,
  match: SearchResult,
): Promise<SearchResult> {
  if (!extract) return match
  const { member } = task
  const { request: manner, keepInteriorDeviationSec } = remakeDeskOf(member).locating
  const wanted = { url, extract, match }
  const locate =
    <Request, T>(ask: (request: Request & { readonly run_token: OrderToken }) => Promise<T>) =>
    (request: Request) =>
      task.call('mode_c_stt_locate', (run_token) => ask({ ...request, run_token }), matchNews)
  try {
    if (srtPath) return await locateLinesBySubtitles(locate(bridge.modeCSrtLocate), wanted, srtPath)
    const startedAt = now()
    const located = await locateLinesBySpeech(
      locate((request) => bridge.modeCSttLocate({ ...request, agent_id: member, ...manner })),
      wanted,
      keepInteriorDeviationSec === undefined ? {} : { keepInteriorDeviationSec },
    )
    recordWaitSample('match', (now() - startedAt) / 1_000)
    return located
  } catch {
    // The match is good enough as it is.
    return match
  }
}

/** Has the runner prepare the matched pieces, so that the export need not. */
async function prewarm(
  { bridge, member }: DeskContext,
  task: MemberTask<OrderToken>,
  { url, srtPath }: WantedOriginal,
  original_clips: readonly OriginalClip[],
): Promise<void> {
  task.patch({ prewarm: 'warming' })
  const answer = await task
    .call('mode_c_remake_prewarm', (run_token) =>
      bridge.modeCRemakePrewarm({ url, original_clips, no_speculative_fill: !srtPath, run_token }),
    )
    .catch(() => null)
  // Another match may have taken its place.
  if (member(task.member).origClips === original_clips) task.patch({ prewarm: answer?.prewarmed ? 'ready' : null })
}
