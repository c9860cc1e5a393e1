/*
 * Supplies the voice presets that the account service publishes and fits them into what the runner
 * knows. The list comes through a remembered catalogue, is parsed entry by entry, and is then used
 * in two ways: to add a model to the parameters of an export or of the speech studio, and to
 * replace the voices of one provider in the runner's list. Adding a model looks only at the list
 * in memory, so a caller who needs today's model must wait for a refresh first.
 */
import { isOlderVersion } from '../../common/account/version-order.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import { type CatalogueParts, createRememberedCatalogue } from './remembered-catalogue.ts'

/** A hosted voice of the provider "fishaudio" that the account service offers ready to use. */
export interface VoicePreset {
  readonly reference_id: string
  readonly label: string
  readonly model_override?: string
  readonly min_app_version?: string
}

export interface VoicePresetList {
  readonly config: { readonly model?: string }
  readonly presets: readonly VoicePreset[]
}

export interface VoicePresets {
  voicePresets(): Promise<VoicePresetList | null>
  /** The exports wait for this, so that a model changed today reaches the runner. */
  refreshVoicePresetsNow(): Promise<void>
  warmVoicePresets(): void
  /** Adds the preset's model to the parameters of an export. */
  withPresetModel(params: JsonRecord): JsonRecord
  /** Adds the preset's model for the speech studio, whose parameters have other names. */
  withStudioPresetModel(params: JsonRecord): JsonRecord
  /** Puts the presets in place of the runner's own list for "fishaudio". */
  mergeVoicePresets(voices: unknown, billing: unknown): Promise<unknown>
}

/**
 * Compared with the provider names in the parameters and in the runner's list, so it must match
 * both exactly.
 */
const presetProvider = 'fishaudio'

export function createVoicePresets(parts: CatalogueParts, appVersion: string): VoicePresets {
  const catalogue = createRememberedCatalogue(parts, {
    fileName: 'fish_presets_cache.json',
    fn: 'fish_presets_list',
    staleMs: 12 * 60 * 60_000,
    // The same test serves the service's answer and the cache file; without a presets list either
    // counts as no list.
    parse: (payload) => (isRecord(payload) && Array.isArray(payload.presets) ? parsePresets(payload) : null),
  })

  const withModel = (params: JsonRecord, provider: unknown, voice: unknown): JsonRecord => {
    // Nothing is fetched here. Before a list is in memory, or for another provider or an unknown
    // voice, the caller gets the same params object back; otherwise a copy in which tts_model
    // replaces any earlier value.
    const model = provider === presetProvider ? presetModelFor(catalogue.known, voice) : null
    return model === null ? params : { ...params, tts_model: model }
  }

  return {
    voicePresets: catalogue.read,
    refreshVoicePresetsNow: catalogue.refresh,
    warmVoicePresets: catalogue.warm,
    withPresetModel: (params) => withModel(params, params.tts_provider, params.tts_voice),
    // Only the names that are read differ; the model is written to tts_model here, too.
    withStudioPresetModel: (params) => withModel(params, params.provider, params.voice),
    mergeVoicePresets: async (voices, billing) => {
      const list = await catalogue.read()
      // Without a list this is empty, and replacePresetVoices then decides by the billing.
      const offered = (list?.presets ?? []).filter((preset) => presetFitsApp(preset, appVersion))
      return replacePresetVoices(voices, offered, billing)
    },
  }
}

function parsePresets(data: unknown): VoicePresetList {
  const { config, presets } = recordOf(data)
  const model = textOrNull(recordOf(config).model)
  return {
    config: model === null ? {} : { model },
    presets: listOf(presets).flatMap((value): VoicePreset[] => {
      const preset = recordOf(value)
      const { reference_id, label, model_override, min_app_version } = preset
      // An entry without an id or a label is dropped by itself, and the others stay in their
      // order.
      if (typeof reference_id !== 'string' || !reference_id || typeof label !== 'string' || !label) return []
      return [
        {
          reference_id,
          label,
          ...(typeof model_override === 'string' && { model_override }),
          ...(typeof min_app_version === 'string' && { min_app_version }),
        },
      ]
    }),
  }
}

function presetModelFor(list: VoicePresetList | null, voice: unknown): string | null {
  if (typeof voice !== 'string' || !voice) return null
  const preset = list?.presets.find(({ reference_id }) => reference_id === voice)
  // The preset's own model wins over the list's: with "b" as override and "a" in the config the
  // result is "b", and without an override, or with an empty one, it is "a". A voice that isn't in
  // the list gets null even when the config names a model.
  return preset ? preset.model_override || list?.config.model || null : null
}

function presetFitsApp(preset: VoicePreset, appVersion: string): boolean {
  // A preset that names no version fits every application.
  return !preset.min_app_version || !isOlderVersion(appVersion, preset.min_app_version)
}

/**
 * Without presets the company's billing has no voices of this provider; a user's own key still has the runner's list.
 */
export function replacePresetVoices(voices: unknown, presets: readonly VoicePreset[], billing: unknown): unknown {
  // A value of another shape goes back untouched.
  if (!isRecord(voices) || !Array.isArray(voices.providers)) return voices
  const providers: readonly unknown[] = voices.providers
  const isPresetProvider = (provider: unknown) => recordOf(provider).name === presetProvider
  const [first] = presets
  if (first) {
    // Voices and default voice are replaced together, so the default is always one of those
    // offered. The first preset becomes the default, which gives the order of the list a meaning.
    const offered = {
      voices: presets.map(({ reference_id, label }) => ({ id: reference_id, label })),
      default_voice: first.reference_id,
    }
    // Only an entry that the runner already has is changed; where it lists no such provider, none
    // is added.
    return {
      ...voices,
      providers: providers.map((provider) =>
        isPresetProvider(provider) ? { ...recordOf(provider), ...offered } : provider,
      ),
    }
  }
  if (billing !== 'company') return voices
  return { ...voices, providers: providers.filter((provider) => !isPresetProvider(provider)) }
}
