import { type JsonRecord, recordOf, textsOf } from '../json-fields.ts'
import { flag, list, number, numberOrNull, oneOf, orNull, type Reader, shape, text, words } from '../json-shape.ts'

/** What the runner answers to the desks that make a short out of a link and what they find for it. */

export interface IssueReference {
  readonly url: string
  readonly title: string
  readonly top_text: string
  readonly cues: readonly ReferenceCue[]
}

export interface ReferenceCue {
  /** In seconds. */
  readonly start: number
  readonly text: string
}

export const readIssueReference: Reader<IssueReference> = shape<IssueReference>({
  url: text,
  title: words,
  top_text: text,
  cues: list(shape<ReferenceCue>({ start: number, text })),
})

/** What the reference tells of. The runner gets it back as it is; only a few of its fields are read here. */
export type FactCard = JsonRecord

export interface LongReference {
  readonly duration_sec: number
  readonly limit_sec: number
  readonly lane: string
  readonly title: string
}

/** A video that is too long for a reference is not read. */
export type PreparedReference =
  | { readonly long_reference: LongReference }
  | { readonly reference: IssueReference; readonly card: FactCard; readonly warnings: readonly string[] }

const readLongReference = shape<LongReference>({ duration_sec: number, limit_sec: number, lane: text, title: words })

export function readPreparedReference(value: unknown): PreparedReference {
  const answer = recordOf(value)
  if ('long_reference' in answer) return { long_reference: readLongReference(answer.long_reference) }
  return {
    reference: readIssueReference(answer.reference),
    card: recordOf(answer.card),
    warnings: textsOf(answer.warnings),
  }
}

/** A picture or video file on this computer. */
export interface IssuePhoto {
  readonly path: string
  /** The finished short prints it with the picture. */
  readonly source: string
  readonly domain: string
  readonly page_url: string
  readonly title: string
  readonly width: number
  readonly height: number
  /** By the user. */
  readonly added: boolean
}

const source = { source: text, domain: text, page_url: text, title: words }

export const readIssuePhoto: Reader<IssuePhoto> = shape<IssuePhoto>({
  ...source,
  path: text,
  width: number,
  height: number,
  added: flag,
})

/** A picture that was found, but not yet downloaded. */
export interface PhotoCandidate {
  readonly image_url: string
  readonly thumb: string
  readonly source: string
  readonly domain: string
  readonly page_url: string
  readonly title: string
}

export const readPhotoCandidate: Reader<PhotoCandidate> = shape<PhotoCandidate>({
  ...source,
  image_url: text,
  thumb: text,
})

export interface FoundPhotos {
  readonly photos: readonly IssuePhoto[]
  readonly query: string
  readonly warnings: readonly string[]
  readonly more_photos: readonly PhotoCandidate[]
}

export const readFoundPhotos: Reader<FoundPhotos> = shape<FoundPhotos>({
  photos: list(readIssuePhoto),
  query: words,
  warnings: textsOf,
  more_photos: list(readPhotoCandidate),
})

/** A video on a platform. Only the seconds that an export needs are ever downloaded. */
export interface IssueClip {
  readonly video_id: string
  readonly url: string
  readonly title: string
  readonly thumb: string
  readonly channel: string
  readonly date: string
  readonly duration_text: string
  readonly source: 'youtube' | 'tiktok' | 'instagram'
}

export const readIssueClip: Reader<IssueClip> = shape<IssueClip>({
  video_id: text,
  url: text,
  title: words,
  thumb: text,
  channel: words,
  date: text,
  duration_text: text,
  source: oneOf('youtube', 'tiktok', 'instagram'),
})

export interface FoundClips {
  /** What the search proposes. */
  readonly clips: readonly IssueClip[]
  readonly more_clips: readonly IssueClip[]
  readonly queries: readonly string[]
  readonly warnings: readonly string[]
}

export const readFoundClips: Reader<FoundClips> = shape<FoundClips>({
  clips: list(readIssueClip),
  more_clips: list(readIssueClip),
  queries: textsOf,
  warnings: textsOf,
})

/** The confirmed script. */
export interface IssueScript {
  readonly title: string
  readonly hook_top: string
  readonly hook_bottom: string
  readonly tone: string
  readonly lines: readonly IssueScriptLine[]
}

export interface IssueScriptLine {
  readonly text: string
  readonly visual: JsonRecord
  readonly fact_refs: readonly unknown[]
}

export const readIssueScript: Reader<IssueScript> = shape<IssueScript>({
  title: words,
  hook_top: text,
  hook_bottom: text,
  tone: text,
  lines: list(shape<IssueScriptLine>({ text, visual: recordOf, fact_refs: () => [] })),
})

/** What came out of an export, as the runner says it. */
export interface IssueExportAnswer {
  readonly target: 'capcut' | 'premiere'
  /** The draft lies among CapCut's own. */
  readonly installed: boolean
  readonly installed_path: string
  readonly draft_path: string
  readonly project_path: string
  readonly zip_path: string
  readonly duration_sec: number
  readonly sfx_count: number | null
  readonly warnings: readonly string[]
  readonly missing_lines: readonly number[]
  readonly install_error: string
  /** Files that were gone from the disk. */
  readonly left_out: readonly string[]
}

export const readIssueExport: Reader<IssueExportAnswer> = shape<IssueExportAnswer>({
  target: oneOf('capcut', 'premiere'),
  installed: flag,
  installed_path: text,
  draft_path: text,
  project_path: text,
  zip_path: text,
  duration_sec: number,
  sfx_count: numberOrNull,
  warnings: textsOf,
  missing_lines: list(number),
  install_error: text,
  left_out: textsOf,
})

/** What an export would have to make anew. */
export interface ExportWork {
  /** Lines that still need a voice. */
  readonly newLines: number
  readonly scenePickNeeded: boolean
}

export const readExportWork: Reader<ExportWork> = shape<ExportWork>({ newLines: number, scenePickNeeded: flag })

export const pickKinds = ['video', 'image', 'ai'] as const
export type PickKind = (typeof pickKinds)[number]

/** What is shown while some lines of the script are spoken. */
export interface SceneUnit {
  /** From 0. */
  readonly index: number
  /** Numbers of the script's lines, from 1. */
  readonly lines: readonly number[]
  readonly kind: string
  readonly entity: string
  readonly subject: string
  readonly why: string
  readonly note: string
  readonly pick: ScenePick | null
  /** How many more finds there are for it. */
  readonly alts: number
  /** The user has put something else here than what was found first. */
  readonly isChosen: boolean
}

export interface ScenePick {
  readonly kind: PickKind
  readonly path: string
  readonly start_sec: number
  readonly key: string
  readonly url: string
  readonly title: string
  readonly credit: string
  readonly score: number
  /** A picture file. */
  readonly poster: string
}

const pickKind = oneOf(...pickKinds)

export const readSceneUnit: Reader<SceneUnit> = shape<SceneUnit>({
  index: number,
  lines: list(number),
  kind: text,
  entity: text,
  subject: text,
  why: text,
  note: text,
  pick: orNull(
    shape<ScenePick>({
      kind: pickKind,
      path: text,
      start_sec: number,
      key: text,
      url: text,
      title: words,
      credit: words,
      score: number,
      poster: text,
    }),
  ),
  alts: number,
  isChosen: flag,
})

export interface SceneArticle {
  readonly id: string
  readonly site: string
  readonly published: string
  readonly title: string
  readonly url: string
}

export interface SceneCandidate {
  readonly key: string
  readonly kind: PickKind
  readonly poster: string
  readonly title: string
  readonly credit: string
  readonly url: string
}

export interface FoundScenes {
  readonly units: readonly SceneUnit[]
  /** How the reference looks. */
  readonly look: string
  readonly articles: readonly SceneArticle[]
  readonly found: readonly SceneCandidate[]
  readonly warnings: readonly string[]
}

const idText = (value: unknown) => (typeof value === 'number' ? String(value) : text(value))

export const readSceneArticle: Reader<SceneArticle> = shape<SceneArticle>({
  id: idText,
  site: words,
  published: text,
  title: words,
  url: text,
})

export const readFoundScenes: Reader<FoundScenes> = shape<FoundScenes>({
  units: list(readSceneUnit),
  look: text,
  articles: list(readSceneArticle),
  found: list(
    shape<SceneCandidate>({ key: text, kind: pickKind, poster: text, title: words, credit: words, url: text }),
  ),
  warnings: textsOf,
})

/** Whose desk a request comes from; the person-issue desk says nothing. */
export type IssueFamily = {
  readonly family?: 'shopping'
  readonly member?: 'shoppd2'
}
