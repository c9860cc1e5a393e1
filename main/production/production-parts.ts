import type { RemakeExportEntry } from '../../common/projects/remake-state.ts'
import type { FoundSegment, SearchResult } from '../../common/search/search-result.ts'
import type { VoicePresets } from '../account/voice-presets.ts'
import type { Account, Logger, Runner, RunnerParams } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { Platform } from '../platform/platform.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import type { ReadSavedKey } from '../speech/speech-key.ts'

/** Said to whoever orders a short that is being made already. */
export const shortUnderWay = '이 쇼츠는 이미 만드는 중이에요 — 끝난 뒤 다시 눌러 주세요.'

/** What the production and speech operations need of the rest of the service process. */
export interface ProductionParts {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'application'>
  readonly log: Logger
  readonly runner: Runner
  readonly runs: RunTokens
  readonly account: Pick<Account, 'deviceTokenParam'>
  readonly voicePresets: Pick<VoicePresets, 'withPresetModel' | 'refreshVoicePresetsNow'>
  readonly readSavedKey: ReadSavedKey
  readonly devEnv: (name: string) => string | undefined
  /** Fails while the account service demands a newer application. */
  readonly requireCurrentAppVersion: () => void
  readonly library: OriginalsLibrary
  readonly exportFolders: ExportFolders
  /** Opens a written project in its editor, without waiting long for it. */
  readonly openProject: (
    path: string,
  ) => Promise<{ readonly ok: true } | { readonly ok: false; readonly error: string }>
  /** Whether the video platform shows a video as a short; null when it cannot tell. */
  readonly probeVideoForm: (videoId: string) => Promise<'shorts' | 'long' | null>
}

/** What remakes need beyond that. */
export interface RemakeParts extends ProductionParts {
  readonly account: Pick<Account, 'deviceTokenParam' | 'session'>
  /** Has the channel monitor of the account move a video to what has been made. */
  readonly markRemade: (call: Call, videoUrl: string, email: string) => Promise<void>
  /** Notes what an export has made in the project that a desk holds under this token. */
  readonly beginExportRecord: (t: unknown) => (entry: RemakeExportEntry) => Promise<void>
}

/** The user's original films, as far as a production looks things up in them. */
export interface OriginalsLibrary {
  /** Paths of the films whose index is complete, in the library's order. */
  completedFiles(): Promise<readonly string[]>
  /** Adds what the screens show of each matched original. */
  enrichSearchResult(result: SearchResult<FoundSegment>): Promise<SearchResult>
}

export interface ExportFolders {
  /** Where an export made in this work folder belongs, as runner parameters. */
  exportDirParams(workFolder?: string): RunnerParams
}
