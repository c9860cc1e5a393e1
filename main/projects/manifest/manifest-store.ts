import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { wholeNumberOrNull } from '../../../common/json-shape.ts'
import { kindMinReader, kindSchema, manifestMigrations } from '../../../common/projects/kind-versions.ts'
import { defaultLongformState } from '../../../common/projects/longform-state.ts'
import {
  type CompatRefusal,
  checkManifestCompat,
  manifestFormat,
  type UsableManifest,
} from '../../../common/projects/manifest-compat.ts'
import {
  type ProjectLedger,
  type ProjectManifest,
  type ProjectOrigin,
  sanitizeTitle,
} from '../../../common/projects/project-manifest.ts'
import { KeyedQueue } from '../../../common/races.ts'
import {
  type DeskMemberId,
  isLongformKind,
  memberKinds,
  normalizeMemberId,
  type ProjectKind,
} from '../../../common/staff/member-kinds.ts'
import { ensureDir, errorCode } from '../../files/atomic-write.ts'
import { lookForFolder } from '../../files/file-presence.ts'
import { jsonShapeFailure, jsonSizeLimits } from '../../files/json-read.ts'
import type { JsonStore, JsonWriteResult } from '../../files/json-store.ts'
import { isPathInside } from '../../files/local-paths.ts'
import type { SystemFacts } from '../../platform/platform.ts'
import { forbiddenChange } from './manifest-changes.ts'
import {
  createManifestFile,
  type ManifestRead,
  manifestMark,
  manifestPath,
  manifestRevFloor,
  projectDataFolder,
  readManifestFile,
  revisionOf,
} from './manifest-file.ts'
import { migrateManifest } from './manifest-migrations.ts'

export interface ManifestStoreParts {
  readonly system: Pick<SystemFacts, 'id' | 'arch' | 'version' | 'packaged'>
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly now: () => number
}

export interface NewManifest {
  readonly projectId?: string
  readonly title?: string
  readonly ledger?: Partial<ProjectLedger>
  readonly origin?: ProjectOrigin
  readonly state?: JsonRecord
}

export type ManifestCreation =
  | { readonly ok: true; readonly dirKey: string; readonly manifest: ProjectManifest }
  | {
      readonly ok: false
      readonly reason: 'bad_member' | 'clearing' | 'too_large' | 'exists' | 'unreadable'
      readonly code?: string
    }

/** `write` tells whether the file is on the disk already; a failed write goes on in the background. */
export interface ManifestWritten {
  readonly ok: true
  readonly rev: number
  readonly manifest: JsonRecord
  readonly write: JsonWriteResult
}

export type ManifestLoadFailure = 'unreadable' | 'no_manifest' | 'corrupt'

type OpenRefusal = ManifestLoadFailure | CompatRefusal | 'clearing' | 'no_folder' | 'project_mismatch' | 'read_only'
type WriteRefusal = 'too_large' | 'no_folder' | 'bad_patch'

export type PatchRefusal = OpenRefusal | WriteRefusal | 'unknown_path'

export type ManifestPatch =
  ManifestWritten | { readonly ok: false; readonly reason: PatchRefusal; readonly path?: string }

/** Returns the changed manifest; the given one stays as it is. */
export type ManifestChange = (manifest: JsonRecord) => JsonRecord

interface ManifestCacheEntry {
  raw: JsonRecord
  /** Highest revision known for the folder. */
  revFloor: number
  /** The file on the disk is damaged and `raw` was recovered; the next write sets it aside. */
  quarantine: boolean
  /** The mark of the file that holds `raw`; null while there may be none. */
  mark: string | null
}

/**
 * The manifests of all project folders. Folders are named by their canonical keys. Each manifest is read once and then
 * kept, until somebody else puts another file in its place: users restore copies and rename folders, and sync programs
 * bring the work of another computer. Changes to one folder happen one after the other, each building on the one before
 * even while that is still being written. Manifests are never changed in place.
 */
export class ManifestStore {
  /** Tells this run of the process from earlier ones that left work marked as running. */
  readonly currentBootId: string = randomUUID()
  readonly #parts: ManifestStoreParts
  readonly #cache = new Map<string, ManifestCacheEntry>()
  readonly #folderQueue = new KeyedQueue()
  readonly #clearing = new Map<symbol, string>()

  constructor(parts: ManifestStoreParts) {
    this.#parts = parts
  }

  async createProjectManifest(dirKey: string, member: string, options: NewManifest = {}): Promise<ManifestCreation> {
    const known = normalizeMemberId(member)
    if (known === null) return { ok: false, reason: 'bad_member' }
    return this.#folderQueue.run(dirKey, async () => {
      if (this.isFolderClearing(dirKey)) return { ok: false, reason: 'clearing' }
      const manifest = this.#newManifest(known, options)
      const bytes = Buffer.from(JSON.stringify(manifest, null, 2))
      if (bytes.byteLength > jsonSizeLimits.manifest) return { ok: false, reason: 'too_large' }
      if (jsonShapeFailure(manifest)) return { ok: false, reason: 'unreadable', code: 'ESERIALIZE' }
      try {
        await ensureDir(join(dirKey, projectDataFolder))
        await createManifestFile(dirKey, bytes)
      } catch (error) {
        const code = errorCode(error)
        return code === 'EEXIST' ? { ok: false, reason: 'exists' } : { ok: false, reason: 'unreadable', code }
      }
      const mark = await manifestMark(dirKey)
      this.#cache.set(dirKey, { raw: manifest, revFloor: manifest.rev, quarantine: false, mark })
      return { ok: true, dirKey, manifest }
    })
  }

  /** The manifest kept in memory, else what the disk has. A copy read from the disk here is not kept. */
  async readManifest(dirKey: string): Promise<ManifestRead> {
    const cached = this.#cache.get(dirKey)
    if (!cached) return readManifestFile(dirKey)
    if (await isReplaced(dirKey, cached)) {
      const read = await readManifestFile(dirKey)
      // A file that can't be used says nothing against what is known of the project.
      if (read.kind === 'read' && !read.recovered) return read
    }
    return { kind: 'read', manifest: cached.raw, recovered: false, damaged: false }
  }

  /** The manifest kept in memory, or null. Never touches the disk. */
  cachedManifest(dirKey: string): JsonRecord | null {
    return this.#cache.get(dirKey)?.raw ?? null
  }

  /** The disk has not taken the newest manifest yet. */
  isUnwritten(dirKey: string): boolean {
    return this.#cache.get(dirKey)?.mark === null
  }

  /** For a folder that was made anew. */
  forgetManifest(dirKey: string): void {
    this.#cache.delete(dirKey)
  }

  /**
   * The one way to change a project. `change` may touch only what desks own; anything else refuses the whole patch. A
   * patch that changes nothing still raises the revision.
   */
  patchProjectManifest(
    dirKey: string,
    change: ManifestChange,
    expect: { readonly projectId: string },
  ): Promise<ManifestPatch> {
    return this.#folderQueue.run(dirKey, async () => {
      const found = await this.#openForChange(dirKey, expect.projectId)
      if (!found.ok) return found
      const { entry, compat } = found
      const { kind, mine, migrateFrom } = compat
      const current =
        migrateFrom === null
          ? entry.raw
          : migrateManifest(entry.raw, { from: migrateFrom, to: mine }, manifestMigrations(kind))
      if (current === null) return { ok: false, reason: 'corrupt' }

      let changed: JsonRecord
      let path: string | null
      try {
        changed = change(current)
        path = forbiddenChange(current, changed, kind)
      } catch {
        return { ok: false, reason: 'bad_patch' }
      }
      if (path !== null) return { ok: false, reason: 'unknown_path', path }
      if (jsonShapeFailure(changed)) return { ok: false, reason: 'bad_patch' }
      return this.#write(dirKey, entry, kind, {
        ...changed,
        ...(changed.title === undefined ? {} : { title: sanitizeTitle(changed.title) }),
        schema: Math.max(wholeNumberOrNull(current.schema) ?? mine, mine),
        minReader: Math.max(wholeNumberOrNull(current.minReader) ?? 1, kindMinReader(kind)),
      })
    })
  }

  /** Makes the copy of a project a project of its own. */
  forkProjectManifest(
    dirKey: string,
    { expectProjectId, origin }: { readonly expectProjectId: string; readonly origin: ProjectOrigin },
  ): Promise<ManifestPatch> {
    return this.#folderQueue.run(dirKey, async () => {
      const found = await this.#openForChange(dirKey, expectProjectId)
      if (!found.ok) return found
      const { entry, compat } = found
      return this.#write(dirKey, entry, compat.kind, { ...entry.raw, projectId: randomUUID(), origin })
    })
  }

  /** Refuses changes in the folder and below it until the function it gives is called. */
  markFolderClearing(dirKey: string): () => void {
    const mark = Symbol(dirKey)
    this.#clearing.set(mark, dirKey)
    return () => {
      this.#clearing.delete(mark)
    }
  }

  isFolderClearing(dirKey: string): boolean {
    return this.#clearing.values().some((folder) => isPathInside(folder, dirKey, this.#parts.system.id))
  }

  async #openForChange(
    dirKey: string,
    projectId: string,
  ): Promise<
    | { readonly ok: true; readonly entry: ManifestCacheEntry; readonly compat: UsableManifest }
    | { readonly ok: false; readonly reason: OpenRefusal }
  > {
    if (this.isFolderClearing(dirKey)) return { ok: false, reason: 'clearing' }
    const folder = await lookForFolder(dirKey)
    if (folder === 'unknown') return { ok: false, reason: 'unreadable' }
    if (folder === 'missing') {
      this.#cache.delete(dirKey)
      return { ok: false, reason: 'no_folder' }
    }
    const entry = await this.#loadManifestCached(dirKey)
    if (typeof entry === 'string') return { ok: false, reason: entry }
    if (entry.raw.projectId !== projectId) return { ok: false, reason: 'project_mismatch' }
    const compat = checkManifestCompat(entry.raw)
    if (compat.status === 'refused') return { ok: false, reason: compat.reason }
    if (compat.mode === 'view') return { ok: false, reason: 'read_only' }
    return { ok: true, entry, compat }
  }

  async #loadManifestCached(dirKey: string): Promise<ManifestCacheEntry | ManifestLoadFailure> {
    const cached = this.#cache.get(dirKey)
    // Taken first: a change during the reading shows the next time.
    const mark = await manifestMark(dirKey)
    const read = await this.readManifest(dirKey)
    if (read.kind === 'missing') return 'no_manifest'
    if (read.kind !== 'read') return read.kind
    if (cached && read.manifest === cached.raw) return cached
    const revFloor = Math.max(revisionOf(read.manifest), cached?.revFloor ?? 0, await manifestRevFloor(dirKey))
    const entry = { raw: read.manifest, revFloor, quarantine: read.damaged, mark }
    this.#cache.set(dirKey, entry)
    return entry
  }

  async #write(
    dirKey: string,
    entry: ManifestCacheEntry,
    kind: ProjectKind,
    content: JsonRecord,
  ): Promise<ManifestWritten | { readonly ok: false; readonly reason: WriteRefusal }> {
    const before = { raw: entry.raw, quarantine: entry.quarantine, mark: entry.mark }
    const rev = Math.max(revisionOf(entry.raw), entry.revFloor) + 1
    const manifest = { ...content, rev, lastWrittenBy: this.#writer(kind), updatedAt: this.#isoNow() }
    Object.assign(entry, { raw: manifest, revFloor: rev, quarantine: false, mark: null })
    const newestContent = () => {
      // A retry in the background must not write into a folder that holds another project by now.
      if (this.#cache.get(dirKey) !== entry) throw new Error('the folder was replaced')
      return entry.raw
    }
    const options = { maxBytes: jsonSizeLimits.manifest, quarantineExisting: before.quarantine }
    const store = () => this.#parts.json.writeJsonFile(manifestPath(dirKey), newestContent, options)
    const write = await store()
    if (write.ok) entry.mark = await manifestMark(dirKey)
    if (write.ok || write.willRetry) return { ok: true, rev, manifest, write }
    if (write.code === 'ENOENT') {
      this.#cache.delete(dirKey)
      return { ok: false, reason: 'no_folder' }
    }
    // Nothing was written and nothing will be. The revision stays used.
    Object.assign(entry, before)
    // The refused write has ended the tries of an earlier one that has not reached the disk.
    if (write.failures > 0) void store()
    return { ok: false, reason: write.code === 'ETOOLARGE' ? 'too_large' : 'bad_patch' }
  }

  #newManifest(member: DeskMemberId, options: NewManifest): ProjectManifest {
    const { system } = this.#parts
    const kind = memberKinds[member]
    const now = this.#isoNow()
    return {
      tlw: 'project',
      format: manifestFormat,
      minReaderFormat: manifestFormat,
      kind,
      member,
      schema: kindSchema(kind),
      minReader: kindMinReader(kind),
      minWriter: kindSchema(kind),
      projectId: options.projectId ?? randomUUID(),
      rev: 1,
      title: sanitizeTitle(options.title),
      stage: 'created',
      status: 'new',
      createdAt: now,
      updatedAt: now,
      createdBy: {
        app: system.version,
        packaged: system.packaged,
        os: system.id === 'darwin' ? 'darwin' : 'win32',
        arch: system.arch,
      },
      lastWrittenBy: this.#writer(kind),
      ledger: { writeJobId: options.ledger?.writeJobId ?? null, runJobId: options.ledger?.runJobId ?? null },
      origin: options.origin ?? null,
      state: options.state ?? (isLongformKind(kind) ? defaultLongformState() : {}),
    }
  }

  #writer(kind: ProjectKind): ProjectManifest['lastWrittenBy'] {
    const { version, packaged } = this.#parts.system
    return { app: version, packaged, bootId: this.currentBootId, schema: kindSchema(kind) }
  }

  #isoNow(): string {
    return new Date(this.#parts.now()).toISOString()
  }
}

/** Has somebody else put another file in the place of the known one? */
async function isReplaced(dirKey: string, cached: ManifestCacheEntry): Promise<boolean> {
  const { mark } = cached
  const found = mark === null ? null : await manifestMark(dirKey)
  // A write of this process may have begun meanwhile.
  return found !== null && found !== mark && cached.mark === mark
}
