import type { ToastRecord } from '../../../common/app/toast.ts'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'

const capcutHint = '캡컷을 직접 켜면 프로젝트 목록 맨 위에 있어요.'
const unknownError = '알 수 없는 오류'

/**
 * What to tell the user when CapCut didn't start. The folder outcome is null when there was no draft folder to open
 * instead, empty when it opened, else the reason why it didn't.
 */
export function capcutFallbackToast(launchError: string | null, folderOutcome: string | null): ToastRecord {
  const error = launchError || unknownError
  if (folderOutcome === null) return { kind: 'error', text: `캡컷을 열지 못했어요 — ${error} ${capcutHint}` }
  if (folderOutcome) {
    return { kind: 'error', text: `캡컷도 초안 폴더도 열지 못했어요 — ${error} · ${folderOutcome} ${capcutHint}` }
  }
  return { kind: 'info', text: `캡컷을 열지 못해 초안 폴더를 대신 열었어요 — ${error} ${capcutHint}` }
}

export interface OpenCapcutParts {
  launchCapcut(): Promise<{ readonly ok: boolean; readonly error?: string | null }>
  /** Answers an empty text when the folder opened, else why it didn't. */
  shellOpenPath(path: string): Promise<string>
  showToast(toast: ToastRecord): void
}

/** Starts CapCut; where that fails, opens the draft's folder and says so. Tells whether CapCut started. */
export async function openCapcutOrFolder(draftFolder: string | null, parts: OpenCapcutParts): Promise<boolean> {
  const launch = await parts.launchCapcut().catch((failure) => ({ ok: false, error: cleanInvokeError(failure) }))
  if (launch.ok) return true
  const folderOutcome = draftFolder
    ? await parts.shellOpenPath(draftFolder).catch((failure) => cleanInvokeError(failure) || unknownError)
    : null
  parts.showToast(capcutFallbackToast(launch.error ?? null, folderOutcome))
  return false
}
