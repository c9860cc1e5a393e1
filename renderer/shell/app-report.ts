import type { Desktop } from '../kit/service/desktop-context.ts'

export interface AppReportOutcome {
  readonly ok: boolean
  readonly text: string
}

const failedText = '오류 보고를 저장하지 못했어요 — 잠시 뒤 다시 해 주세요.'

/** Saves the masked report of the application where the user chooses; null when the user changed their mind. */
export async function saveAppReport(desktop: Pick<Desktop, 'projectsAppReport'>): Promise<AppReportOutcome | null> {
  try {
    const answer = await desktop.projectsAppReport()
    switch (answer.status) {
      case 'saved':
        return { ok: true, text: `「${answer.fileName}」로 저장했어요 — 카톡·메일로 보내 주세요.` }
      case 'cancelled':
        return null
      case 'failed':
        return { ok: false, text: answer.message }
    }
  } catch {
    return { ok: false, text: failedText }
  }
}
