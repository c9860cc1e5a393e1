import type {
  FactCard,
  IssueClip,
  IssueExportAnswer,
  IssuePhoto,
  IssueReference,
  IssueScript,
  LongReference,
  PhotoCandidate,
  SceneArticle,
  SceneUnit,
} from '../../common/issue/issue-records.ts'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import type { IssueExportStyle, IssueState, WithPath } from '../../common/projects/issue-state.ts'

/**
 * Everything that lies on a desk which makes a short out of a link: a person's story, or a product. It outlives the
 * screen, and the person-issue desk keeps it in a project.
 */
export interface ShortBoard {
  /** What this short is made of; the user types the link of the next one elsewhere. */
  readonly url: string
  /** Words that are searched for beside the card's own. */
  readonly addText: string
  readonly tone: IssueState['input']['tone']
  readonly targetSec: number
  readonly mode: LaneId

  readonly workDir: string | null
  readonly reference: IssueReference | null
  readonly card: FactCard | null
  /** Key of the working script, so never a copy. */
  readonly extract: ReferenceExtract | null
  /** Shown until the user says what to do about it. */
  readonly longRef: LongReference | null
  readonly script: IssueScript | null
  readonly confirmed: boolean

  readonly photos: readonly IssuePhoto[] | null
  readonly photoQuery: string
  /** Paths that the user left out. */
  readonly photoOff: readonly string[]
  readonly photoCands: readonly PhotoCandidate[]
  /** A candidate's picture address to its downloaded file. */
  readonly candPath: Readonly<Record<string, string>>
  readonly clipPool: readonly IssueClip[] | null
  readonly clipOn: readonly string[]
  /** How many at the head of the pool the search proposed. */
  readonly clipSplit: number
  readonly clipQueries: readonly string[]
  /** Only projects of earlier versions bring some. */
  readonly materials: readonly WithPath<string>[] | null

  /** Null before the first search. */
  readonly scenes: readonly SceneUnit[] | null
  readonly sceneLook: string
  readonly sceneArticles: readonly SceneArticle[]
  /** Since the last search or export. */
  readonly scenesChanged: boolean

  /** What a reopened project has lost; it holds until something is made or looked for anew. */
  readonly warnReopened: readonly string[]
  readonly warnPrepare: readonly string[]
  readonly warnPhotos: readonly string[]
  readonly warnClips: readonly string[]
  readonly warnScenes: readonly string[]
  readonly error: string | null

  readonly result: IssueExportAnswer | null
  readonly exportOutcome: 'none' | 'running' | 'done' | 'failed'
  /** Once at least, whatever has been changed since. */
  readonly isDelivered: boolean
  readonly lastExportStyle: IssueExportStyle | null
  /** What a reopened project was in the middle of. */
  readonly stall: Stall | null
  readonly project: BoardProject | null
}

export type LaneId = IssueState['input']['mode']

export interface Stall {
  readonly kind: 'research' | 'export'
  readonly detail: string | null
}

export interface BoardProject {
  readonly id: string
  /** It comes from an earlier day, so some of its files may be gone and its voices may be paid for. */
  readonly reopened: boolean
  /** A newer application wrote it: nothing is saved. */
  readonly viewOnly: boolean
}

export const emptyBoard: ShortBoard = {
  url: '',
  addText: '',
  tone: 'story',
  targetSec: 55,
  mode: 'arlith',
  workDir: null,
  reference: null,
  card: null,
  extract: null,
  longRef: null,
  script: null,
  confirmed: false,
  photos: null,
  photoQuery: '',
  photoOff: [],
  photoCands: [],
  candPath: {},
  clipPool: null,
  clipOn: [],
  clipSplit: 0,
  clipQueries: [],
  materials: null,
  scenes: null,
  sceneLook: '',
  sceneArticles: [],
  scenesChanged: false,
  warnReopened: [],
  warnPrepare: [],
  warnPhotos: [],
  warnClips: [],
  warnScenes: [],
  error: null,
  result: null,
  exportOutcome: 'none',
  isDelivered: false,
  lastExportStyle: null,
  stall: null,
  project: null,
}

/** How shorts are told is all that a new beginning keeps. */
export function clearedBoard({ tone, targetSec, mode }: ShortBoard): ShortBoard {
  return { ...emptyBoard, tone, targetSec, mode }
}
