import { basename, join, resolve } from 'node:path'
import type { ToastRecord } from '../../../common/app/toast.ts'
import { messageOf } from '../../../common/error-message.ts'
import { type JsonRecord, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { isProjectStatus, type ProjectStatus } from '../../../common/projects/project-manifest.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { SerialQueue } from '../../../common/races.ts'
import { type DeskMemberId, hasRecentProjects, memberKinds } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { jsonSizeLimits, readJsonFile } from '../../files/json-read.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { errorCode } from '../../files/patience.ts'
import type { SystemId } from '../../platform/platform.ts'
import { revisionOf } from '../manifest/manifest-file.ts'
import type { ManifestChange, ManifestPatch, ManifestStore } from '../manifest/manifest-store.ts'
import type { PromisedManifests } from '../manifest/promised-manifests.ts'
import type { ProjectPlaces } from '../recent/project-places.ts'
import { recentEntryFromManifest } from '../recent/recent-entry.ts'
import type { RecentIndexes } from '../recent/recent-index.ts'
import { recoverInterruptedScript } from './script-backup.ts'

export interface RecordParts {
  readonly system: SystemId
  readonly manifests: ManifestStore
  readonly promises: PromisedManifests
  readonly recent: Pick<RecentIndexes, 'findRecentEntry' | 'upsertRecentEntry'>
  readonly places: Pick<ProjectPlaces, 'locateProjectFolder'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
  readonly onChanged: (event: ProjectsChangedEvent) => void
  readonly showToast: (toast: ToastRecord) => void
}

/** A folder whose production is being recorded. The fields that change follow the production and feed the recent list. */
export interface RecordContext {
  readonly dir: string
  readonly dirKey: string
  readonly projectId: string
  readonly member: DeskMemberId
  readonly owner: string | null
  readonly rev: number
  /** Where the project stood when the record began. */
  readonly before: { readonly stage: string; readonly status: ProjectStatus }
  readonly manifest: JsonRecord
  title: string
  stage: string
  status: ProjectStatus
  videoId: string | null
}

const troubleToast: ToastRecord = {
  kind: 'info',
  text: '최근 프로젝트 정보를 저장하지 못하고 있어요 — 제작은 그대로 이어져요. OneDrive·백신이 폴더를 잡고 있으면 생길 수 있어요.',
  hold: true,
}
const troubleFailures = 3

/**
 * What every production record is made with. Records accompany a production and never fail it: what can't be written is
 * logged, and the production goes on.
 */
export class ProjectRecords {
  readonly #parts: RecordParts
  #toldOfTrouble = false

  constructor(parts: RecordParts) {
    this.#parts = parts
  }

  /**
   * Null when there is nothing to record: the member keeps no records, or the folder was never a project. "mismatch": the
   * folder is another member's project.
   */
  async loadRecordContext(
    dir: string,
    member: DeskMemberId,
    owner: string | null,
  ): Promise<RecordContext | 'mismatch' | 'io_error' | null> {
    if (!hasRecentProjects(memberKinds[member])) return null
    const { manifests, promises, system } = this.#parts
    const dirKey = canonicalPathKey(dir, system)
    const contextOf = (projectId: string, manifest: JsonRecord): RecordContext => {
      const stage = textOrNull(manifest.stage) ?? 'created'
      const status = isProjectStatus(manifest.status) ? manifest.status : 'stopped'
      const title = textOrNull(manifest.title) ?? ''
      const videoId = textOrNull(recordOf(recordOf(manifest.state).source).videoId)
      const before = { stage, status }
      const rev = revisionOf(manifest)
      return { dir, dirKey, projectId, member, owner, rev, before, manifest, title, stage, status, videoId }
    }

    const read = await manifests.readManifest(dirKey)
    if (read.kind === 'read') {
      const projectId = textOrNull(read.manifest.projectId)
      if (!projectId) return null
      if (read.manifest.member !== member) return 'mismatch'
      try {
        return contextOf(projectId, await recoverInterruptedScript(dirKey, read.manifest, manifests))
      } catch (error) {
        this.#log('[recent] 끊긴 집필의 대본 되돌리기 실패', { code: errorCode(error) })
        return 'io_error'
      }
    }
    const promised = promises.promised(dirKey)
    if (promised === null) return read.kind === 'unreadable' ? 'io_error' : null
    if (promised.member !== member) return 'mismatch'
    const { projectId } = promised
    if (read.kind !== 'unreadable') {
      const creation = await promises.createPromised(dirKey, promised)
      if (!creation.ok && creation.reason !== 'exists') {
        this.#log('[recent] 표식을 다시 못 만듦', { reason: creation.reason, code: creation.code })
      }
    }
    return contextOf(projectId, { projectId, status: 'new' })
  }

  /** The manifest as written, or null when the change was refused. */
  async patchRecord(context: RecordContext, label: string, change: ManifestChange): Promise<JsonRecord | null> {
    const { patch } = await this.#parts.promises.patchPromised(context.dirKey, change, context.projectId)
    this.reportRecordWrite(patch, label)
    return patch.ok ? patch.manifest : null
  }

  reportRecordWrite(patch: ManifestPatch, label: string): void {
    if (!patch.ok) {
      this.#log('[recent] 표식 쓰기 거절', { label, reason: patch.reason, path: patch.path })
      return
    }
    if (patch.write.ok) return
    const { code, failures } = patch.write
    this.#log('[recent] 표식 쓰기 실패 — 다시 써요', { label, code, failures })
    if (failures < troubleFailures || this.#toldOfTrouble) return
    this.#toldOfTrouble = true
    this.#parts.showToast(troubleToast)
  }

  /** Brings the project's entry in the recent list up to date. Only `force` adds a project that is not listed. */
  async refreshRecentEntry(context: RecordContext, { force }: { readonly force: boolean }): Promise<void> {
    const { recent, places, now, onChanged } = this.#parts
    const { owner, projectId, member, manifest, title, stage, status, videoId } = context
    if (owner === null) return
    if (!force && !(await recent.findRecentEntry(owner, projectId))) return
    const folder = resolve(context.dir)
    const loc = places.locateProjectFolder(folder)
    if (loc === null) return
    const current = { ...manifest, title, stage, status }
    const isoNow = new Date(now()).toISOString()
    const entry = recentEntryFromManifest(current, member, { loc, folder }, isoNow, { projectId, videoId })
    const result = await recent.upsertRecentEntry(owner, entry)
    if (result.ok) onChanged({ reason: 'updated', projectId })
    else this.#log('[recent] 색인 쓰기 실패', { code: result.code })
  }

  /** Runs a record's events one after the other. One that fails gives its fallback, and the next ones still run. */
  recordEventQueue(label: string): <T>(event: () => Promise<T>, fallback: T) => Promise<T> {
    const queue = new SerialQueue()
    return async (event, fallback) => {
      try {
        return await queue.run(event)
      } catch (error) {
        const message = messageOf(error)
        this.#log('[recent] 표식 사건 처리 실패', { label, message })
        return fallback
      }
    }
  }

  #log(message: string, data: JsonRecord): void {
    this.#parts.log.info('main', message, data)
  }
}

/** The title that the script gave the video, else the folder's name. */
export async function projectTitleOf(dir: string): Promise<string> {
  const packaging = await readProjectJson(dir, 'packaging.json')
  const title = textsOf(packaging.titles).find((text) => text.trim() !== '')
  const fallback = title ?? textOrNull((await readProjectJson(dir, 'meta.json')).title)
  return fallback?.trim() || basename(dir)
}

/** Empty for a file that is missing or can't be read. */
export async function readProjectJson(dir: string, name: string): Promise<JsonRecord> {
  const read = await readJsonFile(join(dir, name), { maxBytes: jsonSizeLimits.manifest })
  return read.kind === 'ok' ? read.value : {}
}
