import { join } from 'node:path'
import type { ToastRecord } from '../../../common/app/toast.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { pathLastPart } from '../../../common/path-parts.ts'
import type { ProjectsChangedEvent, RecentCheck } from '../../../common/projects/recent-card.ts'
import { KeyedSingleFlight } from '../../../common/races.ts'
import { type DeskMemberId, hasRecentProjects } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { ensureDir, errorCode } from '../../files/atomic-write.ts'
import { jsonSizeLimits, readJsonFile } from '../../files/json-read.ts'
import type { JsonStore, JsonWriteFailure, JsonWriteResult } from '../../files/json-store.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { readPatiently } from '../../files/patience.ts'
import type { SystemId } from '../../platform/platform.ts'
import { isAccountKey } from './account-key.ts'
import type { ProjectPlaces } from './project-places.ts'
import {
  activityTime,
  newestFirst,
  normalizeRecentEntry,
  type RecentEntry,
  type RecentLocation,
  timeOf,
} from './recent-entry.ts'
import {
  indexFileName,
  type RecentIndexContent,
  readIndexContent,
  recentIndexDocument,
  rescuedEntries,
} from './recent-index-file.ts'

export type RecentWriteRefusal = 'signed_out' | 'bad_entry' | 'disabled' | 'unreadable' | 'locked'

/** One account's index as everybody in the process sees it. Its entries are replaced, never changed. */
export interface RecentIndex {
  readonly accountKey: string
  rev: number
  entries: readonly RecentEntry[]
  readonly lock: RecentIndexContent['lock']
  quarantine: boolean
}

export interface RecentIndexParts {
  readonly system: SystemId
  /** The folder that holds the indexes of all accounts. */
  readonly folder: string
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly places: Pick<ProjectPlaces, 'resolveRecentLocation'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
  readonly onChanged: (event: ProjectsChangedEvent) => void
  readonly showToast: (toast: ToastRecord) => void
}

const memberEntriesMax = 6

/**
 * The projects that each account made or opened on this computer. Every operation takes the account key first; without a
 * valid one it answers as for somebody who is signed out.
 */
export class RecentIndexes {
  readonly #parts: RecentIndexParts
  readonly #indexes = new Map<string, RecentIndex>()
  readonly #reads = new KeyedSingleFlight<RecentIndex | null>()
  /** The last state in which each project's folder was seen, for the log. */
  readonly lastChecks = new Map<string, RecentCheck>()

  constructor(parts: RecentIndexParts) {
    this.#parts = parts
  }

  /** The one index of the account in this process, or null when its file can't be read now. */
  async readRecentIndex(accountKey: string): Promise<RecentIndex | null> {
    if (!isAccountKey(accountKey)) return null
    return this.#indexes.get(accountKey) ?? this.#reads.run(accountKey, () => this.#readFirst(accountKey))
  }

  /** Adds the project at the front, or puts the new entry in place of its old one. */
  async upsertRecentEntry(accountKey: string | null, value: RecentEntry): Promise<JsonWriteResult> {
    if (!isAccountKey(accountKey)) return refused('signed_out')
    const entry = normalizeRecentEntry(value)
    if (entry === null) return refused('bad_entry')
    if (!hasRecentProjects(entry.kind)) return refused('disabled')
    const index = await this.readRecentIndex(accountKey)
    if (index === null) return refused('unreadable')
    if (index.lock !== 'none') return refused('locked')

    const known = index.entries.find(({ projectId }) => projectId === entry.projectId)
    const added = { ...entry, lastOpenedAt: laterTime(entry.lastOpenedAt, known?.lastOpenedAt ?? null) }
    const others = index.entries.filter((other) => other !== known)
    const dropped = surplusEntries(added, others)
    index.entries = [added, ...others.filter((other) => !dropped.includes(other))]
    const result = await this.writeRecentIndex(index)

    const { projectId, member, stage, origin } = entry
    if (result.ok && !known) {
      const facts = { projectId, member, stage, where: placeForLog(entry.loc), origin: origin?.type ?? null }
      this.#log('[recent] 목록에 올림', facts)
    }
    if (dropped.length > 0) {
      this.#log('[recent] 담당자 상한으로 뺌', { member, dropped: dropped.map((other) => other.projectId) })
    }
    return result
  }

  /** Takes the project off the list. Its folder stays. */
  async forgetRecentEntry(accountKey: string | null, projectId: string): Promise<JsonWriteResult> {
    if (!isAccountKey(accountKey)) return refused('signed_out')
    const index = await this.readRecentIndex(accountKey)
    if (index === null) return refused('unreadable')
    if (index.lock !== 'none') return refused('locked')
    const entry = index.entries.find((other) => other.projectId === projectId)
    if (!entry) return { ok: true }
    index.entries = index.entries.filter((other) => other !== entry)
    const result = await this.writeRecentIndex(index)
    const { member, stage, loc } = entry
    const lastCheck = this.lastChecks.get(projectId) ?? null
    this.#log('[recent] 목록에서 뺌', { projectId, member, stage, where: placeForLog(loc), lastCheck, ok: result.ok })
    this.#parts.onChanged({ reason: 'forget', projectId })
    return result
  }

  /** Notes that the project was opened; the file learns of it with its next write. */
  async touchRecentEntry(
    accountKey: string | null,
    projectId: string,
    news: Partial<Pick<RecentEntry, 'stage' | 'status'>> = {},
  ): Promise<boolean> {
    const index = await this.#readable(accountKey)
    if (!index?.entries.some((entry) => entry.projectId === projectId)) return false
    this.updateInMemory(index, projectId, { ...news, lastOpenedAt: new Date(this.#parts.now()).toISOString() })
    return true
  }

  /** Changes an entry without writing: for what need not survive by itself. */
  updateInMemory(index: RecentIndex, projectId: string, changes: Partial<RecentEntry>): void {
    index.entries = index.entries.map((entry) => (entry.projectId === projectId ? { ...entry, ...changes } : entry))
  }

  async findRecentEntry(accountKey: string | null, projectId: unknown): Promise<RecentEntry | null> {
    return (await this.#enabledEntries(accountKey)).find((entry) => entry.projectId === projectId) ?? null
  }

  /** Earlier projects of the member from the same video, newest first. Fails when the list can't be read. */
  async findRecentByVideo(
    accountKey: string | null,
    member: DeskMemberId,
    videoId: string,
  ): Promise<readonly Pick<RecentEntry, 'projectId' | 'title' | 'updatedAt' | 'stage' | 'status'>[]> {
    if (videoId === '' || !isAccountKey(accountKey)) return []
    if ((await this.#readable(accountKey)) === null) throw new Error('최근 프로젝트 목록을 읽지 못했어요.')
    const entries = await this.#enabledEntries(accountKey)
    const made = newestFirst(entries.filter((entry) => entry.member === member && entry.videoId === videoId))
    return made.map(({ projectId, title, updatedAt, stage, status }) => ({
      projectId,
      title,
      updatedAt,
      stage,
      status,
    }))
  }

  /** The newest project that this bundle has become. */
  async findImportedByBundle(
    accountKey: string | null,
    bundleId: string,
  ): Promise<Pick<RecentEntry, 'projectId' | 'title'> | null> {
    const entries = await this.#enabledEntries(accountKey)
    const imported = entries.filter(({ origin }) => origin?.type === 'imported' && origin.bundleId === bundleId)
    const [newest] = newestFirst(imported)
    return newest ? { projectId: newest.projectId, title: newest.title } : null
  }

  async isImportedProjectFolder(accountKey: string | null, folder: string): Promise<boolean> {
    const { system, places } = this.#parts
    const index = await this.#readable(accountKey)
    const key = canonicalPathKey(folder, system)
    const isFolder = (path: string) => canonicalPathKey(path, system) === key
    return (index?.entries ?? []).some(
      ({ origin, loc, absHint }) =>
        origin?.type === 'imported' &&
        (isFolder(places.resolveRecentLocation(loc)) || (absHint !== null && isFolder(absHint))),
    )
  }

  async writeRecentIndex(index: RecentIndex): Promise<JsonWriteResult> {
    if (index.lock !== 'none') return refused('locked')
    const { folder, json } = this.#parts
    index.rev += 1
    const quarantineExisting = index.quarantine
    index.quarantine = false
    try {
      await ensureDir(folder)
    } catch (error) {
      index.quarantine = quarantineExisting
      return { ok: false, code: errorCode(error), willRetry: false, failures: 0 }
    }
    const path = join(folder, indexFileName(index.accountKey))
    const content = (): JsonRecord => recentIndexDocument(index)
    const result = await json.writeJsonFile(path, content, { maxBytes: jsonSizeLimits.index, quarantineExisting })
    // A write that is tried again takes the damaged file aside by itself.
    if (!result.ok && !result.willRetry) index.quarantine = quarantineExisting
    return result
  }

  async #readable(accountKey: string | null): Promise<RecentIndex | null> {
    const index = isAccountKey(accountKey) ? await this.readRecentIndex(accountKey) : null
    return index?.lock === 'newer' ? null : index
  }

  async #enabledEntries(accountKey: string | null): Promise<readonly RecentEntry[]> {
    const index = await this.#readable(accountKey)
    return (index?.entries ?? []).filter((entry) => hasRecentProjects(entry.kind))
  }

  async #readFirst(accountKey: string): Promise<RecentIndex | null> {
    const file = indexFileName(accountKey)
    const read = await readJsonFile(join(this.#parts.folder, file), { maxBytes: jsonSizeLimits.index })
    const content = readIndexContent(read)
    if (content === null) {
      this.#log('[recent] 색인을 못 읽음', { file, code: read.kind === 'io_error' ? read.code : null })
      return null
    }
    const index: RecentIndex = { accountKey, ...content }
    // Whoever asks meanwhile waits: an entry added to a list without the others would take their place.
    if (read.kind === 'parse_error' && index.quarantine) await this.#rescue(index, file)
    this.#indexes.set(accountKey, index)
    const members = Object.fromEntries(
      Map.groupBy(index.entries, (entry) => entry.member)
        .entries()
        .map(([member, entries]) => [member, entries.length]),
    )
    const { entries, lock, quarantine } = index
    this.#log('[recent] 색인 읽음', { read: read.kind, entries: entries.length, members, lock, quarantine })
    return index
  }

  /** Puts a damaged list in order again, and tells what became of it. */
  async #rescue(index: RecentIndex, file: string): Promise<void> {
    const damaged = await readPatiently(join(this.#parts.folder, file), 'utf8').catch(() => '')
    index.entries = rescuedEntries(damaged, index.entries)
    await this.writeRecentIndex(index)
    const text = `최근 프로젝트 목록(${file})이 깨져 있어 읽히는 것만 남겼어요. 영상은 작업 폴더에 그대로 있어요.`
    this.#parts.showToast({ kind: 'info', text, hold: true })
  }

  #log(message: string, data: JsonRecord): void {
    this.#parts.log.info('main', message, data)
  }
}

function refused(code: RecentWriteRefusal): JsonWriteFailure {
  return { ok: false, code, willRetry: false, failures: 0 }
}

function laterTime(one: string | null, other: string | null): string | null {
  const [time, otherTime] = [timeOf(one), timeOf(other)]
  return otherTime !== null && (time === null || otherTime > time) ? other : one
}

/** The member's oldest entries, which have to give way to a new one. Entries without a known time stay. */
function surplusEntries(added: RecentEntry, others: readonly RecentEntry[]): readonly RecentEntry[] {
  const ofMember = others.filter((entry) => entry.member === added.member)
  const surplus = ofMember.length + 1 - memberEntriesMax
  if (surplus <= 0) return []
  return newestFirst(ofMember.filter((entry) => activityTime(entry) !== null)).slice(-surplus)
}

/** Full paths can name people; the log gets only what tells projects apart. */
export function placeForLog(loc: RecentLocation): string {
  return loc.root === 'workspace' ? loc.rel : `abs:${pathLastPart(loc.path) ?? ''}`
}
