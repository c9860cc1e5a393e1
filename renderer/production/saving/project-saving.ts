import type { JsonRecord } from '../../../common/json-fields.ts'
import type { RemakeExportEntry } from '../../../common/projects/remake-state.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { createStore } from '../../../common/store.ts'
import { accountScope, registerAccountReset } from '../../kit/account-resets.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { onLastMoment } from '../../kit/last-moments.ts'
import { noteSaved, noteUnsaved, type SaveState } from '../../kit/unsaved-work.tsx'
import { useStore } from '../../kit/use-store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { MemberProductionState } from '../../office/state/member-state.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { onDraftChange } from '../draft/production-stores.ts'
import { type LeftWorkOutcome, saveLeftWork, settleLeftWork } from './left-work.ts'
import { OpenProject } from './open-project.ts'

/**
 * Keeps the projects of desks in step with the work on them. One that takes no save is named until it does; meanwhile the
 * work goes out again every few seconds, with the next change, and before the desk lets go of the project.
 */

export interface ExportLog {
  /** Oldest first. */
  readonly exports: readonly RemakeExportEntry[]
  /** Why the last export failed, as long as none has succeeded since. */
  readonly exportError: string | null
}

type Work = MemberProductionState

/** How a kind of desk keeps its work in projects. */
export interface ProjectKeeping {
  readonly projectOn: (work: Work) => string | null
  /** The work as it is stored; null when there is nothing to come back to yet. */
  readonly record: (member: string, work: Work, log: ExportLog) => JsonRecord | null
}

/** Without a folder none could be made. */
interface NewProject {
  readonly dir?: string
  readonly projectId?: string
  readonly openToken?: string
}

/** For desks whose work can go on in another folder. */
export interface RenewableKeeping extends ProjectKeeping {
  readonly create: (
    bridge: Desktop,
    request: { readonly member: string; readonly jobId?: string },
  ) => Promise<NewProject | null>
  /** The desk with that project on it. */
  readonly withProject: (project: HeldProject) => Partial<Work>
}

export interface HeldProject {
  readonly projectId: string
  /** Under which the desk may save. */
  readonly t: string
}

interface SavedDesk {
  readonly projectId: string
  readonly token: string
  readonly project: OpenProject
  /** Gives what stores the work once more. */
  readonly sendLast: (work: JsonRecord) => () => Promise<LeftWorkOutcome>
  log: ExportLog
  /** The work goes on in another project. */
  hasMoved: boolean
}

type SavingContext = Pick<DeskContext, 'bridge' | 'timers' | 'member' | 'patch' | 'tokens'>

const nothingExported: ExportLog = { exports: [], exportError: null }
const exportsKept = 20

const desks = new Map<string, SavedDesk>()
/** Desks that have no project yet: what is on them is kept all the same once they let go of it. */
const withoutProject = new Map<string, () => void>()
/** The last saves of projects that desks have just let go of. */
const lastSaves = new Map<string, Promise<unknown>>()
/** How each member's work stands in their project; nothing where there is none yet. */
const saveStates = createStore<ReadonlyMap<string, SaveState>>(new Map())

registerAccountReset('remake-project-save', () => {
  flushAllProjectSaves()
  for (const member of [...desks.keys()]) unregisterProjectSave(member)
  withoutProject.clear()
})

/**
 * Has the member's work saved into a new project, `made` or as soon as there is one. Where no folder can be made now, on a full
 * disk or while work folders are cleared, it is tried again. Somebody who is signed out works without a project.
 */
export function createProject(
  context: SavingContext,
  keeping: RenewableKeeping,
  member: string,
  jobId: string | null,
  log = nothingExported,
  made: NewProject | null = null,
): void {
  const { bridge, tokens } = context
  const marker = tokens.expect(member)
  withoutProject.set(member, () => {
    const work = keeping.record(member, context.member(member), log)
    if (work) void saveLeftWork({ member, send: newProjectFor(bridge, keeping, { member, jobId, work }) })
  })
  let isMaking = false
  const create = async () => {
    // Sent again while a slow disk still makes the folder, it would make another.
    if (isMaking) return
    isMaking = true
    const created = made ?? (await makeProject(bridge, keeping, member, jobId))
    isMaking = false
    const again = () => {
      if (tokens.isExpecting(member, marker)) void create()
      else if (!desks.has(member)) markSaved(member, null)
    }
    if (!created?.dir) {
      if (tokens.isExpecting(member, marker)) markSaved(member, 'refused', again)
      return
    }
    const { projectId, openToken: t } = created
    if (!tokens.isExpecting(member, marker)) return closeProjectToken(bridge, t)
    withoutProject.delete(member)
    markSaved(member, null)
    // Signed out, a run gets a folder that can't be saved into.
    if (!tokens.receive(member, marker, t) || !projectId || !t) return
    context.patch(member, keeping.withProject({ projectId, t }))
    registerProjectSave(context, keeping, member, { projectId, t }, null, log)
    scheduleProjectSave(member)
  }
  void create()
}

function makeProject(
  bridge: Desktop,
  keeping: RenewableKeeping,
  member: string,
  jobId: string | null,
): Promise<NewProject | null> {
  return keeping.create(bridge, { member, ...(jobId && { jobId }) }).catch(() => null)
}

interface WorkWithoutProject {
  readonly member: string
  readonly jobId: string | null
  readonly work: JsonRecord
}

/** Gives what puts work that no desk holds any more into a project of its own. */
function newProjectFor(
  bridge: Desktop,
  keeping: RenewableKeeping,
  { member, jobId, work }: WorkWithoutProject,
): () => Promise<LeftWorkOutcome> {
  let t: string | undefined
  return async () => {
    if (!t) {
      const made = await makeProject(bridge, keeping, member, jobId)
      if (!made?.dir) return 'waits'
      t = made.openToken
    }
    // Signed out, nothing is kept.
    if (!t) return 'stored'
    const outcome = outcomeOf(await bridge.projectsPatchState({ t, patch: work }))
    if (outcome !== 'waits') closeProjectToken(bridge, t)
    return outcome
  }
}

/**
 * From now on the member's work is saved into this project, as long as the desk holds it. A project that was saved
 * before comes with its record, so that only what changes is saved again.
 */
export function registerProjectSave(
  context: SavingContext,
  keeping: ProjectKeeping | RenewableKeeping,
  member: string,
  { projectId, t }: HeldProject,
  stored: JsonRecord | null,
  log: ExportLog = nothingExported,
): void {
  unregisterProjectSave(member)
  let isInFolder = stored !== null
  // The folder was moved or deleted under the desk, or the hidden one in it, and what is on the desk must be kept somewhere.
  // A folder that has never taken the project may still do so, and another one would be no better.
  const isGone = (answer: SaveAnswer) =>
    !answer.ok && (answer.detail === 'no_folder' || (answer.detail === 'no_manifest' && isInFolder))
  const project = new OpenProject(
    {
      timers: context.timers,
      record: () => {
        const work = context.member(member)
        // The desk may have begun something else while it still holds this project.
        return keeping.projectOn(work) === projectId ? keeping.record(member, work, desk.log) : null
      },
      send: async (patch) => {
        const answer = await context.bridge.projectsPatchState({ t, patch })
        isInFolder ||= answer.ok
        if (isGone(answer) && desks.get(member) === desk && 'create' in keeping) {
          const { jobId } = context.member(member)
          const made = await makeProject(context.bridge, keeping, member, jobId)
          // Where no other folder can be made either, the drive is away, and the project comes back with it.
          if (made?.dir && desks.get(member) === desk) {
            desk.hasMoved = true
            createProject(context, keeping, member, jobId, desk.log, made)
          } else closeProjectToken(context.bridge, made?.openToken)
        }
        return answer.ok
      },
      onAnswer: (ok) => {
        if (desks.get(member) === desk) markSaved(member, ok ? 'saved' : 'refused', () => desk.project.save())
      },
    },
    stored,
  )
  const { exports, exportError } = log
  const { jobId } = context.member(member)
  const sendLast = (work: JsonRecord) => {
    const keepElsewhere = 'create' in keeping && newProjectFor(context.bridge, keeping, { member, jobId, work })
    return async () => {
      const answer = await context.bridge.projectsPatchState({ t, patch: work })
      if (!isGone(answer) && !isUnusable(answer)) return outcomeOf(answer)
      return keepElsewhere ? keepElsewhere() : 'lost'
    }
  }
  const desk: SavedDesk = { projectId, token: t, project, sendLast, log: { exports, exportError }, hasMoved: false }
  desks.set(member, desk)
  markSaved(member, stored === null ? 'saving' : 'saved')
}

/** Ends the saving without a last save. */
function unregisterProjectSave(member: string): void {
  desks.get(member)?.project.drop()
  desks.delete(member)
  markSaved(member, null)
}

/** To be called after each change of what is saved; several within a second become one save. */
export function scheduleProjectSave(member: string): void {
  desks.get(member)?.project.changed()
}

/** Sends every last change now instead of within a second. */
export function flushAllProjectSaves(): void {
  for (const { project } of desks.values()) project.save()
}

/**
 * The last save of work that the desk lets go of; the token may be closed once it has settled. Without a token the project
 * could not be made yet.
 */
export function saveBeforeClose(member: string, token: string | null): Promise<void> | null {
  if (token === null) {
    const keep = withoutProject.get(member)
    withoutProject.delete(member)
    markSaved(member, null)
    keep?.()
    return null
  }
  const desk = desks.get(member)
  if (desk?.token !== token) return null
  const { projectId, sendLast } = desk
  const account = accountScope()
  const lastSave = desk.project.close()
  lastSaves.set(projectId, lastSave)
  const saving = lastSave.then(async (work) => {
    if (lastSaves.get(projectId) === lastSave) lastSaves.delete(projectId)
    // Under another account its project takes nothing.
    if (work && !desk.hasMoved && account === accountScope())
      await saveLeftWork({ member, projectId, send: sendLast(work) })
  })
  unregisterProjectSave(member)
  return saving
}

/** Waits for the last save of a project, and sends what no disk has taken of it. Tells whether all of it is stored. */
export async function settleProject(projectId: string): Promise<boolean> {
  await lastSaves.get(projectId)
  return settleLeftWork(projectId)
}

type SaveAnswer = Awaited<ReturnType<Desktop['projectsPatchState']>>

const unusable = ['corrupt', 'project_mismatch', 'newer_format', 'newer_schema', 'unknown_kind', 'member_gone']

/** The folder is there, and what lies in it takes no work of this project any more. */
const isUnusable = (answer: SaveAnswer): boolean => !answer.ok && unusable.includes(answer.detail ?? '')

/** Refused for good when another desk has the project now, or its folder is gone. A full disk may have no project yet. */
function outcomeOf(answer: SaveAnswer): LeftWorkOutcome {
  if (answer.ok) return 'stored'
  const { reason, detail } = answer
  return (reason === 'refused' || reason === 'not_ready') && detail !== 'no_folder' ? 'waits' : 'lost'
}

/** Notes a finished export in the member's project. */
export function appendExportLog(member: string, entry: RemakeExportEntry): void {
  changeLog(member, ({ exports }) => ({ exports: [...exports, entry].slice(-exportsKept), exportError: null }))
}

export function setExportError(member: string, message: string): void {
  changeLog(member, (log) => ({ ...log, exportError: message || '내보내기에 실패했어요' }))
}

function changeLog(member: string, change: (log: ExportLog) => ExportLog): void {
  const desk = desks.get(member)
  if (!desk) return
  desk.log = change(desk.log)
  desk.project.changed()
}

/** How the member's work stands in its project, but for what was typed within the last second; null without one. */
export function useSaveState(member: string): SaveState | null {
  return useStore(saveStates, (states) => states.get(member) ?? null)
}

/** Saves what the users of an office change in their scripts. Returns the function that ends it. */
export function saveScriptChanges(context: Pick<DeskContext, 'state'>): () => void {
  const endDrafts = onDraftChange((extract) => {
    for (const [member, work] of Object.entries(context.state().members)) {
      if (work.extract === extract) scheduleProjectSave(member)
    }
  })
  const endLastMoments = onLastMoment(flushAllProjectSaves)
  return () => {
    endDrafts()
    endLastMoments()
  }
}

/** Whether something of the member's work is in no project though it should be. */
export const isSaveRefused = (member: string): boolean => saveStates.get().get(member) === 'refused'

/** Hears when a member's work is saved, refused or let go of. Returns the function that ends it. */
export const onSaveState = saveStates.subscribe

/** For desks that keep their work somewhere else than in projects, too. */
export function markSaved(member: string, state: SaveState | null, retry: () => void = () => {}): void {
  const key = `project of ${member}`
  if (state === 'refused') noteUnsaved(key, { what: `${activeStaff(member).name}의 작업`, retry })
  else noteSaved(key)
  if ((saveStates.get().get(member) ?? null) === state) return
  saveStates.update((states) => {
    const others = [...states].filter(([other]) => other !== member)
    return new Map(state ? [...others, [member, state]] : others)
  })
}
