import { join } from 'node:path'
import { accountScopeId } from '../../common/account/account-scope.ts'
import type { ToastRecord } from '../../common/app/toast.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import type { ProjectsChangedEvent } from '../../common/projects/recent-card.ts'
import { hasRecentProjects, memberKinds } from '../../common/staff/member-kinds.ts'
import type { Core } from '../app-core/core.ts'
import type { JsonStore } from '../files/json-store.ts'
import { createOpenPathGate } from '../files/open-path.ts'
import type { Call } from '../operations.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import { ManifestStore } from './manifest/manifest-store.ts'
import { PromisedManifests } from './manifest/promised-manifests.ts'
import { adoptionOperations } from './opening/adopt-folder.ts'
import { listedProjectOperations, type RevealAnswer } from './opening/listed-projects.ts'
import { OpenTokens } from './opening/open-tokens.ts'
import { projectRefusalMessage } from './opening/refusals.ts'
import { followAccountOwner } from './recent/account-owner.ts'
import { prepareClearedFolderPurge } from './recent/cleared-folder-purge.ts'
import { RecentFolderCheck } from './recent/folder-check.ts'
import { ProjectPlaces } from './recent/project-places.ts'
import { RecentIndexes } from './recent/recent-index.ts'
import { type InstalledDraft, noteDraftInstalled } from './records/installed-draft.ts'
import { beginLongformRunRecord, type LongformRunRequest } from './records/longform-run-record.ts'
import { LongformWriteRecord, type LongformWriteRequest } from './records/longform-write-record.ts'
import { MovieReviews } from './records/movie-review-record.ts'
import { ProjectRecords } from './records/project-records.ts'
import { createRecordTexts } from './records/record-text.ts'
import { beginRemakeExportRecord } from './records/remake-export-record.ts'
import { RunLocks } from './running/run-locks.ts'
import { createRemakeSave, issueSave } from './saving/desk-saves.ts'
import { NewProjects, newProjectOperations } from './saving/new-projects.ts'
import { PlotProjects } from './saving/plot-projects.ts'
import { StateSaves } from './saving/state-saves.ts'
import { registryWriter } from './work-root/registry-roots.ts'
import { WorkFolders } from './work-root/work-folders.ts'
import { workRootOperations } from './work-root/work-root-choice.ts'
import { WorkRootStore } from './work-root/work-root-store.ts'

export interface ProjectsParts {
  readonly json: JsonStore
  readonly runs: Pick<RunTokens, 'cancel'>
  /** A heavy job of the runner is in flight. */
  readonly hasHeavyJobs: () => boolean
  /** Ends the longform script that is being written. False when there is none, or it is ending already. */
  readonly abortScriptWrite: () => boolean
  /** Folders of the source library's files: they may be shown even on a network drive. */
  readonly libraryFolders: () => readonly string[]
}

export interface PlotFiling {
  readonly snapshot: JsonRecord
  readonly projectId?: string
  /** Names the filing: sent again because the answer was lost, it makes no second project. */
  readonly key?: string
  /** Whose work it is; whoever is signed in where it isn't said. */
  readonly account?: string
}

export type Projects = ReturnType<typeof createProjects>

/**
 * Where creators' work lives: the work root, each project's folder and manifest, and every account's list of recent
 * projects. Returns the page's operations and the services that other areas use.
 */
export function createProjects(
  core: Pick<Core, 'platform' | 'log' | 'page'> & {
    readonly account: Pick<Core['account'], 'session' | 'onChange'>
    readonly runner: Pick<Core['runner'], 'call'>
  },
  parts: ProjectsParts,
) {
  const { platform, log, page, runner } = core
  const { timers } = platform
  const system = platform.system.id
  const { json } = parts
  const now = () => timers.now()
  const onChanged = (event: ProjectsChangedEvent) => page.send('onProjectsChanged', event)
  const owner = followAccountOwner(core.account, timers)
  const deviceId = () => core.account.session().device_id

  const { documents, documentsGuessed } = platform.system.folders
  if (documentsGuessed) {
    log.info('main', '[storage] documents 경로를 못 얻어 홈/Documents 로 떨어짐', { fallback: documents })
  }
  const workRoots = new WorkRootStore({ platform, log, writeRegistry: registryWriter(platform.system) })
  const workFolders = new WorkFolders({ platform, log, roots: workRoots })
  const manifests = new ManifestStore({ system: platform.system, json, now })
  const promises = new PromisedManifests(manifests)
  const locks = new RunLocks({ manifests, now })
  const tokens = new OpenTokens()
  const places = new ProjectPlaces({ system, folders: workFolders, roots: workRoots })
  const recentFolder = join(platform.system.folders.userData, 'recent-projects')
  const showToast = (toast: ToastRecord) => page.send('onToast', toast)
  const recent = new RecentIndexes({ system, folder: recentFolder, json, places, log, now, onChanged, showToast })
  const folderCheck = new RecentFolderCheck({ system, timers, places })

  /** What nearly every module of the area is made with. */
  const shared = {
    platform,
    system,
    timers,
    now,
    log,
    owner,
    deviceId,
    onChanged,
    manifests,
    promises,
    locks,
    tokens,
    places,
    recent,
    folderCheck,
  }
  const texts = createRecordTexts(platform.system)
  const records = new ProjectRecords({ ...shared, showToast })
  const recordParts = { ...shared, records, texts }
  const newProjects = new NewProjects({ ...shared, workspaceDir: () => workFolders.workspaceDir() })
  const plotProjects = new PlotProjects(shared)
  const stateSaves = new StateSaves({ ...shared, scrub: texts.scrubRecordText })
  const remakeSave = createRemakeSave()

  /** Work is under way that a clean-up or a move of the work root would tear apart. */
  const isStorageBusy = () =>
    parts.hasHeavyJobs() ||
    locks.isScriptBeingWritten() ||
    locks.countProjectLocks((lock) => hasRecentProjects(memberKinds[lock.member])) > 0

  const gateOpenPath = createOpenPathGate({
    platform,
    uncRoots: () => [...parts.libraryFolders(), ...workRoots.knownRoots()],
  })
  const revealPath = async (path: string): Promise<RevealAnswer> => {
    const gate = await gateOpenPath(path, 'reveal')
    if (!gate.ok) return gate
    await platform.shell.showItemInFolder(path)
    return { ok: true }
  }

  const operations = {
    ...workRootOperations({
      platform,
      log,
      roots: workRoots,
      folders: workFolders,
      isBusy: () => isStorageBusy() || locks.isClearingWorkFolders(),
    }),
    getDefaultWorkDir: (_call: Call, job: string) => workFolders.getDefaultWorkDir(String(job)),
    ...listedProjectOperations({
      ...shared,
      runner,
      runs: parts.runs,
      revealPath,
      abortScriptWrite: parts.abortScriptWrite,
    }),
    ...adoptionOperations(shared),
    ...newProjectOperations(newProjects, locks),
    projectsPatchState: (_call: Call, request: { readonly t: string; readonly patch: JsonRecord }) => {
      const patch = recordOf(request?.patch)
      return stateSaves.patchState(patch.kind === 'remake' ? remakeSave : issueSave, request?.t, patch)
    },
    plotpdDemote: async (_call: Call, { account, ...request }: PlotFiling) => {
      // The page may not have heard yet that somebody else is signed in.
      const isOthers = account !== undefined && account !== accountScopeId(core.account.session())
      if (isOthers) return { ok: false, message: projectRefusalMessage('signed_out') } as const
      return plotProjects.demotePlotProject(request)
    },
  }

  return {
    operations,
    /** Start-up step: settles once the work root of this run is known. */
    checkWorkRoot: () => workRoots.init(),

    workRoots,
    workFolders,
    manifests,
    locks,
    tokens,
    places,
    recent,
    recentFolder,
    folderCheck,
    owner,
    deviceId,
    onChanged,
    isStorageBusy,
    /** Before a clear of work folders; returns the step to run after it. */
    prepareClearedFolderPurge: (targets: readonly string[]) =>
      prepareClearedFolderPurge(targets, { ...shared, folder: recentFolder, indexes: recent, check: folderCheck }),

    savesSettled: () => stateSaves.settled(),

    /** Records of productions, for the areas that run them. */
    records: {
      beginLongformWrite: (request: LongformWriteRequest) => new LongformWriteRecord(request, recordParts),
      beginLongformRun: (request: LongformRunRequest) => beginLongformRunRecord(request, recordParts),
      beginRemakeExport: (t: unknown) => beginRemakeExportRecord(t, recordParts),
      noteDraftInstalled: (draft: InstalledDraft) => noteDraftInstalled(draft, recordParts),
      movieReviews: new MovieReviews(shared),
    },
  }
}
