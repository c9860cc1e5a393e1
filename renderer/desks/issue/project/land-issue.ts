import type { JsonRecord } from '../../../../common/json-fields.ts'
import { patchStore } from '../../../../common/store.ts'
import type { ProjectOpening } from '../../../office/projects/project-opening.ts'
import { parseDraft, restoreDraft } from '../../../production/draft/production-draft.ts'
import { landScriptProject } from '../../../production/reopening/land-script-project.ts'
import { registerProjectSave } from '../../../production/saving/project-saving.ts'
import { shortTaken } from '../../../retelling/link/typed-for-short.ts'
import { beginScript } from '../../../retelling/making/script-work.ts'
import { agreesToLeave, isSafe } from '../../../retelling/making/start-over.ts'
import { dropWork, isAtWork } from '../../../retelling/short-desk.ts'
import { issueBoard } from '../issue-board.ts'
import { issueKind } from '../issue-kind.ts'
import { buildIssueManifest, readStoredIssue } from './issue-manifest.ts'
import { issueProjects } from './issue-projects.ts'

/** Puts a stored short about a person on its desk. Tells whether it lies there now. */
export async function landIssue(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  const { manifest, dir, compat, projectId, openToken, mode } = opened
  const project = { id: projectId, reopened: true, viewOnly: mode === 'view' }
  // What the folder refused to take has outlived a restart on the desk, and is newer than the project.
  const isOnDesk = () => {
    const { project: held, card, workDir } = issueBoard.board.get()
    return !project.viewOnly && held === null && card !== null && workDir === dir
  }
  // What is being made stays in any case, and landing says so.
  const isToAsk = !isOnDesk() && !isSafe(issueBoard) && !isAtWork(context, issueBoard)
  if (isToAsk && !(await agreesToLeave(context))) return false
  const stored = readStoredIssue({ manifest, dir, degraded: compat.degraded, project })
  return landScriptProject(opening, stored, ({ board, compose }) => {
    const hold = (record: JsonRecord | null) =>
      registerProjectSave(context, issueProjects, issueBoard.member, { projectId, t: openToken }, record)
    if (isOnDesk()) {
      hold(null)
      patchStore(issueBoard.board, { project })
      return
    }
    const before = issueBoard.board.get()
    // Its project has its link.
    if (before.card && before.project) shortTaken(issueBoard.member, before)
    dropWork(issueBoard)
    const draft = parseDraft(compose)
    if (board.extract && draft) restoreDraft(board.extract, draft)
    issueBoard.board.set(board)
    beginScript(context, issueKind)
    if (project.viewOnly) return
    // Nothing is written back before the user changes something.
    hold(opened.isUnwritten ? null : buildIssueManifest(board, null))
  })
}
