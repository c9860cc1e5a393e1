import type { Desktop } from '../../kit/desktop-context.ts'
import { failureSentence } from '../../kit/task-errors.ts'
import { showToast } from '../../kit/toast.tsx'

/** Shows a folder in the system's own window, or says why it can't be. */
export async function openFolder(desktop: Pick<Desktop, 'shellOpenPath'>, path: string): Promise<void> {
  const refusal = await desktop.shellOpenPath(path).catch((failure: unknown) => failure)
  if (refusal) showToast({ kind: 'error', text: `폴더 열기 실패: ${failureSentence(refusal)}` })
}
