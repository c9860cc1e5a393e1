import type { IssueScript } from '../../../common/issue/issue-records.ts'

/** An export as the user ordered it, which may have to wait until CapCut is closed. */
export interface ExportOrder {
  readonly script: IssueScript
  readonly workDir: string
  /** Files that are no longer there. */
  readonly gone: readonly string[]
}
