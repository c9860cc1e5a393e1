import type { UnderPassingToken } from '../../common/app/run-token.ts'
import type { IssueScript, LongReference } from '../../common/issue/issue-records.ts'
import type { DeskContext } from '../office/actions/desk-context.ts'
import type { OrderTask } from '../office/actions/orders.ts'
import type { HeldProject } from '../production/saving/project-saving.ts'
import type { ExplainedStep } from '../production/start/explained-steps.tsx'
import type { StageFaces } from '../staff-pictures/progress-images.ts'
import type { StyleProfile } from '../style-editor/style-profile.ts'
import type { LaneId } from './short-board.ts'
import type { ShortDesk } from './short-desk.ts'

/** Where the desks differ that make a short out of a link. */
export interface ShortKind {
  readonly desk: ShortDesk
  readonly lanes: readonly StyleLane[]
  /** The member at work, in small pictures. */
  readonly frames: readonly string[]
  readonly faces: StageFaces
  readonly texts: ShortTexts
  /** Where a new short is made. Who is signed out gets a folder without a project. */
  readonly newFolder: (context: DeskContext, request: FolderRequest) => Promise<NewFolder>
  /** Has the board saved into the project from now on; the shopping desks keep none. */
  readonly keepProject?: (context: DeskContext, project: HeldProject) => void
  /** The user has confirmed the script. */
  readonly onScript: (context: DeskContext, script: IssueScript) => void
  /** Looks for what goes with the script. */
  readonly research: CarryOutShort
  /** Has one scene show something else, where the script is cut into scenes. */
  readonly changeScene?: CarryOutShort
  /** What the desk adds to an export. */
  readonly exportExtras?: (style: StyleProfile) => { readonly request: object; readonly style: object }
  /** How long an export takes is learned for the shopping desks alone. */
  readonly learnsWait?: true
}

/** Carries out an order on the short that lies on the desk. */
export type CarryOutShort = (context: DeskContext, desk: ShortDesk, task: OrderTask<'shortWork'>) => Promise<void>

interface FolderRequest extends UnderPassingToken {
  readonly jobId: string
}

export interface NewFolder {
  readonly dir: string
  readonly projectId?: string
  readonly openToken?: string
}

/** A manner in which scripts are written. */
export interface StyleLane {
  readonly id: LaneId
  readonly icon: string
  readonly name: string
  readonly desc: string
  readonly color: string
  /** As the script writer calls it. */
  readonly style: string
}

/** What a desk says while it asks for a link and reads what lies behind it. */
export interface ShortTexts {
  readonly card: { readonly title: string; readonly tag: string; readonly quote: string }
  readonly linkHead: string
  readonly linkMissing: string
  readonly keywordExamples: string
  readonly methodHead: string
  readonly afterConfirm: ExplainedStep
  readonly longReference: (info: LongReference) => LongReferenceNotice
  /** The note with which a link was handed over stands beside it. */
  readonly tellsHandOver?: true
}

export interface LongReferenceNotice {
  readonly head: string
  readonly body: string
  /** The manner in which the user may go on with it all the same. */
  readonly goOn?: { readonly lane: LaneId; readonly label: string }
}

/** An unknown lane is the member's own. */
export function laneStyle({ lanes }: Pick<ShortKind, 'lanes'>, mode: LaneId): string {
  const lane = lanes.find(({ id }) => id === mode) ?? lanes.at(-1)
  return lane?.style ?? ''
}
