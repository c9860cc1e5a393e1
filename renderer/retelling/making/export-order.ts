import type { IssuePhoto, IssueScript } from '../../../common/issue/issue-records.ts'
import type { ShortBoard } from '../short-board.ts'

/** An export as the user ordered it, which may have to wait until CapCut is closed. */
export interface ExportOrder {
  readonly script: IssueScript
  readonly workDir: string
  readonly materials: NonNullable<ShortBoard['materials']>
  /** Without them, those that lie on the desk when it begins. */
  readonly photos: readonly IssuePhoto[] | null
  /** Files that are no longer there. */
  readonly gone: readonly string[]
}
