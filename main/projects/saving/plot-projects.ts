/*
 * Stores plot sessions as projects on the disk. A request is checked first and then waits its turn
 * in one queue. In its turn it tries to write into a project the owner already has, and makes a
 * new folder with its own manifest when none takes it. Either way the recent list is updated last,
 * and listeners hear of the change only if that worked. The queue matters because a repeated
 * request can then find the entry that the earlier one left.
 */
import { rmdir } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { isRecord, type JsonRecord, listOf, recordOf, trimmedText } from '../../../common/json-fields.ts'
import { localTimeStamp } from '../../../common/local-time-stamps.ts'
import { isProjectId } from '../../../common/projects/manifest-compat.ts'
import type { ProjectStatus } from '../../../common/projects/project-manifest.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { SerialQueue, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { errorCode } from '../../files/atomic-write.ts'
import { jsonShapeFailure, jsonSizeLimits } from '../../files/json-read.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { projectDataFolder } from '../manifest/manifest-file.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import { projectRefusalMessage } from '../opening/refusals.ts'
import type { ProjectPlaces } from '../recent/project-places.ts'
import { type RecentEntry, recentEntryFromManifest } from '../recent/recent-entry.ts'
import type { RecentIndexes } from '../recent/recent-index.ts'
import type { RunLocks } from '../running/run-locks.ts'
import { createUniqueWorkFolder } from '../work-root/make-folder.ts'

/**
 * The projectId is the one the session is now stored under. It can differ from the one sent,
 * because a session whose project can't take it moves to a new one.
 */
export type PlotSaveAnswer =
  { readonly ok: true; readonly projectId: string } | { readonly ok: false; readonly message: string }

export interface PlotProjectParts {
  readonly manifests: ManifestStore
  readonly locks: Pick<RunLocks, 'isClearingWorkFolders'>
  readonly recent: Pick<RecentIndexes, 'findRecentEntry' | 'upsertRecentEntry'>
  readonly places: ProjectPlaces
  readonly timers: Timers
  readonly owner: () => string | null
  readonly log: Pick<Logger, 'info'>
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

const messages = {
  bad: '작품 내용을 저장할 수 없는 모양이에요 — 앱을 다시 켠 뒤 시도해 주세요.',
  tooLarge: '작품 내용이 너무 커서 폴더에 저장하지 못했어요.',
  notWritten: '작품을 폴더에 저장하지 못했어요 — 잠시 뒤 다시 시도해요.',
  noWorkspace: '작업 폴더를 찾을 수 없어요 — 설정에서 작업 폴더를 확인해 주세요.',
} as const

/** How a system says that the drive or the linked folder below which a folder was to be made is gone. */
const missingPlaceCodes = ['ENOENT', 'ENOTDIR']

/** Leaves room in the manifest for its own fields. */
const snapshotBytesMax = jsonSizeLimits.manifest - 16 * 1024

/**
 * Turns the plot planner's finished sessions into projects. The screen keeps a session until this says ok, so every answer
 * but ok means that nothing was lost.
 */
export class PlotProjects {
  readonly #parts: PlotProjectParts
  /** A page that was loaded anew sends again what is still being written. */
  readonly #turns = new SerialQueue()

  constructor(parts: PlotProjectParts) {
    this.#parts = parts
  }

  /**
   * The key serves twice: as a second id to look for, and as the id of a new project when it is a
   * valid one. Sending the same key again therefore finds the project made the first time,
   * provided its recent entry was written.
   */
  async demotePlotProject(request: unknown): Promise<PlotSaveAnswer> {
    const { snapshot, projectId, key } = recordOf(request)
    // Read once, before the wait in the queue. The save stays with this owner even if the account
    // changes meanwhile.
    const owner = this.#parts.owner()
    if (owner === null) return refused(projectRefusalMessage('signed_out'))
    const state = checkPlotSnapshot(snapshot)
    if (typeof state === 'string') return refused(state === 'bad' ? messages.bad : messages.tooLarge)
    return this.#turns.run(async () => {
      for (const id of [projectId, key].filter(isProjectId)) {
        const entry = await this.#parts.recent.findRecentEntry(owner, id)
        // An entry of another kind is passed over, so an id that belongs to, say, an issue never
        // has its state replaced by a plot.
        const saved = entry?.kind === 'plotpd' ? await this.#savePlotIntoProject(owner, entry, state) : null
        // A refusal ends the search as well, since it is an object too. Only null leads on to the
        // next id or to a new folder.
        if (saved) return saved
      }
      return this.#saveAsNew(owner, state, isProjectId(key) ? { projectId: key } : {})
    })
  }

  /** Null when the project can't take the session any more; it then becomes a project of its own. */
  async #savePlotIntoProject(owner: string, entry: RecentEntry, state: JsonRecord): Promise<PlotSaveAnswer | null> {
    const { projectId } = entry
    const dirKey = canonicalPathKey(await this.#parts.places.findFolder(entry.loc))
    const facts = { title: plotTitleOf(state), ...plotStageOf(state) }
    // The state is replaced as a whole, not merged, so whatever the session no longer holds also
    // leaves the manifest. Other manifest fields stay.
    const patch = await this.#parts.manifests.patchProjectManifest(
      dirKey,
      (manifest) => ({ ...manifest, ...facts, state }),
      { projectId },
    )
    // Clearing and size are final, because a new folder would meet the same obstacle. For any
    // other reason null sends the session to a folder of its own.
    if (!patch.ok) {
      if (patch.reason === 'clearing') return refused(projectRefusalMessage('clearing'))
      if (patch.reason === 'too_large') return refused(messages.tooLarge)
      this.#log('[recent] Vessa 자기 폴더에 못 씀 — 새 폴더로', { reason: patch.reason })
      return null
    }
    // The manifest took the change but it didn't reach the disk. The screen is told no, so that it
    // keeps its session, and no second project is made.
    if (!patch.write.ok) {
      this.#log('[recent] Vessa 표식 쓰기 실패 — pending 유지', { code: patch.write.code })
      return refused(messages.notWritten)
    }
    // The folder has just been written to, so a mark that it was missing is taken back.
    await this.#writePlotEntry(owner, { ...entry, ...facts, updatedAt: this.#isoNow(), missingSince: null })
    return { ok: true, projectId }
  }

  /**
   * Only a clearing, the folder or the manifest's creation can refuse. Once the manifest exists it
   * holds the session, so trouble with the stage or the recent list is just logged and the answer
   * is still ok.
   */
  async #saveAsNew(owner: string, state: JsonRecord, known: { readonly projectId?: string }): Promise<PlotSaveAnswer> {
    const { manifests, locks, places, timers } = this.#parts
    // Looked at within the turn, since a clearing may have begun while the save was waiting.
    if (locks.isClearingWorkFolders()) return refused(projectRefusalMessage('clearing'))
    const plotFolderName = `plotpd_${localTimeStamp(new Date(timers.now()), 'YYYYMMDD_HHMMSS')}`
    let dir: string
    try {
      dir = await createUniqueWorkFolder(places.memberFolder('plotpd'), plotFolderName, timers)
    } catch (error) {
      const code = errorCode(error)
      this.#log('[recent] Vessa 폴더를 못 만듦', { code })
      // A place that is gone needs the user to check the settings; any other error is answered
      // with a request to wait.
      return refused(missingPlaceCodes.includes(code) ? messages.noWorkspace : messages.notWritten)
    }
    const dirKey = canonicalPathKey(dir)
    const facts = { ...known, title: plotTitleOf(state), state }
    const creation = await manifests.createProjectManifest(dirKey, 'plotpd', facts)
    if (!creation.ok) {
      this.#log('[recent] Vessa 표식을 못 만듦', { reason: creation.reason, code: creation.code })
      // The data folder lies inside dir, and rmdir can't remove a folder that still holds another,
      // so the inner one goes first.
      for (const folder of [join(dir, projectDataFolder), dir]) {
        await rmdir(folder).catch(() => {
          // Only empty folders go; one that stays does no harm.
        })
      }
      return refused(creation.reason === 'too_large' ? messages.tooLarge : messages.notWritten)
    }
    const { projectId } = creation.manifest
    const progress = plotStageOf(state)
    // Creation was given only the title and state, so stage and status follow here. The recent
    // entry below takes them from progress, even when this patch is refused.
    const staged = await manifests.patchProjectManifest(dirKey, (manifest) => ({ ...manifest, ...progress }), {
      projectId,
    })
    if (!staged.ok) this.#log('[recent] Vessa 단계 기록 실패', { reason: staged.reason })
    const folder = resolve(dir)
    // A folder that can't be located under a known root is listed by its absolute path instead of
    // being left out.
    const loc = places.locateProjectFolder(dir) ?? ({ root: 'abs', path: folder } as const)
    await this.#writePlotEntry(
      owner,
      recentEntryFromManifest({ ...creation.manifest, ...progress }, 'plotpd', { loc, folder }, this.#isoNow()),
    )
    return { ok: true, projectId }
  }

  async #writePlotEntry(owner: string, entry: RecentEntry): Promise<void> {
    const result = await this.#parts.recent.upsertRecentEntry(owner, entry)
    if (result.ok) this.#parts.onChanged({ reason: 'updated', projectId: entry.projectId })
    else this.#log('[recent] Vessa 색인 쓰기 실패', { code: result.code })
  }

  /**
   * In UTC, unlike the folder name, which carries local time.
   */
  #isoNow(): string {
    return new Date(this.#parts.timers.now()).toISOString()
  }

  #log(message: string, data: JsonRecord): void {
    this.#parts.log.info('main', message, data)
  }
}

function refused(message: string): PlotSaveAnswer {
  return { ok: false, message }
}

/**
 * A snapshot with any other v is refused as bad, whatever else it holds.
 */
const plotSnapshotVersion = 1

/** The session as a project keeps it, or what is wrong with it. */
function checkPlotSnapshot(snapshot: unknown): JsonRecord | 'bad' | 'too_large' {
  if (!isRecord(snapshot) || snapshot.v !== plotSnapshotVersion) return 'bad'
  // The request carries the project id beside the snapshot, so it isn't stored with the state. The
  // version stays in.
  const { projectId: _givenSeparately, ...state } = snapshot
  // It lies one level deeper in the manifest than it does here.
  if (jsonShapeFailure({ state })) return 'bad'
  // Counts UTF-8 bytes, not characters: a title of 10 Hangul syllables takes 30 bytes. A state of
  // exactly the maximum still passes.
  return Buffer.byteLength(JSON.stringify(state)) > snapshotBytesMax ? 'too_large' : state
}

/**
 * A plotFor with title "Dawn", year 2020 and episode 3 gives "Dawn (2020) 3화". An empty year or an
 * episode that isn't a number drops its part. The title falls back to the snapshot's own, but the
 * year doesn't once plotFor is a record.
 */
function plotTitleOf(snapshot: JsonRecord): string {
  const plotFor = isRecord(snapshot.plotFor) ? snapshot.plotFor : null
  const title = trimmedText(plotFor?.title) || trimmedText(snapshot.title) || '이름 없는 작품'
  const year = wordOf(plotFor ? plotFor.year : snapshot.year)
  const episode = plotFor?.episode
  return `${title}${year && ` (${year})`}${typeof episode === 'number' ? ` ${episode}화` : ''}`
}

/** Years come as texts, and as numbers from older screens. */
function wordOf(value: unknown): string {
  return typeof value === 'number' ? String(value) : trimmedText(value)
}

function plotStageOf(snapshot: JsonRecord): { readonly stage: string; readonly status: ProjectStatus } {
  const episodes = listOf(snapshot.episodes).filter(isRecord)
  // Must come before the check below, because every() is true for an empty list and a session
  // without episodes would count as done.
  if (episodes.length === 0) return { stage: trimmedText(snapshot.plot) ? 'plotted' : 'created', status: 'stopped' }
  const narrations = recordOf(snapshot.narrations)
  // Each episode needs a number and a narration record under it. With episodes 1 and 2 but a
  // narration for 1 alone, the project is planned and stopped.
  const isDone = episodes.every(({ no }) => typeof no === 'number' && isRecord(narrations[String(no)]))
  return { stage: 'planned', status: isDone ? 'done' : 'stopped' }
}
