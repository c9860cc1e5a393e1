import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { isSavedKeyKind, type SavedKeyKind } from '../../common/settings/saved-keys.ts'
import type { TtsProvider } from '../../common/speech/voice-catalogue.ts'
import { type LongformHeroId, longformHeroIds } from '../../common/staff/member-kinds.ts'
import { decryptFromStorage, encryptForStorage, isEncryptedText } from '../account/encrypted-text.ts'
import { type JsonReadResult, readableFields, readJsonFileSync } from '../files/json-read.ts'
import { JsonSaveError, writeJsonSyncOrThrow } from '../files/json-store.ts'
import { movedLogo } from '../files/kept-logos.ts'
import { errorCode, patientlySync } from '../files/patience.ts'
import type { Redactor } from '../logging/redaction.ts'
import type { SecureStrings, SystemFacts } from '../platform/platform.ts'

/** The style of one longform desk: the longform screens define and fill it, the settings keep it whole. */
export type StoredLongformProfile = JsonRecord

/**
 * The user's API keys and the longform desks' profiles, in "settings.json". Keys are encrypted there, and every key that
 * passes through is kept out of the logs. A change touches its own field only: what this version doesn't know, or what a
 * locked keychain can't open now, stays as it is.
 */
export interface SettingsStore {
  /** The stored key, or null. */
  readSavedKey(kind: string): string | null
  /** A key is stored, but the keychain doesn't open it now; or nobody could look yet. */
  isSavedKeyLocked(kind: string): boolean
  /** Null clears the key. Fails when the file can't be read or written. */
  writeSavedKey(kind: SavedKeyKind, key: string | null): void
  /** Null when none is stored. Fails while the file could not be read yet: defaults would be saved over the profile. */
  readLongformProfile(id?: LongformHeroId): StoredLongformProfile | null
  writeLongformProfile(profile: StoredLongformProfile | null, id?: LongformHeroId): void
  /** What the user has to hear of the settings, once; null when there is nothing. */
  takeNews(): string | null
}

export interface SettingsParts {
  readonly system: { readonly folders: Pick<SystemFacts['folders'], 'userData'> }
  readonly secureStrings: SecureStrings
  readonly redactor: Pick<Redactor, 'registerSecret'>
}

const maxBytes = 8 * 1024 * 1024

type SpeechKeyKind = `tts-${TtsProvider}`

/** The keys of speech services stand together in a record of their own. */
const keyFields: Readonly<Record<Exclude<SavedKeyKind, SpeechKeyKind>, string>> = {
  gemini: 'geminiApiKey',
  'longform-gemini': 'longformGeminiApiKey',
  anthropic: 'anthropicApiKey',
  youtube: 'youtubeDataApiKey',
}

export function createSettingsStore({ system, secureStrings, redactor }: SettingsParts): SettingsStore {
  const { userData } = system.folders
  const path = join(userData, 'settings.json')
  /** What the file held when it was last read or written, for the moments when a scanner locks it. Null before that. */
  let lastKnown: JsonRecord | null = null
  let news: string | null = null

  function readSettings(): JsonRecord | null {
    const file = readFile()
    if (file.kind !== 'io_error') lastKnown = file.kind === 'ok' ? file.value : (file.recovered?.value ?? {})
    return lastKnown
  }

  /** A damaged file without a version beside it gives way to what can still be read of it. */
  function readFile(): JsonReadResult {
    const file = readJsonFileSync(path, { maxBytes })
    if (file.kind !== 'parse_error' || file.recovered) return file
    try {
      const value = readableFields(patientlySync(() => readFileSync(path, 'utf8')))
      writeJsonSyncOrThrow(path, value, { maxBytes, mode: 0o600, quarantineExisting: true })
      news = '설정 파일(settings.json)이 깨져 있어 읽히는 것만 남겼어요 — API 키와 채널 설정을 확인해 주세요.'
      return { kind: 'ok', value }
    } catch (error) {
      return { kind: 'io_error', code: errorCode(error) }
    }
  }

  /** An unreadable file is not an empty one: writing over it would wipe every other key. */
  function changeSettings(change: (settings: JsonRecord) => JsonRecord): void {
    const file = readFile()
    if (file.kind === 'io_error') throw new JsonSaveError(path, file.code)
    const current = file.kind === 'ok' ? file.value : (file.recovered?.value ?? {})
    const changed = withoutPlainKeys(change(current))
    mkdirSync(userData, { recursive: true })
    writeJsonSyncOrThrow(path, changed, { maxBytes, mode: 0o600, quarantineExisting: file.kind === 'parse_error' })
    lastKnown = changed
  }

  /** Earlier versions wrote keys in the clear where the system had no keychain; the next change encrypts them. */
  function withoutPlainKeys(settings: JsonRecord): JsonRecord {
    const encrypted = (stored: unknown) =>
      typeof stored === 'string' && stored !== '' && !isEncryptedText(stored)
        ? encryptForStorage(stored, secureStrings)
        : stored
    const { ttsApiKeys } = settings
    const single = Object.values(keyFields).filter((field) => field in settings)
    return {
      ...settings,
      ...Object.fromEntries(single.map((field) => [field, encrypted(settings[field])])),
      ...(isRecord(ttsApiKeys) && {
        ttsApiKeys: Object.fromEntries(Object.entries(ttsApiKeys).map(([id, stored]) => [id, encrypted(stored)])),
      }),
    }
  }

  /** The key as it stands in the file. */
  function storedText(kind: string): string | null {
    if (!isSavedKeyKind(kind)) return null
    const settings = readSettings() ?? {}
    const stored = isSpeechKeyKind(kind)
      ? recordOf(settings.ttsApiKeys)[speechProviderOf(kind)]
      : settings[keyFields[kind]]
    return typeof stored === 'string' && stored !== '' ? stored : null
  }

  function readSavedKey(kind: string): string | null {
    const stored = storedText(kind)
    const key = isEncryptedText(stored) ? decryptFromStorage(stored, secureStrings) : stored
    if (key !== null) redactor.registerSecret(key)
    return key
  }

  return {
    readSavedKey,
    isSavedKeyLocked: (kind) => {
      if (readSettings() === null) return true
      return storedText(kind) !== null && readSavedKey(kind) === null
    },
    writeSavedKey: (kind, key) => {
      if (key !== null) redactor.registerSecret(key)
      const stored = key === null ? null : encryptForStorage(key, secureStrings)
      changeSettings((settings) => {
        if (!isSpeechKeyKind(kind)) return { ...settings, [keyFields[kind]]: stored }
        return { ...settings, ttsApiKeys: { ...recordOf(settings.ttsApiKeys), [speechProviderOf(kind)]: stored } }
      })
    },
    readLongformProfile: (id = 'marlo') => {
      const settings = readSettings()
      if (settings === null) throw new Error('저장된 설정을 읽지 못했어요 — 잠시 뒤 다시 시도해 주세요.')
      return profileOf(settings, id)
    },
    writeLongformProfile: (profile, id = 'marlo') => {
      changeSettings((settings) => mergeLongformProfile(settings, profile, id))
    },
    takeNews: () => {
      const told = news
      news = null
      return told
    },
  }
}

/** Logos of earlier versions go to where nobody clears up, before a video is made without one. */
export async function moveProfileLogos(
  settings: Pick<SettingsStore, 'readLongformProfile' | 'writeLongformProfile'>,
  system: Pick<SystemFacts, 'id' | 'folders'>,
): Promise<void> {
  for (const id of longformHeroIds) {
    const before = settings.readLongformProfile(id)
    const logoPath = before && (await movedLogo(before, system))
    const profile = settings.readLongformProfile(id)
    // The user may have taken another one meanwhile.
    if (logoPath && profile?.logoPath === before.logoPath) settings.writeLongformProfile({ ...profile, logoPath }, id)
  }
}

function isSpeechKeyKind(kind: SavedKeyKind): kind is SpeechKeyKind {
  return kind.startsWith('tts-')
}

function speechProviderOf(kind: SpeechKeyKind): string {
  return kind.slice('tts-'.length)
}

/** Settings from before there were two desks hold one profile, which then stands for both. */
function profileOf(
  { longformProfiles, longformProfile }: JsonRecord,
  id: LongformHeroId,
): StoredLongformProfile | null {
  const profiles = recordOf(longformProfiles)
  const profile = Object.hasOwn(profiles, id) ? profiles[id] : longformProfile
  return isRecord(profile) ? profile : null
}

function mergeLongformProfile(
  settings: JsonRecord,
  profile: StoredLongformProfile | null,
  id: LongformHeroId,
): JsonRecord {
  const inherited = Object.fromEntries(longformHeroIds.map((hero) => [hero, settings.longformProfile ?? null]))
  return {
    ...settings,
    longformProfiles: { ...inherited, ...recordOf(settings.longformProfiles), [id]: profile },
    // Older versions know only this one.
    ...(id === 'marlo' && { longformProfile: profile }),
  }
}
