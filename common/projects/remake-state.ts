import type { JsonRecord } from '../json-fields.ts'
import type { ProjectStatus } from './project-manifest.ts'

/** What a remake project keeps of its screen. Records without fields of their own here belong to the screen. */
export const remakeStages = ['compose', 'made', 'export_failed'] as const
export type RemakeStage = (typeof remakeStages)[number]

export function remakeStatusOfStage(stage: RemakeStage): ProjectStatus {
  if (stage === 'made') return 'done'
  return stage === 'export_failed' ? 'failed' : 'stopped'
}

/** `Path` and `Subtitle` are texts while a screen works with the state, and references in the project's manifest. */
export type RemakeState<Path = string, Subtitle = string> = {
  readonly srcUrl: string
  readonly remakeWork: RemakeWork | null
  /** The original's subtitle file. */
  readonly remakeSrt: Subtitle | null
  readonly extract: JsonRecord | null
  readonly compose: JsonRecord | null
  readonly match: {
    readonly status: MatchStatus
    readonly original: JsonRecord | null
    readonly origPickMiss: WorkFile | null
    readonly error: string | null
  }
  /** Tells private originals apart from others that lie in their place later. */
  readonly originals: { readonly algo: number | null; readonly files: readonly OriginalFileEntry[] }
  readonly exports: readonly RemakeExportEntry<Path>[]
  readonly exportError: string | null
  readonly merrit: MerritBoard | null
}

export const matchStatuses = ['pending', 'done', 'failed', 'skipped'] as const
export type MatchStatus = (typeof matchStatuses)[number]

export type RemakeWork = {
  readonly title: string
  readonly fileCount: number
  readonly files: readonly WorkFile[]
}

export type WorkFile = {
  readonly video_id: string
  readonly file_name: string
  readonly file_path: string
}

export type OriginalFileEntry = {
  readonly video_id: string
  readonly file_name: string
  readonly size: number | null
  readonly mtime: number | null
  readonly headTailSha: string | null
}

export const remakeExportTargets = ['capcut', 'install', 'premiere'] as const

export type RemakeExportEntry<Path = string> = {
  readonly target: (typeof remakeExportTargets)[number]
  readonly dest: Path | null
  readonly at: string
  readonly warnings: readonly string[]
  readonly style: {
    readonly ttsProvider: string | null
    readonly ttsVoice: string | null
    readonly ttsSpeed: number | null
    readonly naLines: number
    readonly cutMedia: number
    readonly hasLayout: boolean
  }
}

export type MerritBoard = {
  readonly status: 'idle' | 'running' | 'done' | 'error'
  readonly items: readonly JsonRecord[]
  readonly queries: readonly string[]
  readonly warnings: readonly string[]
  /** Which medium each line shows. */
  readonly cut: readonly (readonly [line: number, item: JsonRecord])[]
  readonly lineQueries?: readonly number[]
  readonly basis?: readonly string[]
}

/** What the screen sends to be saved. */
export type RemakeDocument = {
  readonly kind: 'remake'
  readonly stage: RemakeStage
  readonly title: string
  readonly state: RemakeState
}
