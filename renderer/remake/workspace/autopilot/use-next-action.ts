/*
 * Gathers what the session, the host and the search for pictures say into one moment, and lets
 * nextAction decide on it. The stores are read through hooks, so a change in them renders again
 * and decides anew. Whether the reference was sent is read without a subscription and counts from
 * the next render on.
 */
import { useStore } from '../../../kit/use-store.ts'
import { useMediaMatch } from '../../../production/media-match/media-match.ts'
import { useExportTarget } from '../export-stage/export-target.ts'
import { hasBeenSent } from '../export-stage/start-export.ts'
import { hasFinalText } from '../final-script.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { isWaitingForSubtitles } from '../writing/write-scripts.ts'
import { nextAction, type ProductionAction } from './next-action.ts'

/** What the workspace does next by itself; null while it waits for something or somebody. */
export function useNextAction(): ProductionAction | null {
  const session = useScriptSession()
  const host = useWorkspaceHost()
  const { member, extract, draft, production } = session
  const { step, voices, isStarting, capcutInTheWay } = useStore(production)
  const { status: materials } = useMediaMatch(extract)
  const progress = host.exp[useExportTarget(member)]
  // No progress at all counts as fresh, and so does idle without an error. A failed export is idle
  // too, but its error keeps it from being repeated unasked.
  const isFresh = !progress || (progress.phase === 'idle' && !progress.error)
  return nextAction({
    ...host,
    step,
    hasScripts: useStore(draft, ({ scripts }) => Boolean(scripts?.variants.length)),
    hasText: useStore(draft, ({ slots }) => hasFinalText(slots)),
    lacksVoices: useStore(draft, ({ slots }) => slots.some(({ line }) => line?.kind === 'na')) && !voices,
    waitsForSubtitles: isWaitingForSubtitles(member, host),
    isHeld: useMissingOriginal().isHeld,
    materials,
    canExport: isFresh && !host.busyExport && !isStarting && !capcutInTheWay,
    hasBeenSent: hasBeenSent(session),
  })
}
