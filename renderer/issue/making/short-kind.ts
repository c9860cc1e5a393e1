import type { IssueScript } from '../../../common/issue/issue-records.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { HeldProject } from '../../production/saving/project-saving.ts'
import type { StageFaces } from '../../staff-pictures/progress-images.ts'
import type { LaneId } from '../rules/short-board.ts'
import type { ShortDesk } from './short-desk.ts'

/** Where the desks differ that make a short out of a link, beyond what they say. */
export interface ShortKind {
  readonly desk: ShortDesk
  readonly lanes: readonly StyleLane[]
  readonly faces: StageFaces
  /** Where a new short is made. Who is signed out gets a folder without a project. */
  readonly newFolder: (context: DeskContext) => Promise<NewFolder>
  /** Has the board saved into the project from now on; the shopping desks keep none. */
  readonly keepProject?: (context: DeskContext, project: HeldProject) => void
  /** The script is confirmed; now what it needs is looked for. */
  readonly onScript: (context: DeskContext, script: IssueScript) => void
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

/** An unknown lane is the member's own. */
export function laneStyle({ lanes }: Pick<ShortKind, 'lanes'>, mode: LaneId): string {
  const lane = lanes.find(({ id }) => id === mode) ?? lanes.at(-1)
  return lane?.style ?? ''
}
