/*
 * Makes the work folders of longform, issue, shopping and remake productions, and ties all but the
 * shopping ones to a project. The order is fixed: make a uniquely named folder, promise a manifest
 * under its canonical key, then issue an open token for that same key. Longform and remake also
 * try to write the manifest at once, while an issue leaves it to the first save. Without a
 * signed-in owner, issue and remake stop after the folder, whereas a longform still gets a project
 * id but no token.
 */
import { randomUUID } from 'node:crypto'
import { basename, join } from 'node:path'
import type { UnderPassingToken } from '../../../common/app/run-token.ts'
import { localTimeStamp } from '../../../common/local-time-stamps.ts'
import type { Timers } from '../../../common/races.ts'
import { type LongformHeroId, longformMemberOf, memberKinds } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import type { Call } from '../../operations.ts'
import type { SystemId } from '../../platform/platform.ts'
import type { PromisedManifests, PromisedProject } from '../manifest/promised-manifests.ts'
import type { OpenTokens } from '../opening/open-tokens.ts'
import { type RunLocks, runLockRefusalMessage } from '../running/run-locks.ts'
import { createUniqueWorkFolder, jobFolderName } from '../work-root/make-folder.ts'
import { isRunJobId, remakeMemberOf, runJobIdFor } from './run-job-id.ts'

/** A new project's folder. Who is signed out gets the folder alone: it is used, but never listed. */
export interface NewProjectFolder {
  readonly dir: string
  /**
   * Absent when no project was made. A longform has it even when nobody is signed in, and then
   * only openToken is missing.
   */
  readonly projectId?: string
  /** The screen's right to save into the project. */
  readonly openToken?: string
}

export interface NewProjectParts {
  readonly system: SystemId
  readonly timers: Timers
  readonly promises: PromisedManifests
  readonly tokens: Pick<OpenTokens, 'issueOpenToken'>
  readonly locks: Pick<RunLocks, 'isClearingWorkFolders'>
  readonly workspaceDir: () => string
  /**
   * Null when nobody is signed in. It is asked again at each use and never kept, because the
   * account can change between two steps.
   */
  readonly owner: () => string | null
  readonly log: Pick<Logger, 'info'>
}

/** Makes the folders in which new productions begin. */
export class NewProjects {
  readonly #parts: NewProjectParts

  constructor(parts: NewProjectParts) {
    this.#parts = parts
  }

  /** The folder of a new longform, with its manifest. Fails with a message for the user. */
  async newLongformProject(member: unknown): Promise<NewProjectFolder> {
    // Checked before anything touches the disk, so an unknown member leaves no empty folder
    // behind.
    const hero = longformMemberOf(member)
    if (hero === null) {
      throw new Error('새 작업 폴더를 만들 담당자를 알 수 없어요 — 앱을 껐다 켠 뒤 다시 맡겨 주세요.')
    }
    this.#refuseWhileClearing()
    // The stamp only counts seconds, so two projects begun in the same second ask for the same
    // name; createUniqueWorkFolder has to tell them apart.
    const dir = await this.#makeFolder(join('marlo', localTimeStamp(this.#date(), 'YYYYMMDD_HHMMSS')))
    const marked = await this.markNewProjectFolder(dir, hero)
    return { dir, projectId: marked.projectId, ...(marked.openToken !== null && { openToken: marked.openToken }) }
  }

  /** Makes a folder a project of the member. Its manifest follows with the first record when it can't be written now. */
  async markNewProjectFolder(
    dir: string,
    member: LongformHeroId,
  ): Promise<{ readonly projectId: string; readonly openToken: string | null }> {
    const project = { projectId: randomUUID(), member }
    const dirKey = this.#promise(dir, project)
    await this.#create(dirKey, project, '[recent] 새 프로젝트 표식을 못 만듦 — 다음 사건 때 다시')
    return { projectId: project.projectId, openToken: this.#openToken(dirKey, project) }
  }

  /** The manifest follows with the first save that is accepted. */
  async newIssueWorkFolder(jobId: unknown): Promise<NewProjectFolder> {
    this.#refuseWhileClearing()
    // A missing id is passed on as an empty text, not as the word "undefined".
    const dir = await this.#makeFolder(jobFolderName(String(jobId ?? '')))
    // From here on a signed-out user has a plain folder: no project id, no promise and no token.
    if (this.#parts.owner() === null) return { dir }
    const project = { projectId: randomUUID(), member: 'issuepd' } as const
    const openToken = this.#openToken(this.#promise(dir, project), project)
    return { dir, projectId: project.projectId, ...(openToken !== null && { openToken }) }
  }

  /**
   * Makes a folder and nothing else, whoever is signed in. No project is promised, so there is no
   * id or token to hand out.
   */
  async newShoppingWorkDir(jobId: unknown): Promise<{ readonly dir: string }> {
    this.#refuseWhileClearing()
    return { dir: await this.#makeFolder(jobFolderName(String(jobId ?? ''))) }
  }

  /**
   * Doesn't look at the clearing lock itself. The remakeNewProject operation does so first and
   * answers with an empty object, so another caller would have to check the lock too.
   */
  async newRemakeProject(member: unknown, jobId: unknown): Promise<NewProjectFolder & { readonly jobId: string }> {
    const remaker = remakeMemberOf(member)
    if (remaker === null) throw new Error('리메이크 담당자가 아니에요.')
    const dir = await this.#makeFolder(runJobIdFor(remaker, jobId, this.#date()))
    // An id that already has the member's stamped form is kept as it is, even if the folder had to
    // take another name. Otherwise the id is the folder's final name, so that a number added to
    // make it unique becomes part of the id.
    const runJobId = isRunJobId(remaker, jobId) ? jobId : basename(dir)
    if (this.#parts.owner() === null) return { dir, jobId: runJobId }
    const project = { projectId: randomUUID(), member: remaker, runJobId }
    const dirKey = this.#promise(dir, project)
    await this.#create(dirKey, project, '[recent] 리메이크 표식을 못 만듦 — 다음 저장 때 다시 만들어요')
    const openToken = this.#openToken(dirKey, project)
    return { dir, jobId: runJobId, projectId: project.projectId, ...(openToken !== null && { openToken }) }
  }

  #date(): Date {
    return new Date(this.#parts.timers.now())
  }

  #refuseWhileClearing(): void {
    if (this.#parts.locks.isClearingWorkFolders()) throw new Error(runLockRefusalMessage('clearing'))
  }

  #makeFolder(name: string): Promise<string> {
    return createUniqueWorkFolder(this.#parts.workspaceDir(), name, this.#parts.timers)
  }

  /**
   * The key is made once and handed back, so that promise, manifest and token all name the folder
   * in the same way.
   */
  #promise(dir: string, project: PromisedProject): string {
    const dirKey = canonicalPathKey(dir, this.#parts.system)
    this.#parts.promises.promise(dirKey, project)
    return dirKey
  }

  /**
   * A creation that isn't ok is logged and not thrown, so the caller still gets its folder and
   * project id. That is why the promise must be registered before this runs.
   */
  async #create(dirKey: string, project: PromisedProject, failureMessage: string): Promise<void> {
    const creation = await this.#parts.promises.createPromised(dirKey, project)
    if (creation.ok) return
    this.#parts.log.info('main', failureMessage, { reason: creation.reason, code: creation.code })
  }

  /** The account may have changed while the folder was made. */
  #openToken(dirKey: string, { projectId, member }: PromisedProject): string | null {
    const ownerKey = this.#parts.owner()
    if (ownerKey === null) return null
    // StateSaves turns away a token in view mode or of another kind than the desk's, so mode and
    // kind decide whether the screen can save at all.
    const project = { projectId, ownerKey, dirKey, mode: 'edit', kind: memberKinds[member], member } as const
    return this.#parts.tokens.issueOpenToken(project).t
  }
}

/**
 * Maps the screens' calls to NewProjects. The requests are read with ?. although their types
 * require them, so a call without one reaches the method's own handling of undefined.
 */
export function newProjectOperations(projects: NewProjects, locks: Pick<RunLocks, 'isClearingWorkFolders'>) {
  return {
    longformNewProject: (_call: Call, request: UnderPassingToken & { readonly member: string }) =>
      projects.newLongformProject(request?.member),
    issueNewProject: (_call: Call, request: UnderPassingToken & { readonly jobId: string }) =>
      projects.newIssueWorkFolder(request?.jobId),
    shoppingNewWorkDir: (_call: Call, request: UnderPassingToken & { readonly jobId: string }) =>
      projects.newShoppingWorkDir(request?.jobId),
    /** Returns nothing while work folders are cleared: the remake then runs without a project. */
    remakeNewProject: async (
      _call: Call,
      request: { readonly member: string; readonly jobId?: string },
    ): Promise<Partial<NewProjectFolder & { readonly jobId: string }>> =>
      locks.isClearingWorkFolders() ? {} : projects.newRemakeProject(request?.member, request?.jobId),
  }
}
