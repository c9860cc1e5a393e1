import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { numberOrNull } from '../../../../common/json-shape.ts'
import { activeStaff } from '../../../../common/staff/staff-roster.ts'
import { accountScope, isSignedOut } from '../../../kit/account-resets.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { preferences } from '../../../kit/preferences.ts'
import { noteSaved, noteUnsaved } from '../../../kit/unsaved-work.tsx'
import { type PlotPlannerState, storedPlotState } from './plot-state.ts'

/** Work that the user has left, on its way among the recent projects. */
export interface PlotDemoteEntry {
  readonly key: string
  readonly projectId: string | null
  readonly snapshot: JsonRecord
  /** Milliseconds since the epoch. */
  readonly at: number
}

export type PlotFiler = Pick<Desktop, 'plotpdDemote'>

const plotBackupCap = 10
const storageKey = (scope: string) => `kestrelby:plotpd:demote-pending${scope ? `:${scope}` : ''}`

/**
 * Waiting work by account. Storage is only its copy: where that is full or blocked, the work is still here and still sent.
 */
const waiting = new Map<string, readonly PlotDemoteEntry[]>()
const sending = new Set<string>()

function readStored(scope: string): readonly PlotDemoteEntry[] {
  return listOf(preferences.readJson(storageKey(scope))).flatMap((entry) => {
    const { key, projectId, snapshot, at } = recordOf(entry)
    const name = textOrNull(key)
    if (name === null || !isRecord(snapshot)) return []
    return [{ key: name, projectId: textOrNull(projectId), snapshot, at: numberOrNull(at) ?? 0 }]
  })
}

export function pendingDemotes(scope: string): readonly PlotDemoteEntry[] {
  const known = waiting.get(scope) ?? readStored(scope)
  waiting.set(scope, known)
  return known
}

function keep(scope: string, entries: readonly PlotDemoteEntry[]): void {
  waiting.set(scope, entries)
  if (entries.length === 0) preferences.remove(storageKey(scope))
  else preferences.writeJson(storageKey(scope), entries)
}

export function demotePlotWork(scope: string, state: PlotPlannerState, now: number, api: PlotFiler): void {
  letPlotWorkWait(scope, state, now)
  void sendPendingDemotes(scope, api)
}

/** It is filed with the next that is sent. Work without a plot and without episodes is nothing to keep. */
export function letPlotWorkWait(scope: string, state: PlotPlannerState, now: number): void {
  if (state.plot.trim() === '' && !state.episodes?.length) return
  const entry = { key: crypto.randomUUID(), projectId: state.projectId, snapshot: demoteSnapshot(state), at: now }
  const others = pendingDemotes(scope).filter(({ projectId }) => projectId === null || projectId !== entry.projectId)
  keep(scope, [...others, entry].slice(-plotBackupCap))
}

/** Named after the work whose plot it is, whatever has been typed since. */
function demoteSnapshot(state: PlotPlannerState): JsonRecord {
  const { projectId: _keptBeside, ...snapshot } = storedPlotState({ ...state, pendingJob: null })
  if (!state.plotFor) return snapshot
  const { title, year, kind, episode } = state.plotFor
  return { ...snapshot, title, year, kind, episodeNo: episode === null ? '' : String(episode) }
}

/** What the planner does, as notices call it. */
export const plannersWork = (): string => `${activeStaff('plotpd').name}의 작업`
const unsavedKey = 'plots that were left'

/** What is refused or fails stays for the next time, and the user is told until nothing is left. */
export async function sendPendingDemotes(scope: string, api: PlotFiler): Promise<void> {
  const account = accountScope()
  let isRefused = false
  for (const { key, snapshot, projectId } of pendingDemotes(scope)) {
    const sent = `${scope}:${key}`
    // The service files for whoever is signed in, and would put it among their projects.
    if (accountScope() !== account) return
    if (sending.has(sent)) continue
    sending.add(sent)
    try {
      const answer = await api.plotpdDemote({ snapshot, ...(projectId !== null && { projectId }) })
      isRefused ||= !answer.ok
      if (answer.ok) {
        keep(
          scope,
          pendingDemotes(scope).filter((entry) => entry.key !== key),
        )
      }
    } catch {
      // The entry is still there.
      isRefused = true
    } finally {
      sending.delete(sent)
    }
  }
  // Without an account nothing can be filed, and no disk is to blame.
  if (scope !== accountScope() || isSignedOut()) return
  if (isRefused) noteUnsaved(unsavedKey, { what: plannersWork(), retry: () => void sendPendingDemotes(scope, api) })
  else if (pendingDemotes(scope).length === 0) noteSaved(unsavedKey)
}

export function forgetPendingForTests(): void {
  waiting.clear()
}
