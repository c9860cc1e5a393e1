import type { JsonRecord } from '../json-fields.ts'
import type { ProjectStatus } from './project-manifest.ts'

/** What a person-issue project keeps of its screen. Records without fields of their own here belong to the screen. */
export const issueStages = [
  'analyzed',
  'scripting',
  'researching',
  'ready',
  'exporting',
  'made',
  'export_failed',
] as const
export type IssueStage = (typeof issueStages)[number]

export function issueStatusOfStage(stage: IssueStage): ProjectStatus {
  if (stage === 'researching' || stage === 'exporting') return 'running'
  if (stage === 'made') return 'done'
  return stage === 'export_failed' ? 'failed' : 'stopped'
}

/** `Path` is a text while a screen works with the state, and a reference in the project's manifest. */
export type IssueState<Path = string> = {
  readonly input: {
    readonly url: string
    readonly addText: string
    readonly mode: 'reference' | 'arlith'
    readonly tone: 'story' | 'news'
    readonly targetSec: number
  }
  readonly board: {
    readonly reference: JsonRecord | null
    readonly card: JsonRecord | null
    readonly extract: JsonRecord | null
    readonly compose: JsonRecord | null
    /** Tells whether a later card has other fields. */
    readonly cardShape: string | null
  }
  readonly material: {
    readonly confirmed: boolean
    readonly script: JsonRecord | null
    readonly photos: readonly WithPath<Path>[] | null
    readonly photoQuery: string
    readonly photoOff: readonly Path[]
    readonly photoCands: readonly JsonRecord[]
    readonly candPath: Readonly<Record<string, Path>>
    readonly clipPool: readonly JsonRecord[] | null
    readonly clipOn: readonly string[]
    readonly clipSplit: number
    readonly clipQueries: readonly string[]
    readonly materials: readonly WithPath<Path>[] | null
    readonly warnPrepare: readonly string[]
    readonly warnPhotos: readonly string[]
    readonly warnClips: readonly string[]
  }
  readonly lastExport: {
    readonly result: IssueExportResult<Path> | null
    readonly style: IssueExportStyle<Path> | null
    readonly error: string | null
  }
}

export type WithPath<Path> = JsonRecord & { readonly path: Path }

/** The fields of an export's result that name what it made. */
export const exportPathFields = ['draft_path', 'zip_path', 'installed_path', 'project_path'] as const

export type IssueExportResult<Path = string> = {
  readonly target: 'capcut' | 'premiere'
  readonly duration_sec: number
  readonly warnings: readonly string[]
  readonly missing_lines: readonly number[]
  readonly installed?: boolean
  readonly install_error?: string
  readonly sfx_count?: number
  readonly native_status?: 'opened' | 'error'
  readonly native_error?: string
} & { readonly [Field in (typeof exportPathFields)[number]]?: Path }

export type IssueExportStyle<Path = string> = {
  readonly ttsProvider: string | null
  readonly ttsVoice: string | null
  readonly ttsSpeed: number | null
  readonly sfx: readonly SoundEffect<Path>[] | null
  readonly hasLogo: boolean
}

export type SoundEffect<Path = string> = {
  readonly gainDb: number
  readonly ref: { readonly builtin: string } | { readonly file: Path }
}

/** What the screen sends to be saved. */
export type IssueDocument = {
  readonly kind: 'issue'
  readonly stage: IssueStage
  readonly title: string
  readonly state: IssueState
}
