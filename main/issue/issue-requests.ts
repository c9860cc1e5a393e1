import type { UnderPassingToken, UnderRunToken } from '../../common/app/run-token.ts'
import type {
  FactCard,
  IssueClip,
  IssueFamily,
  IssuePhoto,
  IssueScript,
  PhotoCandidate,
} from '../../common/issue/issue-records.ts'

/** What the desks that make a short out of a link ask for. All but the fields that are read here is the runner's business. */

export type InWorkFolder = IssueFamily & UnderRunToken & { readonly work_dir: string }

type OnShort = InWorkFolder & { readonly job_id: string }

/** The user searches by hand, too. */
type Search = OnShort & UnderPassingToken

export type ReadingRequest = OnShort & {
  readonly url: string
  readonly tone: string
  readonly target_sec: number
  readonly lane: string
  readonly allow_long_reference?: boolean
}

export type ClipsRequest = Search & {
  readonly card: FactCard
  /** Beside the usual ones, or in their place. */
  readonly extra_queries?: readonly string[]
  readonly exact_queries?: readonly string[]
}

export type PhotosRequest = ClipsRequest & {
  readonly max?: number
  readonly candidates_only?: boolean
  readonly have_paths?: readonly string[]
}

export type CandidateRequest = InWorkFolder & UnderPassingToken & { readonly candidate: PhotoCandidate }

export type SourceRequest = IssueFamily & UnderPassingToken & { readonly path: string; readonly job_id: string }

export type ScenesRequest = Search & {
  readonly lines: readonly string[]
  readonly reference_url: string
  readonly card?: FactCard
  readonly extra_queries?: readonly string[]
  /** One scene is changed, or looked for. */
  readonly redo?: { readonly unit: number; readonly action: string; readonly key?: string; readonly query?: string }
}

type WithVoice = {
  readonly tts_provider?: string
  readonly tts_voice?: string
  readonly tts_speed?: number
}

type MadeOf = WithVoice & {
  readonly script: IssueScript | null
  readonly photos: readonly IssuePhoto[]
  readonly materials: readonly object[]
  readonly layout: string
}

export type ExportPlanRequest = InWorkFolder & UnderPassingToken & MadeOf & { readonly sfx: readonly string[] }

export type ExportRequest = OnShort &
  MadeOf & {
    readonly target: string
    readonly clips: readonly IssueClip[]
    readonly reference_url: string
    readonly sfx: readonly { readonly path: string; readonly gain_db: number }[]
    readonly style: object
    readonly scene_plan?: readonly object[]
  }
