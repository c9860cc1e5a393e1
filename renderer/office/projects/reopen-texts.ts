import type { OpenedProject } from '../../../common/projects/open-result.ts'
import { cardDateText } from '../../../common/staff/recent-projects.ts'
import type { ConfirmOptions } from '../../kit/dialogs/confirm.tsx'

/** What screens say about a project that comes back. */

const newerWriterText = '보기만 할 수 있어요. 이어서 만들려면 앱을 업데이트해 주세요.'
export const viewOnlyNewerText = `새 버전에서 만든 프로젝트예요 — ${newerWriterText}`
const importedLockText = '넘겨받은 프로젝트는 안전을 위해 대본 고치기를 막아 두었어요 — 조립·썸네일은 돼요.'
export const noSourceText = '원본 영상이 없어요'
export const fillSourceFirstText = '원본을 채운 뒤에 조립할 수 있어요.'
export const pickOwnFileLabel = '내 파일 지정'
export const refetchSourceLabel = '원본 다시 받기'
export const continueLabel = '이어서 만들기'
export const atThatTimeText = '(그때 기준)'
export const resumeButton = { label: '↻ 이어서 만들기', action: 'resume' } as const
export const unfinishedAssemblyText = '지난번 조립이 끝나지 않았어요 — 이어서 만들까요?'

type Moment = string | null | undefined

/** "03/07", or a dash when nobody knows. */
function shortDate(moment: Moment): string {
  return cardDateText(moment ?? '') || '—'
}

export const paidOnText = (moment: Moment) => `이미 냄 · ${shortDate(moment)}`
export const existingScriptText = (moment: Moment) => `이미 이 영상으로 쓴 대본이 있어요(${shortDate(moment)})`
export const lengthMismatchText = (one: string, other: string) =>
  `다른 영상 같아요(길이 ${one} vs ${other}) — 그래도 쓸까요?`
export const openedProjectText = (title: string, moment: Moment) =>
  `지난 프로젝트를 열었어요(${shortDate(moment)}) — 「${title}」`

export function missingEditorProjectNote(draftName: string, editor: string | undefined): string {
  return editor === 'premiere'
    ? `이 PC 에서 프리미어 프로젝트를 찾지 못했어요 — 이름 「${draftName}」 · 찾거나 다시 조립하세요.`
    : `캡컷 목록에서 찾아 보세요 — 이름 「${draftName}」 · 없으면 다시 조립하면 새로 만들어요.`
}

export function projectLockNotice(project: { readonly viewOnly: boolean; readonly imported: boolean }): string | null {
  if (project.viewOnly) return viewOnlyNewerText
  return project.imported ? importedLockText : null
}

type OpenWarning = OpenedProject['compat']['reasons'][number]

const warningLines: Readonly<Record<OpenWarning, string>> = {
  newer_writer: `새 버전 앱에서 만든 프로젝트예요 — ${newerWriterText}`,
  newer_schema: '새 버전 앱에서 만든 프로젝트예요 — 일부 설정은 안 보일 수 있어요.',
  migrate: '예전 버전 앱에서 만든 프로젝트라 지금 형식으로 바꿔 읽었어요.',
  dev_build: '개발용 빌드에서 만든 프로젝트예요.',
  recovered: '프로젝트 정보 파일이 깨져 있어 바로 전 저장본으로 열어요.',
  degraded: '일부 정보를 읽지 못해 기본값으로 채웠어요.',
}

/** What the user is asked before a project opens that isn't quite as it was. */
export function openWarningsDialog(warnings: readonly OpenWarning[]): ConfirmOptions {
  const damaged = warnings.includes('recovered') || warnings.includes('degraded')
  const lines = [...new Set(warnings)].map((warning) => warningLines[warning])
  return {
    title: damaged ? '프로젝트 정보 일부를 읽지 못했어요' : '이 프로젝트를 열까요?',
    description: [...lines, damaged ? '읽은 것만으로 열까요?' : '그래도 열까요?'].join('\n'),
    confirmLabel: '그래도 열기',
    danger: false,
  }
}
