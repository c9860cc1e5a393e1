import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { numberOrNull } from '../../../../common/json-shape.ts'
import { KeyedSingleFlight } from '../../../../common/races.ts'
import { activeStaff } from '../../../../common/staff/staff-roster.ts'
import { AccountPreference } from '../../../kit/account/account-preference.ts'
import { accountScope, isSignedOut, registerAccountReset } from '../../../kit/account/account-resets.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { type SaveOutcome, Saver } from '../../../kit/saving/saver.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { type PlotPlannerState, storedPlotState } from './plot-state.ts'

/** Work that the user has left, on its way among the recent projects. */
export interface PlotDemoteEntry {
  readonly key: string
  readonly projectId: string | null
  readonly snapshot: JsonRecord
  /** Milliseconds since the epoch. */
  readonly at: number
}

type PlotFiler = Pick<Desktop, 'plotpdDemote'>

const plotBackupCap = 10
const listOfAccount = (account: string) =>
  new AccountPreference('kestrelby:plotpd:demote-pending', preferences, () => account)

export function pendingDemotes(account = accountScope()): readonly PlotDemoteEntry[] {
  return listOf(listOfAccount(account).readJson()).flatMap((entry) => {
    const { key, projectId, snapshot, at } = recordOf(entry)
    const name = textOrNull(key)
    if (name === null || !isRecord(snapshot)) return []
    return [{ key: name, projectId: textOrNull(projectId), snapshot, at: numberOrNull(at) ?? 0 }]
  })
}

function keep(account: string, entries: readonly PlotDemoteEntry[]): void {
  if (entries.length === 0) listOfAccount(account).remove()
  else listOfAccount(account).writeJson(entries)
}

/** It is filed with the next that is sent. Work without a plot and without episodes is nothing to keep. */
export function queuePlotWork(state: PlotPlannerState): void {
  if (state.plot.trim() === '' && !state.episodes?.length) return
  const { projectId } = state
  const entry = { key: crypto.randomUUID(), projectId, snapshot: demoteSnapshot(state), at: pageTimers.now() }
  const others = pendingDemotes().filter((other) => other.projectId === null || other.projectId !== projectId)
  keep(accountScope(), [...others, entry].slice(-plotBackupCap))
}

/** Named after the work whose plot it is, whatever has been typed since. */
function demoteSnapshot(state: PlotPlannerState): JsonRecord {
  const { projectId: _keptBeside, ...snapshot } = storedPlotState({ ...state, pendingJob: null })
  if (!state.plotFor) return snapshot
  const { title, year, kind, episode } = state.plotFor
  return { ...snapshot, title, year, kind, episodeNo: episode === null ? '' : String(episode) }
}

/** Saves the list of the account that is signed in. */
let saver: Saver<readonly PlotDemoteEntry[]> | null = null
registerAccountReset('plots on their way', () => {
  saver = null
})

/** Files what waits. What is refused is named, and sent again until it is filed. */
export function sendPendingDemotes(desktop: PlotFiler): void {
  saver ??= newSaver(desktop, accountScope())
  void saver.save()
}

function newSaver(desktop: PlotFiler, account: string) {
  const filings = new KeyedSingleFlight<boolean>()
  const isWaiting = ({ key }: PlotDemoteEntry) => pendingDemotes(account).some((entry) => entry.key === key)
  const file = async ({ key, snapshot, projectId }: PlotDemoteEntry) => {
    const answer = await desktop.plotpdDemote({ account, key, snapshot, ...(projectId !== null && { projectId }) })
    if (answer.ok) {
      keep(
        account,
        pendingDemotes(account).filter((entry) => entry.key !== key),
      )
    }
    return answer.ok
  }
  return new Saver({
    timers: pageTimers,
    what: `${activeStaff('plotpd').name}의 작업`,
    work: () => {
      const entries = pendingDemotes(account)
      // Without an account nothing can be filed: it waits for whoever signs in.
      return entries.length > 0 && !isSignedOut() ? entries : null
    },
    send: async (entries) => {
      let outcome: SaveOutcome = 'stored'
      for (const entry of entries) {
        // An earlier save may have filed it by now.
        if (!isWaiting(entry)) continue
        const isFiled = await filings.run(entry.key, () => file(entry)).catch(() => false)
        if (!isFiled) outcome = 'later'
      }
      return outcome
    },
  })
}
