import type { UnderPassingToken } from '../../../common/app/run-token.ts'
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import type { RemakeExportEntry } from '../../../common/projects/remake-state.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { createStore, when } from '../../../common/store.ts'
import { accountScope, registerAccountReset } from '../../kit/account/account-resets.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { type SaveOutcome, Saver } from '../../kit/saving/saver.ts'
import type { SaveState } from '../../kit/saving/unsaved-work.tsx'
import { forgetUnsent, unsentSince } from '../../kit/saving/unsent-work.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { MemberProductionState } from '../../office/state/member-state.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { onDraftChange } from '../draft/production-stores.ts'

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
  /** The project was deleted, and the work stays on its desk without one. For desks that keep it elsewhere, too. */
  readonly withoutProject?: () => void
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
    request: UnderPassingToken & { readonly member: string; readonly jobId?: string },
  ) => Promise<NewProject | null>
  /** The desk with that project on it. */
  readonly withProject: (project: HeldProject) => Partial<Work>
}

export interface HeldProject {
  readonly projectId: string
  /** Under which the desk may save. */
  readonly t: string
}

type SavingContext = Pick<DeskContext, 'bridge' | 'timers' | 'member' | 'patch' | 'tokens' | 'runs'>

interface Place {
  readonly project: NewProject | null
  readonly log: ExportLog
  /** The run whose folder the project gets. */
  readonly jobId: string | null
  /** The work as its project has it already. */
  readonly stored?: JsonRecord | null
}

const nothingExported: ExportLog = { exports: [], exportError: null }
const exportsKept = 20

const desks = new Map<string, DeskWork>()
/** Work that its desk has let go of, as long as something of it waits. */
const leaving = new Set<DeskWork>()
/** How each member's work stands in their project; nothing where there is none yet. */
const saveStates = createStore<ReadonlyMap<string, SaveState>>(new Map())

registerAccountReset('remake-project-save', () => {
  for (const member of [...desks.keys()]) unregisterProjectSave(member)
  leaving.clear()
})

/** The work on a desk and the project that takes it, which may still have to be made, or be made anew. */
class DeskWork {
  readonly saver: Saver<JsonRecord>
  log: ExportLog
  project: NewProject | null
  readonly #context: SavingContext
  readonly #keeping: ProjectKeeping | RenewableKeeping
  readonly #member: string
  readonly #jobId: string | null
  readonly #account = accountScope()
  readonly #endMark: () => void
  #making: Promise<NewProject | null> | null = null
  /** The folder has taken the work before. One that never has may still do so, and another would be no better. */
  #isInFolder: boolean

  constructor(context: SavingContext, keeping: ProjectKeeping | RenewableKeeping, member: string, place: Place) {
    const { project, log, jobId, stored = null } = place
    this.#context = context
    this.#keeping = keeping
    this.#member = member
    this.#jobId = jobId
    this.#isInFolder = stored !== null
    this.project = project
    this.log = log
    this.saver = new Saver<JsonRecord>({
      timers: context.timers,
      what: `${activeStaff(member).name}의 작업`,
      stored,
      unsentAs: () => this.project?.projectId ?? null,
      work: () => this.#record(),
      send: (work) => this.#send(work),
    })
    const { state } = this.saver
    this.#endMark = state.subscribe(() => markSaved(member, state.get()))
  }

  /** The desk begins something else. Settles once all is stored, or never will be. */
  async letGo(): Promise<void> {
    const token = this.project?.openToken
    leaving.add(this)
    this.#endMark()
    await this.saver.letGo()
    leaving.delete(this)
    // The desk's own is closed by whoever holds it.
    if (this.project?.openToken !== token) closeProjectToken(this.#context.bridge, this.project?.openToken)
  }

  drop(): void {
    this.#endMark()
    this.saver.drop()
  }

  get #isOnDesk(): boolean {
    return desks.get(this.#member) === this
  }

  #record(): JsonRecord | null {
    const work = this.#context.member(this.#member)
    const record = () => this.#keeping.record(this.#member, work, this.log)
    // A project is made before there is anything to put into it.
    if (!this.project) return record() ?? {}
    // The desk may have begun something else while it still holds this project.
    return this.#keeping.projectOn(work) === this.project.projectId ? record() : null
  }

  async #send(work: JsonRecord): Promise<SaveOutcome> {
    const { bridge } = this.#context
    const project = this.project ?? (await this.#make())
    if (!project) return 'later'
    const t = project.openToken
    // Signed out, a run gets a folder that can't be saved into.
    if (!t) return null
    if (Object.keys(work).length === 0) {
      this.saver.changed()
      return null
    }
    const answer = await bridge.projectsPatchState({ t, patch: work })
    this.#isInFolder ||= answer.ok
    if (answer.ok) return 'stored'
    // Nothing of it concerns the next account, and nothing is made there.
    if (this.#account !== accountScope()) return 'never'
    const { reason, detail = '' } = answer
    const isGone = detail === 'deleted' || (detail === 'no_manifest' && this.#isInFolder)
    const isUsable = !isGone && (this.#isOnDesk || !unusable.includes(detail))
    // A drive that is away comes back.
    if (isUsable && (this.#isOnDesk || reason === 'refused' || reason === 'not_ready')) return 'later'
    const keeping = this.#keeping
    if (!isUsable && 'create' in keeping) return (await this.#make()) ? this.#send(work) : 'later'
    if (this.#isOnDesk) {
      if (!keeping.withoutProject) return 'later'
      keeping.withoutProject()
      this.#context.tokens.releaseProjectToken(this.#member)
      return 'never'
    }
    // Whoever deletes a project knows that its work goes with it.
    if (detail === 'deleted') return 'never'
    // The notice has promised to go when the work is stored.
    const text = `${activeStaff(this.#member).name}의 작업을 저장하지 못했어요 — 프로젝트 폴더가 없어졌거나 더는 쓸 수 없어요.`
    showToast({ kind: 'error', text, hold: true })
    return 'never'
  }

  /** Where no folder can be made now, on a full disk or while work folders are cleared, it is tried again. */
  #make(): Promise<NewProject | null> {
    const { bridge, patch, tokens, runs } = this.#context
    const keeping = this.#keeping
    const owner = this.#member
    const make = async () => {
      if (!('create' in keeping)) return null
      const request = { member: owner, ...(this.#jobId && { jobId: this.#jobId }) }
      const send = (run_token?: string) =>
        keeping.create(bridge, { ...request, ...(run_token && { run_token }) }).catch(() => null)
      // The next page that carries out the order goes on in the same one. Work that has left its desk has no order any more.
      const made = await (this.#isOnDesk ? runs.call({ owner, job: 'new_project', send }) : send())
      this.#making = null
      if (!made?.dir) return null
      if (!this.#isOnDesk && !leaving.has(this)) {
        closeProjectToken(bridge, made.openToken)
        return null
      }
      this.project = made
      this.#isInFolder = false
      const { projectId, openToken: t } = made
      if (!this.#isOnDesk || !projectId || !t) return made
      tokens.hold(this.#member, t)
      patch(this.#member, keeping.withProject({ projectId, t }))
      runs.noteProject(this.#member, projectId)
      return made
    }
    this.#making ??= make()
    return this.#making
  }
}

const unusable = ['corrupt', 'project_mismatch', 'newer_format', 'newer_schema', 'unknown_kind', 'member_gone']

function keepOnDesk(member: string, work: DeskWork): void {
  unregisterProjectSave(member)
  desks.set(member, work)
}

/** Has the member's work saved into a new project, as soon as there is one. Who is signed out works without. */
export function createProject(
  context: SavingContext,
  keeping: RenewableKeeping,
  member: string,
  jobId: string | null,
): void {
  context.tokens.expect(member)
  const work = new DeskWork(context, keeping, member, { project: null, log: nothingExported, jobId })
  keepOnDesk(member, work)
  void work.saver.save()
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
  const { jobId } = context.member(member)
  const project = { projectId, openToken: t }
  context.runs.noteProject(member, projectId)
  const work = new DeskWork(context, keeping, member, { project, log, jobId, stored })
  keepOnDesk(member, work)
  markSaved(member, stored === null ? 'saving' : 'saved')
  if (stored === null) work.saver.changed()
}

/** Ends the saving without a last save. */
function unregisterProjectSave(member: string): void {
  desks.get(member)?.drop()
  desks.delete(member)
  markSaved(member, null)
}

/** To be called after each change of what is saved; several within a second become one save. */
export function scheduleProjectSave(member: string): void {
  desks.get(member)?.saver.changed()
}

/**
 * The last save of work that the desk lets go of; the token may be closed once it has settled. Without a token the project
 * could not be made yet.
 */
export function saveBeforeClose(member: string, token: string | null): Promise<void> | null {
  const desk = desks.get(member)
  if (!desk || (desk.project?.openToken ?? null) !== token) return null
  desks.delete(member)
  const saving = desk.letGo()
  markSaved(member, null)
  return saving
}

/** Sends what still waits of a project that its desk has let go of. Tells whether all of it is stored. */
export async function settleProject(projectId: string): Promise<boolean> {
  const left = [...leaving].findLast(({ project }) => project?.projectId === projectId)
  return left?.saver.save() ?? true
}

/**
 * Puts into the project what was typed last, before the service process ended by force. Tells whether there was anything; then
 * it has to be opened again.
 */
export async function catchUpProject(bridge: Desktop, opened: OpenedProject): Promise<boolean> {
  const { projectId, openToken: t, mode, manifest } = opened
  const patch = unsentSince(projectId, Date.parse(String(manifest.updatedAt)))
  if (!isRecord(patch) || mode === 'view') return false
  const answer = await bridge.projectsPatchState({ t, patch }).catch(() => null)
  if (answer?.ok) forgetUnsent(projectId)
  return answer?.ok === true
}

/** Notes a finished export in the member's project. */
export function appendExportLog(member: string, entry: RemakeExportEntry): void {
  changeLog(member, ({ exports }) => {
    // A project that was opened while it ended has it already.
    const others = exports.filter(({ dest }) => dest !== entry.dest)
    return { exports: [...others, entry].slice(-exportsKept), exportError: null }
  })
}

export function setExportError(member: string, message: string): void {
  changeLog(member, (log) => ({ ...log, exportError: message || '내보내기에 실패했어요' }))
}

function changeLog(member: string, change: (log: ExportLog) => ExportLog): void {
  const desk = desks.get(member)
  if (!desk) return
  desk.log = change(desk.log)
  desk.saver.changed()
}

/** How the member's work stands in its project, but for what was typed within the last second; null without one. */
export function useSaveState(member: string): SaveState | null {
  return useStore(saveStates, (states) => states.get(member) ?? null)
}

/** Saves what the users of an office change in their scripts. Returns the function that ends it. */
export function saveScriptChanges(context: Pick<DeskContext, 'state'>): () => void {
  return onDraftChange((extract) => {
    for (const [member, work] of Object.entries(context.state().members)) {
      if (work.extract === extract) scheduleProjectSave(member)
    }
  })
}

/** Sends the member's work now instead of within a second, and settles once it lies in its project. */
export async function saveAtOnce(member: string): Promise<void> {
  // Until the answer is there, its state may still speak of the save before.
  await desks.get(member)?.saver.save()
  await when(saveStates, (states) => states.get(member) === 'saved')
}

/** Whether something of the member's work is in no project though it should be. */
export const isSaveRefused = (member: string): boolean => saveStates.get().get(member) === 'refused'

/** Hears when a member's work is saved, refused or let go of. Returns the function that ends it. */
export const onSaveState = saveStates.subscribe

/** For desks that keep their work somewhere else than in projects, too. */
export function markSaved(member: string, state: SaveState | null): void {
  if ((saveStates.get().get(member) ?? null) === state) return
  saveStates.update((states) => {
    const others = [...states].filter(([other]) => other !== member)
    return new Map(state ? [...others, [member, state]] : others)
  })
}
