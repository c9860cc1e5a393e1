import type { SystemId } from '../platform/platform.ts'

/** How the user gets the new version: by restarting, or by installing it anew from the download page. */
export type UpdateGuide = 'in-app' | 'mac' | 'manual'

const guideTexts: Readonly<Record<UpdateGuide, string>> = {
  'in-app':
    '새 버전이 나왔어요. 앱을 껐다 다시 켜면 바로 업데이트할 수 있어요 — 업데이트 전에는 새 작업을 시작할 수 없어요.',
  mac: '새 버전이 나왔어요. 다운로드 페이지에서 Mac용 새 버전을 받아 다시 설치해 주세요 — 업데이트 전에는 새 작업을 시작할 수 없어요.',
  manual:
    '새 버전이 나왔어요. 다운로드 페이지에서 새 버전을 받아 설치해 주세요 — 업데이트 전에는 새 작업을 시작할 수 없어요.',
}

/** The account service demands a newer application before any new work starts. */
export class UpdateRequiredError extends Error {
  override readonly name = 'UpdateRequiredError'
  readonly guide: UpdateGuide
  readonly downloadUrl: string

  constructor(guide: UpdateGuide, downloadUrl: string) {
    super(`update_required: ${guideTexts[guide]}`)
    this.guide = guide
    this.downloadUrl = downloadUrl
  }
}

export function updateGuideOf(system: SystemId, inAppUpdates: boolean): UpdateGuide {
  if (inAppUpdates) return 'in-app'
  return system === 'darwin' ? 'mac' : 'manual'
}
