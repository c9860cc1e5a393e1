import type { DeskMoment } from '../office/desk/desk-view-model.ts'
import type { MemberProductionState } from '../office/state/member-state.ts'

type LongformWork = Pick<
  MemberProductionState,
  | 'lfDir'
  | 'lfPhase'
  | 'lfProbe'
  | 'lfResult'
  | 'lfError'
  | 'lfAgentLog'
  | 'lfStartedAt'
  | 'lfPrepPct'
  | 'lfPrepDetail'
  | 'lfWriteCost'
  | 'lfMadeSec'
  | 'lfWriteSec'
  | 'lfRestore'
  | 'lfProjectId'
  | 'lfOpenToken'
  | 'lfRestoredAt'
>

/** What only the longform desks draw. */
export interface LongformFields extends LongformWork {
  readonly pickLongformDir: () => void
  readonly clearLongformDir: () => void
  readonly cancelWrite: () => void
  /** Absent for a project that may only be looked at. */
  readonly rerunLongform?: () => void
  readonly placeLfSource: () => void
  readonly fetchLfSource: () => void
  readonly revealLfProject: () => void
  readonly runTeodinProduce: (sourcePath: string, referenceUrl: string) => void
  /** Only for an open episode of the desk that works from the archive. */
  readonly rerunTeodin?: () => void
}

export function longformFields({ member, entry, work, actions }: DeskMoment): LongformFields {
  const isEpisode = Boolean(entry.lfFolderOnly && work.lfProjectId)
  return {
    lfDir: work.lfDir,
    lfPhase: work.lfPhase,
    lfProbe: work.lfProbe,
    lfResult: work.lfResult,
    lfError: work.lfError,
    lfAgentLog: work.lfAgentLog,
    lfStartedAt: work.lfStartedAt,
    lfPrepPct: work.lfPrepPct,
    lfPrepDetail: work.lfPrepDetail,
    lfWriteCost: work.lfWriteCost,
    lfMadeSec: work.lfMadeSec,
    lfWriteSec: work.lfWriteSec,
    lfRestore: work.lfRestore,
    lfProjectId: work.lfProjectId,
    lfOpenToken: work.lfOpenToken,
    lfRestoredAt: work.lfRestoredAt,
    pickLongformDir: () => actions.pickLongformDir(member),
    clearLongformDir: () => actions.clearLongformDir(member),
    cancelWrite: () => actions.cancelLongformWrite(member),
    ...(work.lfRestore?.mode === 'view' ? {} : { rerunLongform: () => actions.runLongform(member) }),
    placeLfSource: () => actions.fillLongformSource(member, 'place'),
    fetchLfSource: () => actions.fillLongformSource(member, 'fetch'),
    revealLfProject: () => actions.revealLongformProject(member),
    runTeodinProduce: (sourcePath, referenceUrl) => actions.runTeodinProduce(member, sourcePath, referenceUrl),
    ...(isEpisode ? { rerunTeodin: () => actions.rerunTeodin(member) } : {}),
  }
}
