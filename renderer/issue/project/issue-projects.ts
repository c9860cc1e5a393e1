import { onDraftChange } from '../../production/draft/production-stores.ts'
import { type ProjectKeeping, scheduleProjectSave } from '../../production/saving/project-saving.ts'
import { issueBoard } from '../issue-board.ts'
import { buildIssueManifest } from './issue-manifest.ts'

const { board, progress, member } = issueBoard

/** How the desk keeps its board in projects. A folder that is gone took the short's pictures with it. */
export const issueProjects: ProjectKeeping = {
  projectOn: () => board.get().project?.id ?? null,
  record: () => buildIssueManifest(board.get(), progress.get()?.stage ?? null),
}

/** Saves whatever changes on the board and in its script. Gives the function that ends it. */
export function saveIssueChanges(): () => void {
  const save = () => scheduleProjectSave(member)
  const leaves = [
    board.subscribe(save),
    progress.subscribe(save),
    onDraftChange((extract) => {
      if (extract === board.get().extract) save()
    }),
  ]
  return () => {
    for (const leave of leaves) leave()
  }
}
