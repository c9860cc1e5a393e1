/*
 * Turns the app's speech calls into runner calls and checks what comes back. On its way a request
 * may gain the user's key, a preset model, the device token and the output folder; the answer then
 * passes a reader before the caller sees it. Studio calls are wrapped so that a failure returns as
 * a record, while the others let it through. Line recordings from the studio and from the quick
 * recorder share one guard against duplicates, and enter their cost once they succeed.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import {
  type NarrationRequest,
  type NarrationResult,
  type RemoteVoicesRequest,
  readNarrationResult,
  readRemoteVoices,
  readSpeechAccount,
  readSpeechCost,
  readSpeechPreview,
  type SpeechAccountRequest,
  type SpeechCostRequest,
  type SpeechPreviewRequest,
} from '../../common/speech/narration.ts'
import { readLocalVoiceModelStatus, readVoiceCatalog } from '../../common/speech/voice-catalogue.ts'
import type { VoicePresets } from '../account/voice-presets.ts'
import type { Account, Logger, Runner } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { OrderBook } from '../orders/order-book.ts'
import type { Platform, SystemFacts } from '../platform/platform.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { runnerToolsDir } from '../runner/runner-command.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { openNarrationFolder } from './narration-folder.ts'
import { ttsStudioCall } from './speech-error.ts'
import { exportTtsKey, type ReadSavedKey } from './speech-key.ts'

const minute = 60_000
const renderLimit = { timeoutMs: 90 * minute }
/**
 * A full day, 86,400,000 ms, where a recording gets 5,400,000 ms.
 */
const localPrefetchTimeoutMs = 24 * 60 * minute

export interface SpeechParts {
  readonly platform: Pick<Platform, 'system' | 'shell'>
  readonly log: Logger
  readonly runner: Runner
  readonly account: Pick<Account, 'deviceTokenParam'>
  readonly orders: Pick<OrderBook, 'costsOf'>
  readonly voicePresets: Pick<VoicePresets, 'withStudioPresetModel' | 'mergeVoicePresets'>
  readonly readSavedKey: ReadSavedKey
  readonly maskSecrets: (text: string) => string
  /** Where every recording is written. */
  readonly narrationOutDir: () => string
}

/** A script that is rendered as a whole; the runner knows its other fields. */
export type ScriptRenderRequest = {
  readonly provider: string
  readonly voice?: string
  readonly api_key?: string
  readonly output?: { readonly [extra: string]: unknown }
  readonly [extra: string]: unknown
}

/** Voices, previews and recordings of the six speech services. */
export function speechOperations(parts: SpeechParts) {
  const { runner, account, orders, voicePresets, narrationOutDir } = parts
  const { system, shell } = parts.platform
  const ask = askRunner(runner)
  const alone = soleOrders('이 글은 이미 녹음하는 중이에요 — 끝난 뒤 다시 눌러 주세요.')

  // A key in the request wins over the stored one. With neither, the request goes on as it came,
  // with no key added.
  const withTtsKey = (request: JsonRecord): JsonRecord => {
    const key = request.api_key || exportTtsKey(parts.readSavedKey, request.provider)
    return key ? { ...request, api_key: key } : request
  }
  // The token is spread last, so it replaces a field of the same name in the request.
  const withModelAndToken = async (request: JsonRecord): Promise<JsonRecord> => ({
    ...voicePresets.withStudioPresetModel(request),
    ...(await account.deviceTokenParam()),
  })

  /** The same lines are never spoken twice at a time. */
  const record = (
    { ledger, ...request }: NarrationRequest,
    withKey = (params: JsonRecord) => params,
    options?: typeof renderLimit,
  ): Promise<NarrationResult> => {
    // The token and the key stay out of the comparison: the same lines ordered under another
    // run_token still count as the same recording. Another provider or speed makes it a different
    // one.
    const { run_token, api_key: _key, ...what } = request
    // Costs are entered only for an order with both a ledger and a run_token; without them the
    // recording is made all the same.
    const enter = ledger && run_token ? orders.costsOf(ledger, run_token) : null
    return alone(JSON.stringify(what), async () => {
      // The folder is set last, so an out_dir in the request cannot replace it.
      const params = { ...(await withModelAndToken(withKey(request))), out_dir: narrationOutDir() }
      const result = await ask('tts.render_lines', readRecording, params, options)
      // Reached only after a recording that could be read: a failed one enters nothing, and one
      // without usage enters 0.
      enter?.({ voices: result.usage?.local_usd ?? 0 })
      return result
    })
  }

  return {
    ttsVoices: async (
      _call: Call,
      request?: { readonly providers?: readonly string[]; readonly billing?: 'company' | 'byok' },
    ) => {
      // The list is checked before the presets are merged in, so a broken answer fails here and
      // doesn't turn into a catalogue of presets alone.
      const voices = await voicePresets.mergeVoicePresets(
        withList(await runner.call('tts.voices', request ?? {}), 'providers'),
        request?.billing,
      )
      const catalogue = readVoiceCatalog(voices)
      if (hasLocalVoiceEngine(system)) return catalogue
      // The runner may list the local engine even where its program is absent, so it is taken out
      // here.
      return { ...catalogue, providers: catalogue.providers.filter(({ name }) => name !== 'local') }
    },
    ttsLocalStatus: async () =>
      hasLocalVoiceEngine(system) ? ask('tts.local_status', readLocalVoiceModelStatus) : unsupportedLocalTtsStatus,
    // Without the engine the call ends here and the runner is not asked. Only an explicit true
    // asks for a reset.
    ttsLocalPrefetch: async (_call: Call, request?: { readonly reset?: boolean }) =>
      hasLocalVoiceEngine(system)
        ? ask(
            'tts.local_prefetch',
            readLocalVoiceModelStatus,
            { reset: request?.reset === true },
            { timeoutMs: localPrefetchTimeoutMs },
          )
        : unsupportedLocalTtsStatus,

    ttsPreview: async (_call: Call, request: SpeechPreviewRequest) =>
      ask('tts.preview', readSpeechPreview, await withModelAndToken(request)),

    ttsRenderScript: (_call: Call, request: ScriptRenderRequest) =>
      ttsStudioCall(request.provider, parts, async () => {
        // A dir from the caller is dropped and base_dir is set last, so the request names the
        // app's own folder; the other output fields go through.
        const { dir: _replaced, ...output } = recordOf(request.output)
        const params = await withModelAndToken(withTtsKey(request))
        const placed = { ...params, output: { ...output, base_dir: narrationOutDir() } }
        return ask('tts.render_script', readRecording, placed, renderLimit)
      }),
    // The guard runs inside the wrapper, so the refusal of a duplicate also comes back as an ok:
    // false answer.
    ttsStudioRenderLines: (_call: Call, request: NarrationRequest) =>
      ttsStudioCall(request.provider, parts, () => record(request, withTtsKey, renderLimit)),
    /** The desks' quick recorder: it brings its own key, and shows a failure as it is. */
    ttsRenderLines: (_call: Call, request: NarrationRequest) => record(request),

    ttsRemoteVoices: (_call: Call, request: RemoteVoicesRequest) =>
      ttsStudioCall(request.provider, parts, async () =>
        ask('tts.remote_voices', (answer) => readRemoteVoices(withList(answer, 'voices')), withTtsKey(request)),
      ),
    ttsCheckAccount: (_call: Call, request: SpeechAccountRequest) =>
      ttsStudioCall(request.provider, parts, async () =>
        ask('tts.check_account', readSpeechAccount, withTtsKey(request)),
      ),
    // An estimate gets the preset model, but neither the stored key nor the device token.
    ttsEstimateCost: (_call: Call, request: SpeechCostRequest) =>
      ttsStudioCall(request.provider, parts, () =>
        ask('tts.estimate_cost', readSpeechCost, voicePresets.withStudioPresetModel(request)),
      ),

    ttsDefaultOutDir: () => narrationOutDir(),
    ttsOpenOutDir: () => openNarrationFolder(narrationOutDir(), shell, system.id),

    voiceAddLines: (_call: Call, lines: readonly string[]) => ask('voice.add_lines', recordOf, { lines }),
    voiceInfo: () => ask('voice.info', recordOf),
  }
}

/** Only macOS builds may come without the engine's program; elsewhere the runner knows. */
function hasLocalVoiceEngine(system: Pick<SystemFacts, 'id' | 'applicationRoot' | 'resourcesRoot'>): boolean {
  // Other systems answer true without a look at the disk; on macOS a missing tools folder counts
  // as no engine.
  if (system.id !== 'darwin') return true
  const tools = runnerToolsDir(system)
  return tools !== null && existsSync(path.join(tools, 'qwen-tts', 'qwen_tts'))
}

/**
 * Built by the same reader as the runner's answer, so callers handle one shape for both.
 */
const unsupportedLocalTtsStatus = readLocalVoiceModelStatus({
  state: 'absent',
  phase: 'download',
  platform_unsupported: true,
})

/** What isn't what was asked for is a failure, never an empty list. */
function withList(answer: unknown, field: string): unknown {
  // Hands back the whole answer, not the list alone, because the readers that follow take the
  // surrounding record.
  if (Array.isArray(recordOf(answer)[field])) return answer
  throw new Error('목소리 목록을 읽지 못했어요 — 잠시 뒤 다시 열어 주세요.')
}

function readRecording(answer: unknown): NarrationResult {
  const result = readNarrationResult(answer)
  // An empty file list passes when srt or srt_error is set; only an answer with none of the three
  // fails.
  if (result.files.length > 0 || result.srt !== null || result.srt_error !== null) return result
  throw new Error('녹음한 파일이 오지 않았어요 — 다시 눌러 주세요.')
}
