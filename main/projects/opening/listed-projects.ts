import type { JsonRecord } from '../../../common/json-fields.ts'
import type { RecentCard } from '../../../common/projects/recent-card.ts'
import type { RunningInfo } from '../../../common/projects/running-info.ts'
import { normalizeMemberId } from '../../../common/staff/member-kinds.ts'
import type { Logger, Runner } from '../../app-core/core.ts'
import { findPathKey } from '../../files/local-paths.ts'
import type { Call } from '../../operations.ts'
import type { RunTokens } from '../../runner/run-tokens.ts'
import { listRecentCards } from '../recent/recent-cards.ts'
import type { RecentEntry } from '../recent/recent-entry.ts'
import { type OpenParts, openProject } from './open-project.ts'
import { projectRefusalMessage } from './refusals.ts'

export interface ListedProjectParts extends OpenParts {
  readonly runner: Pick<Runner, 'call'>
  readonly runs: Pick<RunTokens, 'cancel'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
  /** Shows the folder in the system's file manager, unless the path may not be opened. */
  readonly revealPath: (path: string) => Promise<RevealAnswer>
  /** Ends the longform script that is being written. False when there is none, or it is ending already. */
  readonly abortScriptWrite: () => boolean
}

export type RevealAnswer = { readonly ok: true } | { readonly ok: false; readonly reason: string }

interface LocatedProject {
  readonly entry: RecentEntry
  readonly dirKey: string
  /** Null when the folder holds no manifest of this project. */
  readonly manifest: JsonRecord | null
}

type ProjectRequest = { readonly projectId: string }

/** What the panel of recent projects asks for. A missing request counts as an empty one. */
export function listedProjectOperations(parts: ListedProjectParts) {
  const { recent, places, manifests, locks, tokens, owner } = parts

  const locateProjectForService = async (projectId: unknown): Promise<LocatedProject | null> => {
    const entry = await recent.findRecentEntry(owner(), projectId)
    if (entry === null) return null
    const dirKey = await findPathKey(await places.findFolder(entry.loc), parts.system)
    const read = await manifests.readManifest(dirKey)
    const isThisProject = read.kind === 'read' && read.manifest.projectId === entry.projectId
    return { entry, dirKey, manifest: isThisProject ? read.manifest : null }
  }

  return {
    projectsOpen: (_call: Call, request: ProjectRequest) => openProject(request?.projectId, parts),

    projectsClose: (_call: Call, request: { readonly t: string }): void => tokens.closeProject(request?.t),

    projectsList: async (
      _call: Call,
      request: { readonly tab: string },
    ): Promise<{ readonly cards: readonly RecentCard[] }> => {
      const tab: unknown = request?.tab
      const cardParts = { ...parts, indexes: recent, check: parts.folderCheck }
      return { cards: typeof tab === 'string' && tab !== '' ? await listRecentCards(tab, cardParts) : [] }
    },

    projectsAttach: async (_call: Call, request: ProjectRequest): Promise<{ readonly running: RunningInfo | null }> => {
      const project = await locateProjectForService(request?.projectId)
      if (project === null) return { running: null }
      const { dirKey, manifest, entry } = project
      return { running: locks.projectRunningInfo(dirKey, manifest, entry.member, entry.projectId) }
    },

    projectsStop: async (_call: Call, request: ProjectRequest): Promise<{ readonly requested: boolean }> => {
      const project = await locateProjectForService(request?.projectId)
      if (project === null) return { requested: false }
      const lock = locks.currentProjectLock(project.dirKey)
      if (lock) {
        // Bundles are stopped where they were started.
        if (lock.op !== 'execute') return { requested: false }
        // What still waits for the runner ends by its mark alone.
        parts.runs.cancel(lock.runToken)
        await parts.runner.call('runner.cancel', { target_run_token: lock.runToken }).catch(() => {
          // The run then ends by itself, and its lock with it.
        })
        parts.log.info('main', '[projects] 멈추기', { op: lock.op, member: lock.member })
        return { requested: true }
      }
      const isWriting = locks.isScriptWriteRunning(project.manifest, project.entry.member)
      return { requested: isWriting && parts.abortScriptWrite() }
    },

    projectsForget: async (_call: Call, request: ProjectRequest): Promise<{ readonly ok: boolean }> => {
      const ownerKey = owner()
      const entry = await recent.findRecentEntry(ownerKey, request?.projectId)
      if (entry === null) return { ok: false }
      return { ok: (await recent.forgetRecentEntry(ownerKey, entry.projectId)).ok }
    },

    projectsReveal: async (
      _call: Call,
      request: ProjectRequest,
    ): Promise<{ readonly ok: true } | { readonly ok: false; readonly message: string }> => {
      const entry = await recent.findRecentEntry(owner(), request?.projectId)
      if (entry === null) return { ok: false, message: projectRefusalMessage('gone') }
      const answer = await parts.revealPath(await places.findFolder(entry.loc))
      return answer.ok ? answer : { ok: false, message: answer.reason }
    },

    projectsFindByVideo: async (_call: Call, request: { readonly member: string; readonly videoId: string }) => {
      const member = normalizeMemberId(request?.member)
      const videoId: unknown = request?.videoId
      if (member === null || typeof videoId !== 'string' || videoId.length > 64) return []
      return recent.findRecentByVideo(owner(), member, videoId)
    },
  }
}
