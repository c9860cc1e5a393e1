import { isRecord } from '../../common/json-fields.ts'
import { isSavedKeyHandle, savedKeyKindOf } from '../../common/settings/saved-keys.ts'

/** Where an operation's arguments may hold a saved-key handle: a whole argument, or fields of the first one. */
interface KeyPlaces {
  /** Counted from 0. */
  readonly argument?: number
  readonly fields?: readonly string[]
}

const gemini: KeyPlaces = { fields: ['gemini_api_key'] }
const speech: KeyPlaces = { fields: ['api_key'] }
const draftSpeech: KeyPlaces = { fields: ['tts_api_key'] }
const remakeExport: KeyPlaces = { fields: ['gemini_api_key', 'tts_api_key'] }

const savedKeyFields: Readonly<Record<string, KeyPlaces>> = {
  setGeminiApiKey: { argument: 0 },
  setLongformGeminiKey: { argument: 0 },
  setYoutubeDataApiKey: { argument: 0 },
  setAnthropicApiKey: { argument: 0 },
  setTtsApiKey: { argument: 1 },
  verifyApiKey: { argument: 1 },
  modeAExecute: gemini,
  modeBExecute: gemini,
  modeAAnalyze: gemini,
  modeBAnalyze: gemini,
  modeCExtractSubtitles: gemini,
  modeCFindOriginal: gemini,
  modeCGenerateScripts: { fields: ['gemini_api_key', 'claude_api_key'] },
  modeCRemakeExport: remakeExport,
  modeCRemakePremiereExport: remakeExport,
  modeCRemakeInstall: remakeExport,
  modeCAnalyze: { fields: ['gemini_api_key', 'youtube_api_key'] },
  modeCRemakeRegen: gemini,
  modeCFinalizeCapcut: draftSpeech,
  ttsRenderLines: speech,
  subtitlesPropose: gemini,
  finalizeCapcut: draftSpeech,
  ttsPreview: speech,
  ttsRenderScript: speech,
  ttsStudioRenderLines: speech,
  ttsRemoteVoices: speech,
  ttsCheckAccount: speech,
  issuePrepare: gemini,
  issueWrite: gemini,
  issueMaterials: gemini,
  issuePhotoSource: gemini,
  issueExport: draftSpeech,
}

/**
 * Puts the stored keys in place of their handles, in the places that the operation has for keys and nowhere else. The
 * handle says which key, not the field that it stands in. What the caller passed is never changed.
 */
export function substituteSavedKeys(
  operation: string,
  args: readonly unknown[],
  lookup: (kind: string) => string | null,
): readonly unknown[] {
  const places = Object.hasOwn(savedKeyFields, operation) ? savedKeyFields[operation] : undefined
  if (!places) return args
  const { argument, fields = [] } = places
  return args.map((value, index) => {
    if (index === argument) return resolveSavedKey(value, lookup)
    if (index !== 0 || !isRecord(value)) return value
    const handles = fields.filter((field) => isSavedKeyHandle(value[field]))
    const resolved = handles.map((field) => [field, resolveSavedKey(value[field], lookup)])
    return handles.length === 0 ? value : { ...value, ...Object.fromEntries(resolved) }
  })
}

function resolveSavedKey(value: unknown, lookup: (kind: string) => string | null): unknown {
  const kind = savedKeyKindOf(value)
  return kind === null ? value : (lookup(kind) ?? '')
}
