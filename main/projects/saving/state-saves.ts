import { realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import type { ProjectStatus } from '../../../common/projects/project-manifest.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { videoIdFromUrl } from '../../../common/projects/video-id.ts'
import { KeyedQueue } from '../../../common/races.ts'
import type { ProjectKind } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { exists } from '../../files/file-presence.ts'
import { jsonSizeLimits } from '../../files/json-read.ts'
import { errorCode } from '../../files/patience.ts'
import type { ManifestStore, ManifestWritten } from '../manifest/manifest-store.ts'
import type { PromisedManifests } from '../manifest/promised-manifests.ts'
import type { OpenToken, OpenTokens } from '../opening/open-tokens.ts'
import type { ProjectPlaces } from '../recent/project-places.ts'
import { recentEntryFromManifest } from '../recent/recent-entry.ts'
import type { RecentIndexes } from '../recent/recent-index.ts'
import type { Scrub } from '../states/document-fields.ts'

export type StateSaveAnswer =
  | { readonly ok: true; readonly rev: number }
  | {
      readonly ok: false
      readonly reason: 'bad_token' | 'read_only' | 'bad_patch' | 'too_large' | 'not_ready' | 'refused'
      readonly detail?: string
    }

/** A screen's state that is in order and ready to be stored. */
export interface PreparedState {
  readonly title: string
  readonly stage: string
  readonly status: ProjectStatus
  /** Address of the source video. */
  readonly url: string
  /** The project has come far enough to be listed among the recent ones. */
  readonly isListed: boolean
  /** What goes into the manifest's state, with references in place of paths. */
  readonly toStore: (projectFolder: string) => Promise<JsonRecord>
}

/** How one desk's state is saved. */
export interface DeskSave {
  readonly kind: ProjectKind
  /** Null when the screen sent something else than its state. */
  readonly prepare: (patch: JsonRecord, scrub: Scrub) => PreparedState | null
  /** What the stored state knows and the screen doesn't. */
  readonly complete?: (state: JsonRecord, stored: JsonRecord) => JsonRecord
  /** The folder takes no state before the runner has made this file. */
  readonly readyFile?: string
  /** The project's first entry in the list counts as its creation: at the manifest's, or at the first in this run. */
  readonly createdWith: 'manifest' | 'entry'
  readonly logs: Readonly<Record<'notCreated' | 'refused' | 'notWritten' | 'notListed', string>>
}

export interface StateSaveParts {
  readonly manifests: Pick<ManifestStore, 'isFolderClearing'>
  readonly promises: PromisedManifests
  readonly tokens: Pick<OpenTokens, 'lookupOpenToken'>
  readonly recent: Pick<RecentIndexes, 'upsertRecentEntry'>
  readonly places: Pick<ProjectPlaces, 'locateProjectFolder' | 'isDeleted'>
  readonly owner: () => string | null
  readonly scrub: Scrub
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

const listPauseMs = 60_000

/** Stores what screens keep of their work in the project's manifest, and keeps the list of recent projects in step. */
export class StateSaves {
  readonly #parts: StateSaveParts
  /** Saves of one project are stored in the order in which the screen sent them. */
  readonly #queue = new KeyedQueue()
  readonly #lastListed = new Map<string, { readonly key: string; readonly at: number }>()

  constructor(parts: StateSaveParts) {
    this.#parts = parts
  }

  async patchState(desk: DeskSave, t: unknown, patch: JsonRecord): Promise<StateSaveAnswer> {
    const token = this.#parts.tokens.lookupOpenToken(t, this.#parts.owner())
    if (token?.kind !== desk.kind) return { ok: false, reason: 'bad_token' }
    if (token.mode === 'view') return { ok: false, reason: 'read_only' }
    const size = jsonBytes(patch)
    if (size === null) return { ok: false, reason: 'bad_patch' }
    if (size > jsonSizeLimits.manifest) return { ok: false, reason: 'too_large' }
    const state = desk.prepare(patch, this.#parts.scrub)
    if (state === null) return { ok: false, reason: 'bad_patch' }
    return this.#queue.run(token.dirKey, () => this.#store(desk, token, state))
  }

  /** Settles once every save that a screen has sent is stored or refused. */
  settled(): Promise<void> {
    return this.#queue.settled()
  }

  async #store(desk: DeskSave, token: OpenToken, state: PreparedState): Promise<StateSaveAnswer> {
    const { dirKey, projectId } = token
    const { manifests, places } = this.#parts
    // Looked at before anything is put into the folder.
    if (manifests.isFolderClearing(dirKey)) return { ok: false, reason: 'refused', detail: 'clearing' }
    if (await places.isDeleted(dirKey)) return { ok: false, reason: 'refused', detail: 'deleted' }
    if (desk.readyFile !== undefined && !(await exists(join(dirKey, desk.readyFile)))) {
      return { ok: false, reason: 'not_ready' }
    }
    const folder = await realpath(dirKey).catch(() => null)
    if (folder === null) return { ok: false, reason: 'refused', detail: 'no_folder' }
    const stored = await state.toStore(folder).catch((error: unknown) => {
      this.#log(desk.logs.notWritten, { code: errorCode(error) })
      return null
    })
    // A file that belongs to the state can't be kept now. The screen sends its state again.
    if (stored === null) return { ok: false, reason: 'refused', detail: 'not_written' }
    const { title, stage, status } = state
    const { complete = (next) => next } = desk
    const { patch, creation } = await this.#parts.promises.patchPromised(
      dirKey,
      (manifest) => {
        const before = recordOf(manifest.state)
        return { ...manifest, title, stage, status, state: { ...before, ...complete(stored, before) } }
      },
      projectId,
    )
    if (creation && !creation.ok && creation.reason !== 'exists') {
      this.#log(desk.logs.notCreated, { reason: creation.reason, code: creation.code })
    }
    if (!patch.ok) {
      const { reason, path } = patch
      this.#log(desk.logs.refused, { reason, path })
      const isNamed = reason === 'too_large' || reason === 'read_only'
      return { ok: false, reason: isNamed ? reason : 'refused', detail: reason }
    }
    if (state.isListed) await this.#list(desk, token, state, { folder, written: patch, isNew: creation?.ok === true })
    if (patch.write.ok) return { ok: true, rev: patch.rev }
    // It is tried again in the background, but until then a crash would lose it: the screen must not take it for saved.
    const { code, failures } = patch.write
    this.#log(desk.logs.notWritten, { code, failures })
    return { ok: false, reason: 'refused', detail: 'not_written' }
  }

  async #list(
    desk: DeskSave,
    { projectId, member, ownerKey }: OpenToken,
    state: PreparedState,
    save: { readonly folder: string; readonly written: ManifestWritten; readonly isNew: boolean },
  ): Promise<void> {
    const { recent, places, now, onChanged } = this.#parts
    const { folder, isNew } = save
    const { manifest } = save.written
    const key = JSON.stringify([manifest.title, state.stage, state.status])
    const last = this.#lastListed.get(projectId)
    if (!isNew && last?.key === key && now() - last.at < listPauseMs) return
    const loc = places.locateProjectFolder(folder)
    if (loc === null) return
    const known = { videoId: videoIdFromUrl(state.url) }
    const isoNow = new Date(now()).toISOString()
    const entry = recentEntryFromManifest(manifest, member, { loc, folder }, isoNow, known)
    const result = await recent.upsertRecentEntry(ownerKey, entry)
    if (!result.ok) {
      this.#log(desk.logs.notListed, { code: result.code })
      return
    }
    this.#lastListed.set(projectId, { key, at: now() })
    const isCreated = desk.createdWith === 'manifest' ? isNew : last === undefined
    onChanged({ reason: isCreated ? 'created' : 'updated', projectId })
  }

  #log(message: string, data: JsonRecord): void {
    this.#parts.log.info('main', message, data)
  }
}

function jsonBytes(value: unknown): number | null {
  try {
    const text = JSON.stringify(value)
    return text === undefined ? null : Buffer.byteLength(text)
  } catch {
    return null
  }
}
