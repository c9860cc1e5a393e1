import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import type { StageId } from '../../../common/staff/staff-entry.ts'
import type { ExportPayload, ExportTarget } from '../../production/export/export-progress.ts'
import { exportActions } from '../../remake/run/export-actions.ts'
import { remakeActions } from '../../remake/run/remake-actions.ts'
import { searchActions } from '../../search/search-actions.ts'
import type { LibraryPick, MonitorSection, OriginalWork } from '../state/member-state.ts'
import { actionsToCome } from './actions-to-come.ts'
import type { DeskContext } from './desk-context.ts'
import { deskInputActions } from './desk-input-actions.ts'
import { projectActions } from './project-actions.ts'

/**
 * Everything that a desk can set off, by area. None gives an answer: what comes of it shows in the members' records or
 * in a question to the user.
 */
export interface DeskActions
  extends DeskInputActions,
    RemakeActions,
    RemakeExportActions,
    ProjectActions,
    LongformActions,
    SearchActions,
    MonitorActions {}

/** What the user types, picks and chooses, and the way between the desks. */
export interface DeskInputActions {
  select(member: string): void
  setDraft(text: string): void
  startProc(member: string): void
  setStage(member: string, stage: StageId): void
  /** Gives a member new work, with a note on what it is; their desk begins anew. */
  handoff(member: string, note: string, draft?: string): void
  openPath(path: string): void

  setOpenRef(reference: number | null): void
  pickSearchFile(member: string): void
  clearSearchFile(member: string): void
  searchClearChanIndex(): void
  /** Hands the question where a clip comes from to the archive. */
  findOriginalViaNolwen(url: string, script: string, note: string): void
  openMatch(match: { readonly source: 'private' | 'shared'; readonly youtube_url?: string }): void

  pickLfSourceFile(member: string): void
  setLfSourceFile(member: string, path: string | null): void
  setLfNote(member: string, note: string): void
  pickLongformDir(member: string): void
  clearLongformDir(member: string): void

  setOrigMode(member: string, mode: string | null): void
  setOrigPick(member: string, pick: LibraryPick | null): void
  setRemakeWork(member: string, work: OriginalWork | null): void
  setRemakeSrt(member: string, path: string | null): void
  runRemakeAuto(member: string): void
  setAutoPilot(member: string, on: boolean): void

  monSelectBucket(member: string, section: MonitorSection): void
  monOpen(link: string): void
}

export interface RemakeActions {
  runRemake(member: string): void
  rematchOriginal(member: string, pick: 'auto' | LibraryPick): void
  resumeRemakeMatch(member: string): void
}

export interface RemakeExportActions {
  prodExport(member: string, target: ExportTarget, payload: ExportPayload): void
  /** Stops what the member is doing and starts the desk over. */
  reset(member: string): void
}

export interface ProjectActions {
  /** With a member, when that member's own desk asks for it. */
  openRecentProject(projectId: string, member?: string): void
  adoptRecentFolder(member: DeskMemberId): void
}

export interface LongformActions {
  writeLongform(member: string, url: string, sourceFile: string | null, note: string | null): void
  cancelLongformWrite(member: string): void
  /** Looks whether the member's work folder can be assembled. */
  probeLongformDir(member: string, folder: string): void
  runLongform(member: string): void
  fillLongformSource(member: string, how: 'place' | 'fetch'): void
  revealLongformProject(member: string): void
  runTeodinProduce(member: string, sourcePath: string, referenceUrl: string): void
  rerunTeodin(member: string): void
}

export interface SearchActions {
  runSearch(member: string): void
  runFindOriginal(url: string, script: string): void
}

export interface MonitorActions {
  monAddChannel(member: string): void
  monCheckNow(member: string): void
  monPromote(videoId: string, status: MonitorSection): void
}

/** An area that has its actions takes them out of `actionsToCome` and is joined here. */
export function createDeskActions(context: DeskContext): DeskActions {
  const toCome = actionsToCome(context)
  const areas = {
    ...toCome,
    ...remakeActions(context),
    ...exportActions(context),
    ...searchActions(context),
    ...projectActions(context, toCome),
  }
  return { ...areas, ...deskInputActions(context, areas) }
}
