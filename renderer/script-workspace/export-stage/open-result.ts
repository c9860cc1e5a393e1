import { parentFolder } from '../../../common/path-parts.ts'
import type { ExportTargetProgress } from '../../../common/production/export-progress.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { draftTitle } from '../../production/export/draft-title.ts'
import { openCapcutOrFolder } from '../../production/export/open-capcut.ts'
import type { ScriptSession } from '../script-session.ts'
import type { WorkspaceTarget } from '../workspace-host.ts'

export interface OpenResult {
  readonly label: string
  readonly open: () => void
}

type FinishedExport = Pick<ExportTargetProgress, 'path' | 'nativeStatus'>

/** What Premiere can be shown: its project, or the folder when it would not open that. */
export function premiereOpenAction({ path = '', nativeStatus }: FinishedExport): {
  readonly label: string
  readonly path: string
} {
  if (nativeStatus !== 'error' && path) return { label: '프리미어에서 열기', path }
  return { label: '폴더 열기', path: parentFolder(path) }
}

/** What came out of an export, in a few words. */
export function resultTitle(target: WorkspaceTarget, { nativeStatus, path }: FinishedExport, title: string): string {
  if (target === 'premiere') return '프리미어 프로젝트를 만들었어요'
  if (nativeStatus === 'error') return '캡컷 초안을 만들었어요'
  return title ? `캡컷에 걸어뒀어요 — 「${draftTitle(title, path)}」` : '캡컷에 걸어뒀어요'
}

/** How the user gets to see what came out of an export. */
export function openResult(session: ScriptSession, target: WorkspaceTarget, made: FinishedExport): OpenResult {
  if (target === 'premiere') {
    const { label, path } = premiereOpenAction(made)
    return { label, open: () => session.host.get().onOpenPath?.(path) }
  }
  // CapCut doesn't know of the draft.
  if (made.nativeStatus === 'error') {
    return { label: '폴더 열기', open: () => session.host.get().onOpenPath?.(made.path ?? '') }
  }
  return { label: '캡컷 열기', open: () => openInCapcut(session, made.path ?? null) }
}

export function openInCapcut({ bridge }: Pick<ScriptSession, 'bridge'>, draftFolder: string | null): void {
  const { launchCapcut, shellOpenPath } = bridge
  void openCapcutOrFolder(draftFolder, { launchCapcut, shellOpenPath, showToast })
}
