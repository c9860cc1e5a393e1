import type { LongformResult } from '../../../common/longform/longform-result.ts'

/** Where a delivered draft lies: in CapCut already, or still in the folder where it was built. */

type Delivered = Pick<LongformResult, 'editor' | 'draftPath' | 'projectPath'>

export function isBuildDraftPath(path: string): boolean {
  const parts = path
    .trim()
    .split(/[\\/]+/)
    .filter((part) => part !== '')
  return parts.length >= 3 && parts.at(-2)?.toLowerCase() === '_build'
}

export const isNetworkPath = (path: string) => /^[\\/]{2}/.test(path)

/** One draft has one key, however its path is written. */
export const normaliseDraftPath = (path: string) =>
  path
    .replaceAll(/[\\/]+/g, '/')
    .replace(/\/$/, '')
    .toLowerCase()

const needsCapcutInstall = ({ editor, draftPath }: Pick<LongformResult, 'editor' | 'draftPath'>) =>
  editor !== 'premiere' && isBuildDraftPath(draftPath)

export const isPremiereDelivered = ({ editor, projectPath }: Delivered) => editor === 'premiere' && Boolean(projectPath)

const pendingInstallNote =
  '초안은 만들었는데, 그때 캡컷을 찾지 못해 아직 캡컷에 안 넣었어요 — CapCut 을 설치하고 한 번 켠 뒤 「캡컷에 넣고 열기」를 눌러 주세요.'

const openLabels = {
  chat: ['🎬 캡컷에 넣고 열기', '🎬 캡컷 열기'],
  card: ['캡컷에 넣고 열기 →', '캡컷 열기 — 프로젝트 목록 맨 위에 있어요 →'],
  result: ['캡컷에 넣고 열기 →', '캡컷 열기 →'],
} as const

export function capcutButtonLabel(result: Delivered, place: keyof typeof openLabels): string {
  const [install, open] = openLabels[place]
  return needsCapcutInstall(result) ? install : open
}

export const capcutOpenedNote = (result: Delivered): string =>
  needsCapcutInstall(result)
    ? '캡컷에 넣고 열어 볼게요 — 어떻게 됐는지는 오른쪽 아래 알림으로 알려 드려요.'
    : '캡컷을 열었어요 — 프로젝트 목록 맨 위에 있어요.'

export const deliveredDraftLine = (result: Delivered, name: string): string =>
  needsCapcutInstall(result)
    ? `${name}가 ${pendingInstallNote}`
    : `${name}가 캡컷에 초안을 올려뒀어요 — 이제 확인만 해주세요!`

export const deliveredDraftNote = (result: Delivered): string =>
  needsCapcutInstall(result) ? pendingInstallNote : '캡컷에 초안을 올려뒀어요.'
