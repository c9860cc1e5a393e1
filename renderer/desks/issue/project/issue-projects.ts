import { patchStore } from '../../../../common/store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { closeProjectToken } from '../../../office/state/project-tokens.ts'
import { onDraftChange } from '../../../production/draft/production-stores.ts'
import { type ProjectKeeping, scheduleProjectSave } from '../../../production/saving/project-saving.ts'
import { issueBoard } from '../issue-board.ts'
import { buildIssueManifest } from './issue-manifest.ts'

const { board, progress, member } = issueBoard

/** How the desk keeps its board in projects. A folder that is gone took the short's pictures with it. */
export const issueProjects: ProjectKeeping = {
  projectOn: () => board.get().project?.id ?? null,
  record: () => buildIssueManifest(board.get(), progress.get()?.stage ?? null),
  withoutProject: () => patchStore(board, { project: null }),
}

// Whatever changes on the board and in its script is saved, also while no office shows.
const save = () => scheduleProjectSave(member)
board.subscribe(save)
progress.subscribe(save)
onDraftChange((extract) => {
  if (extract === board.get().extract) save()
})

/** Keeps the desk's project open from one office to the next, as a demanded update comes between them. */
let tokenBetween: string | null = null

/** The office holds the project that lies on the desk. Returns the function that ends it. */
export function holdIssueProject({ bridge, tokens }: Pick<DeskContext, 'bridge' | 'tokens'>): () => void {
  // Another account finds an empty desk.
  if (tokenBetween && board.get().project) tokens.hold(member, tokenBetween)
  else closeProjectToken(bridge, tokenBetween)
  tokenBetween = null
  return () => {
    if (board.get().project) tokenBetween = tokens.takeAway(member)
  }
}
