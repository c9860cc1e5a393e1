import type { Timer } from '../../../common/races.ts'
import { hasSearchMatch } from '../../../common/search/search-match.ts'
import { ignoreFailure } from '../../kit/service/desktop-context.ts'
import { remakeSrtByMember } from '../../production/draft/production-stores.ts'
import type { ScriptSession } from '../script-session.ts'
import type { WorkspaceHost } from '../workspace-host.ts'

const pauseMs = 600

/**
 * Lets the runner compare the user's subtitle file with what was found by sound and picture, and again whenever the
 * reference's lines have changed and then rested for a moment. Returns the function that ends it.
 */
export function compareSubtitles(
  { member, draft, bridge, timers }: ScriptSession,
  { original, origMatching }: Pick<WorkspaceHost, 'original' | 'origMatching'>,
): () => void {
  const srt_path = remakeSrtByMember.get(member)
  const found = hasSearchMatch(original) ? original.segments : []
  const segments = found.filter((segment) => !segment.from_subtitle)
  if (!srt_path || origMatching || segments.length === 0) return () => undefined

  let compared = ''
  const compare = () => {
    const { refLines, refKinds } = draft.get()
    // A line without a time can't be compared with anything.
    const lines = refLines.flatMap(({ sec, text }, index) =>
      sec === null ? [] : [{ sec, text, kind: refKinds[index] ?? 'subtitle' }],
    )
    const text = JSON.stringify(lines)
    if (text === compared) return
    compared = text
    ignoreFailure(bridge.modeCSrtScorecard({ srt_path, lines, segments }))
  }
  let timer: Timer | null = null
  const wait = () => {
    timer?.cancel()
    timer = timers.after(pauseMs, compare)
  }
  wait()
  const leave = draft.subscribe(wait)
  return () => {
    leave()
    timer?.cancel()
  }
}
