import type { UnderRunToken } from '../app/run-token.ts'
import { textOrNull, textsOf } from '../json-fields.ts'
import { flag, list, number, numberOrNull, orNull, type Reader, shape, text } from '../json-shape.ts'
import { readVoice, type Voice } from './voice-catalogue.ts'

type Billing = 'company' | 'byok'

/** Texts to speak, one sound file for each. Keys travel as saved-key handles. */
export type NarrationRequest = UnderRunToken & {
  readonly lines: readonly string[]
  readonly provider: string
  readonly voice?: string
  /** One voice key for each line. */
  readonly voices?: readonly string[]
  /** Paragraph numbers of the lines, counted from 1. */
  readonly indices?: readonly number[]
  /** For each line the text before and after it. */
  readonly neighbors?: readonly (readonly [string, string])[]
  readonly speed: number
  readonly options?: Readonly<Record<string, unknown>>
  readonly billing: Billing
  readonly srt?: boolean
  readonly audio?: boolean
  /** Pause between paragraphs in the subtitle file. */
  readonly gap_sec?: number
  readonly job_id?: string
  readonly agent_id?: string
  readonly api_key?: string
  readonly fuse?: boolean
  /** The member in whose ledger it is entered. */
  readonly ledger?: string
}

export interface NarrationResult {
  readonly dir: string
  readonly files: readonly { readonly path: string }[]
  readonly srt: string | null
  readonly srt_error: string | null
  /** Taken from earlier renders, free of charge. */
  readonly cached_units: number
  readonly usage: NarrationUsage | null
}

export interface NarrationUsage {
  readonly local_units: number
  readonly unit_label: string
  readonly local_usd: number | null
}

export const readNarrationResult: Reader<NarrationResult> = shape<NarrationResult>({
  dir: text,
  files: list(shape<{ path: string }>({ path: text })),
  srt: textOrNull,
  srt_error: textOrNull,
  cached_units: number,
  usage: orNull(shape<NarrationUsage>({ local_units: number, unit_label: text, local_usd: numberOrNull })),
})

/** Why a speech service did not do what it was asked, as the studio shows it. */
export interface TtsStudioError {
  /** "cancelled", "login_required", "timeout", "unknown", or a kind that the runner gave. */
  readonly kind: string
  readonly provider: string
  readonly message: string
  /** A new attempt may succeed. */
  readonly retryable: boolean
  /** The remaining lines of a batch need not be tried. */
  readonly batch_fatal: boolean
  readonly status?: unknown
  readonly code?: string
  readonly detail?: unknown
  readonly help_url?: string
  readonly unit_index?: unknown
  readonly line?: unknown
}

export type SpeechAnswer<Result> =
  ({ readonly ok: true } & Result) | { readonly ok: false; readonly error: TtsStudioError }

export type SpeechPreviewRequest = {
  readonly text: string
  readonly provider: string
  readonly voice?: string
  readonly api_key?: string
  readonly speed?: number
  readonly options?: Readonly<Record<string, unknown>>
  readonly billing?: Billing
  readonly agent_id?: string
}

export interface SpeechPreview {
  readonly mime_type: string
  readonly audio_b64: string
}

export const readSpeechPreview: Reader<SpeechPreview> = shape<SpeechPreview>({ mime_type: text, audio_b64: text })

export type SpeechCostRequest = {
  readonly text: string
  readonly provider: string
  readonly voice?: string
  readonly speed: number
  readonly options?: Readonly<Record<string, unknown>>
  readonly split: 'lines'
  readonly billing: Billing
}

export interface SpeechCost {
  readonly free: boolean
  readonly billable_total: number
  readonly unit_label: string
  readonly usd_total: number | null
  readonly units_cached: number
  readonly units_total: number
  /** Date of the price table. */
  readonly as_of: string
}

export const readSpeechCost: Reader<SpeechCost> = shape<SpeechCost>({
  free: flag,
  billable_total: number,
  unit_label: text,
  usd_total: numberOrNull,
  units_cached: number,
  units_total: number,
  as_of: text,
})

/** A question about the user's own account at a speech service. */
export type SpeechAccountRequest = {
  readonly provider: string
  readonly options?: { readonly region?: string }
  readonly api_key?: string
}

export interface SpeechAccount {
  readonly provider: string
  readonly plan: string
  readonly status: string
  readonly remaining: number | null
  readonly used: number | null
  readonly limit: number | null
  readonly unit: string
  readonly reset_at: string | null
  readonly voices: number | null
  readonly models: readonly { readonly id: string; readonly label: string }[]
  readonly notes: readonly string[]
  /** What this application itself has used of the service. */
  readonly local_usage: SpeechUsage | null
}

export interface SpeechUsage {
  readonly today: number
  readonly month: number
  readonly month_krw: number | null
  readonly calls_month: number
  readonly unit_label: string
}

export const readSpeechAccount: Reader<SpeechAccount> = shape<SpeechAccount>({
  provider: text,
  plan: text,
  status: text,
  remaining: numberOrNull,
  used: numberOrNull,
  limit: numberOrNull,
  unit: text,
  reset_at: textOrNull,
  voices: numberOrNull,
  models: list(shape<{ id: string; label: string }>({ id: text, label: text })),
  notes: textsOf,
  local_usage: orNull(
    shape<SpeechUsage>({
      today: number,
      month: number,
      month_krw: numberOrNull,
      calls_month: number,
      unit_label: text,
    }),
  ),
})

export type RemoteVoicesRequest = SpeechAccountRequest & { readonly voice_ids?: readonly string[] }

export interface RemoteVoices {
  readonly voices: readonly Voice[]
  /** Asked ids that the service could not load. */
  readonly missing: readonly string[]
}

export const readRemoteVoices: Reader<RemoteVoices> = shape<RemoteVoices>({ voices: list(readVoice), missing: textsOf })
