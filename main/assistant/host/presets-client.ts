/*
 * Reads and replaces the preset document of one account through two remote calls that share a
 * caller bound to the credential. A put names the revision it started from; if that is outdated,
 * the answer is an ordinary result with the current document, while an answer of unexpected shape
 * throws. normalisePresetDoc shapes both what the server returns and what the page sends.
 */
import { createHash } from 'node:crypto'
import type { PresetDocument } from '../../../common/assistant/assistant-calls.ts'
import { isRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import type { AccountService } from '../../account/account-service.ts'
import { documentCaller } from '../../account/document-calls.ts'

/** The account's copy of the production presets. What stands in a preset, only the page knows. */
export interface PresetsClient {
  get(): Promise<StoredPresets | null>
  /** `base` is the revision that the document was made from. */
  put(doc: PresetDocument, base: string | null): Promise<PresetsPut>
}

export interface StoredPresets extends PresetDocument {
  readonly updatedAt: string
}

export type PresetsPut =
  | { readonly ok: true; readonly updatedAt: string }
  /** Another computer was faster. */
  | { readonly ok: false; readonly current: StoredPresets | null }

const presetsTimeoutMs = 15_000

export function createPresetsClient(service: Pick<AccountService, 'rpc'>, credential: string): PresetsClient {
  const call = documentCaller(service, credential, { topic: 'pobbin-presets', timeoutMs: presetsTimeoutMs })
  return {
    get: async () => {
      const { ok, doc } = await call('pobbin_presets_get', {})
      if (ok !== true) throw new Error('pobbin-presets get: 응답이 올바르지 않다')
      // An account without a document is a valid answer. One whose document lacks a text
      // `updated_at` throws below, so null never hides a broken answer.
      if (doc === null || doc === undefined) return null
      const stored = parseServerPresetDoc(doc)
      if (!stored) throw new Error('pobbin-presets get: 판이 올바르지 않다')
      return stored
    },
    put: async ({ presets, trash }, base) => {
      const p_doc = { presets, trash, base_updated_at: base }
      const { ok, updated_at, reason, doc } = await call('pobbin_presets_put', { p_doc })
      if (ok === true && typeof updated_at === 'string') return { ok: true, updatedAt: updated_at }
      // Returned and not thrown, so that the caller can merge or reload. `current` is null when
      // the sent document has no revision.
      if (ok === false && reason === 'stale') return { ok: false, current: parseServerPresetDoc(doc) }
      throw new Error('pobbin-presets put: 응답이 올바르지 않다')
    },
  }
}

/**
 * Does not reject odd input: what is no record gives two empty lists. Of trash [{ preset: { id: 1
 * } }, { preset: 'x' }, 3] only the first entry stays.
 */
export function normalisePresetDoc(value: unknown): PresetDocument {
  const { presets, trash } = recordOf(value)
  return {
    presets: listOf(presets).filter(isRecord),
    trash: listOf(trash)
      .filter(isRecord)
      .filter(({ preset }) => isRecord(preset)),
  }
}

function parseServerPresetDoc(doc: unknown): StoredPresets | null {
  const { updated_at } = recordOf(doc)
  return typeof updated_at === 'string' ? { ...normalisePresetDoc(doc), updatedAt: updated_at } : null
}

/** Names the account to the page without telling who it is. */
export function presetsAccountKey(email: string): string {
  // Trimming and lower case make every spelling of one address give the same key of 16 hex digits.
  return createHash('sha256').update(email.trim().toLowerCase()).digest('hex').slice(0, 16)
}
