import { isRecord, type JsonRecord, recordOf } from '../../common/json-fields.ts'
import {
  normalizeThumbState,
  type ThumbnailLoad,
  type ThumbnailSave,
  type ThumbnailSaveRefusal,
  type ThumbnailState,
  thumbnailStateKeys,
} from '../../common/projects/thumbnail-state.ts'
import { KeyedQueue } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import { errorCode } from '../files/atomic-write.ts'
import { jsonShapeFailure, jsonSizeLimits } from '../files/json-read.ts'
import type { JsonStore, JsonWriteResult } from '../files/json-store.ts'
import type { ManifestStore } from '../projects/manifest/manifest-store.ts'
import type { OpenToken } from '../projects/opening/open-tokens.ts'
import {
  backupThumbStateFile,
  newThumbnailHeader,
  readThumbStateFile,
  type ThumbnailFile,
  type ThumbnailHeader,
  thumbnailStatePath,
} from './thumbnail-file.ts'
import { checkThumbToken, missingFolder, type ThumbnailTokenParts } from './thumbnail-tokens.ts'

export interface ThumbnailStateParts extends ThumbnailTokenParts {
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly manifests: Pick<ManifestStore, 'patchProjectManifest'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
}

/** What may be done with a project's state file, as it was when it was last read. */
type WriteState =
  | { readonly kind: 'newer' | 'failed' }
  | {
      readonly kind: 'writable'
      readonly carried: JsonRecord
      readonly header: ThumbnailHeader
      /** The file was read with repairs, or not at all: a copy of it is kept before the first save. */
      readonly needsBackup: boolean
    }

interface PendingSave {
  readonly state: ThumbnailState
  readonly savedAt: string
  readonly record: JsonRecord
}

type PreparedSave =
  | { readonly ok: true; readonly save: PendingSave; readonly written: Promise<JsonWriteResult> }
  | { readonly ok: false; readonly reason: ThumbnailSaveRefusal }

/**
 * The states of the thumbnail editor, one in each project's folder. The newest one that the user made counts, on the disk
 * or not; whatever has not reached the disk at the end of the application is written with the JSON store's other files.
 */
export class ThumbnailStates {
  readonly #parts: ThumbnailStateParts
  readonly #writeStates = new Map<string, WriteState>()
  readonly #pending = new Map<string, PendingSave>()
  /** Saves of one folder are prepared one after the other, so that the last one made is the last one written. */
  readonly #preparing = new KeyedQueue()
  /** Folders whose manifest says already that there is a thumbnail. */
  readonly #announced = new Set<string>()

  constructor(parts: ThumbnailStateParts) {
    this.#parts = parts
  }

  async getThumbState(t: unknown): Promise<ThumbnailLoad> {
    const token = checkThumbToken(t, this.#parts, { writing: false })
    if (typeof token === 'string') return { status: 'failed', reason: 'bad_token' }
    // An editor that was left a moment ago may still have handed something over.
    return this.#preparing.run(token.dirKey, () => this.#load(token.dirKey))
  }

  async #load(dirKey: string): Promise<ThumbnailLoad> {
    // It may reach the disk while an older file is still being read.
    const pending = this.#pending.get(dirKey)
    const file = await readThumbStateFile(dirKey)
    const degraded = file.kind === 'loaded' ? file.degraded : []
    const isPending = pending && file.kind !== 'newer'
    // A disk that gives nothing back now changes nothing about what may be written there.
    if (!isPending || file.kind !== 'failed') this.#writeStates.set(dirKey, writeStateOf(file))
    if (isPending) {
      return { status: 'loaded', state: pending.state, degraded, savedAt: pending.savedAt, isUnwritten: true }
    }
    if (file.kind === 'failed') return { status: 'failed', reason: file.reason }
    if (file.kind === 'newer') return { status: 'newer', state: file.state }
    return file.kind === 'absent'
      ? { status: 'absent' }
      : { status: 'loaded', state: file.state, degraded, savedAt: file.savedAt }
  }

  async saveThumbState(t: unknown, body: unknown): Promise<ThumbnailSave> {
    const token = checkThumbToken(t, this.#parts, { writing: true })
    if (typeof token === 'string') return { ok: false, reason: token }
    const state = soundState(body)
    if (state === null) return { ok: false, reason: 'bad_shape' }
    const { dirKey } = token
    const prepared = await this.#preparing.run(dirKey, () => this.#prepare(token, state))
    if (!prepared.ok) return prepared

    const { save, written } = prepared
    const result = await written
    if ((result.ok || !result.willRetry) && this.#pending.get(dirKey) === save) this.#pending.delete(dirKey)
    if (!result.ok && !result.willRetry) {
      return { ok: false, reason: result.code === 'ETOOLARGE' ? 'too_large' : 'no_folder' }
    }
    await this.#announce(token)
    return { ok: true, savedAt: save.savedAt, ...(!result.ok && { willRetry: true }) }
  }

  async #prepare(token: OpenToken, state: ThumbnailState): Promise<PreparedSave> {
    const { json, log, now } = this.#parts
    const { dirKey } = token
    const missing = await missingFolder(token, this.#parts)
    if (missing) return { ok: false, reason: missing }
    const writeState = this.#writeStates.get(dirKey) ?? writeStateOf(await readThumbStateFile(dirKey))
    this.#writeStates.set(dirKey, writeState)
    if (writeState.kind !== 'writable') return { ok: false, reason: writeState.kind }

    const at = new Date(now())
    const savedAt = at.toISOString()
    const record = { ...writeState.carried, ...writeState.header, savedAt, ...state }
    if (Buffer.byteLength(JSON.stringify(record, null, 2)) > jsonSizeLimits.thumb) {
      return { ok: false, reason: 'too_large' }
    }
    if (writeState.needsBackup) {
      try {
        await backupThumbStateFile(dirKey, at)
      } catch (error) {
        log.info('main', '[thumb] 첫 저장 전 원본 backup 실패 — 저장 안 함', { code: errorCode(error) })
        return { ok: false, reason: 'backup_failed' }
      }
      this.#writeStates.set(dirKey, { ...writeState, needsBackup: false })
    }
    const save: PendingSave = { state, savedAt, record }
    this.#pending.set(dirKey, save)
    const newest = () => (this.#pending.get(dirKey) ?? save).record
    const options = { maxBytes: jsonSizeLimits.thumb }
    return { ok: true, save, written: json.writeJsonFile(thumbnailStatePath(dirKey), newest, options) }
  }

  /** Lists of projects learn from the manifest that there is a thumbnail. */
  async #announce({ dirKey, projectId }: OpenToken): Promise<void> {
    if (this.#announced.has(dirKey)) return
    const withThumbnail = (manifest: JsonRecord): JsonRecord => {
      const state = recordOf(manifest.state)
      return { ...manifest, state: { ...state, thumb: { ...recordOf(state.thumb), saved: true } } }
    }
    const patch = await this.#parts.manifests.patchProjectManifest(dirKey, withThumbnail, { projectId })
    if (patch.ok) this.#announced.add(dirKey)
  }
}

function writeStateOf(file: ThumbnailFile): WriteState {
  switch (file.kind) {
    case 'loaded':
      return {
        kind: 'writable',
        carried: file.carried,
        header: file.header,
        needsBackup: file.degraded.length > 0,
      }
    case 'absent':
      return { kind: 'writable', carried: {}, header: newThumbnailHeader, needsBackup: false }
    case 'failed':
      // What nobody can read any more is put aside and made anew; what only couldn't be read now is left alone.
      return file.reason === 'corrupt'
        ? { kind: 'writable', carried: {}, header: newThumbnailHeader, needsBackup: true }
        : { kind: 'failed' }
    default:
      return { kind: file.kind }
  }
}

/** Only what would be read back unchanged is written. */
function soundState(body: unknown): ThumbnailState | null {
  if (!isRecord(body) || Object.keys(body).length !== thumbnailStateKeys.length) return null
  if (!thumbnailStateKeys.every((key) => Object.hasOwn(body, key))) return null
  const { state, degraded } = normalizeThumbState(body)
  return degraded.length === 0 && jsonShapeFailure({ ...state }) === null ? state : null
}
