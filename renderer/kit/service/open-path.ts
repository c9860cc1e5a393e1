import { showToast } from '../notices/toast.tsx'
import { failureSentence } from '../texts/task-errors.ts'
import type { Desktop } from './desktop-context.ts'

/** Opens a folder or file in the system's own program, or says why it can't be. */
export async function openPath(desktop: Pick<Desktop, 'shellOpenPath'>, path: string, heading = ''): Promise<void> {
  const problem = await desktop.shellOpenPath(path).catch((failure: unknown) => failure)
  if (problem) showToast({ kind: 'error', text: heading + failureSentence(problem, 'computer', '열지 못했어요.') })
}
