import { textOrNull, textsOf } from '../json-fields.ts'
import { flag, list, number, numberOrNull, oneOf, orNull, type Reader, shape, text, words } from '../json-shape.ts'

export const ttsProviders = ['google', 'typecast', 'fishaudio', 'local', 'elevenlabs', 'minimax'] as const
export type TtsProvider = (typeof ttsProviders)[number]

export function isTtsProvider(value: unknown): value is TtsProvider {
  return ttsProviders.some((provider) => provider === value)
}

/** Every speech service with its voices. */
export interface VoiceCatalog {
  readonly providers: readonly TtsProviderEntry[]
  readonly default_provider: string | null
}

export interface TtsProviderEntry {
  readonly name: string
  readonly label: string
  /** Reached with the user's own key. */
  readonly requires_api_key: boolean
  /** "free", "company" or "byok"; anything else is derived. */
  readonly cost: string | null
  readonly default_voice: string
  readonly voices: readonly Voice[]
  readonly options: readonly VoiceOptionSpec[]
  /** Longest paragraph in characters. */
  readonly chunk_chars: number | null
  /** The service can list the voices of the user's own account. */
  readonly remote_voices: boolean
  readonly account_check: boolean
}

export interface Voice {
  readonly id: string
  readonly label: string
  readonly meta: VoiceMeta | null
}

export interface VoiceMeta {
  /** "picked": added by id or page address; "official": offered by the service; else a voice of the user's account. */
  readonly category: string
  readonly gender: string | null
  readonly models: readonly string[]
  readonly emotions: readonly string[]
  /** Credits for each character, as a multiple. */
  readonly rate: number | null
}

export interface VoiceOptionSpec {
  /** "speed" is the speed dial, every other key one of the service's own options. */
  readonly key: string
  readonly label: string
  readonly kind: string
  readonly default: unknown
  readonly min: number | null
  readonly max: number | null
  readonly step: number | null
  readonly choices: readonly { readonly value: string; readonly label: string }[]
  /** Key of the option that this one depends on. */
  readonly requires: string | null
  /** Values of other options that switch this one off. */
  readonly disabled_when: Readonly<Record<string, readonly string[]>> | null
  readonly disabled_hint: string | null
  readonly hint: string | null
}

const readMeta = shape<VoiceMeta>({
  category: text,
  gender: textOrNull,
  models: textsOf,
  emotions: textsOf,
  rate: numberOrNull,
})

export const readVoice: Reader<Voice> = shape<Voice>({ id: text, label: words, meta: orNull(readMeta) })

const readOption = shape<VoiceOptionSpec>({
  key: text,
  label: text,
  kind: text,
  default: (value) => value,
  min: numberOrNull,
  max: numberOrNull,
  step: numberOrNull,
  choices: list(shape<{ value: string; label: string }>({ value: text, label: text })),
  requires: textOrNull,
  disabled_when: orNull((value) =>
    Object.fromEntries(Object.entries(value ?? {}).map(([key, values]) => [key, textsOf(values)])),
  ),
  disabled_hint: textOrNull,
  hint: textOrNull,
})

export const readVoiceCatalog: Reader<VoiceCatalog> = shape<VoiceCatalog>({
  providers: list(
    shape<TtsProviderEntry>({
      name: words,
      label: text,
      requires_api_key: flag,
      cost: textOrNull,
      default_voice: text,
      voices: list(readVoice),
      options: list(readOption),
      chunk_chars: numberOrNull,
      remote_voices: flag,
      account_check: flag,
    }),
  ),
  default_provider: textOrNull,
})

/** The free voice engine on this computer, whose model is downloaded once. */
export interface LocalVoiceModelStatus {
  readonly state: 'absent' | 'downloading' | 'ready' | 'error'
  readonly percent: number
  readonly size_mb: number
  /** The engine's program is installed. */
  readonly engine: boolean
  readonly platform_unsupported: boolean
  /** False for a processor on which the engine can't run. */
  readonly cpu_supported: boolean
  readonly downloaded_bytes: number
  readonly total_bytes: number
  readonly speed_bps: number | null
  readonly eta_sec: number | null
  readonly stalled: boolean
  readonly phase: string
  readonly error: string | null
  readonly error_kind: string | null
  /** What the download still needs, and what the drive has left, when that is too little. */
  readonly disk_needed_bytes: number | null
  readonly disk_free_bytes: number | null
}

export const readLocalVoiceModelStatus: Reader<LocalVoiceModelStatus> = shape<LocalVoiceModelStatus>({
  state: oneOf('absent', 'downloading', 'ready', 'error'),
  percent: number,
  size_mb: number,
  engine: flag,
  platform_unsupported: flag,
  cpu_supported: (value) => value !== false,
  downloaded_bytes: number,
  total_bytes: number,
  speed_bps: numberOrNull,
  eta_sec: numberOrNull,
  stalled: flag,
  phase: text,
  error: textOrNull,
  error_kind: textOrNull,
  disk_needed_bytes: numberOrNull,
  disk_free_bytes: numberOrNull,
})
