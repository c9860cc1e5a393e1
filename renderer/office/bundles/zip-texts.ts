import type { BundlePurpose } from '../../../common/projects/project-bundle.ts'

export const zipTexts = {
  exportMenu: '내보내기',
  importMenu: 'zip 가져오기',
  appReportMenu: '앱 오류 보내기',
  exportTitle: '프로젝트 내보내기(zip)',
  importTitle: 'zip 가져오기',
  purposeKeep: '보관·넘겨주기',
  purposeKeepHint: '다른 PC·다른 분이 「zip 가져오기」로 이어서 열어요. 압축을 풀어서 쓰는 게 아니에요.',
  purposeReport: '오류 보내기',
  purposeReportHint: '같은 zip 에 로그와 환경 정보를 더해요. 이메일·키·사용자 이름이 든 경로는 가려요.',
  includeSource: '원본 영상 넣기',
  includeSourceHint: '받는 분이 원본을 다시 받지 않아도 돼요.',
  reportConsent: '무엇이 들어가는지 확인했어요 — 보내는 길(카톡·메일)은 제가 골라요.',
  save: '저장할 곳 고르기',
  cancel: '취소',
  close: '닫기',
  stop: '멈추기',
  exporting: '묶는 중이에요 — 큰 원본은 몇 분 걸릴 수 있어요.',
  importing: '가져오는 중이에요 — 다 풀면 바로 열어요.',
  inspecting: 'zip 을 확인하는 중이에요…',
  previewLoading: '무엇이 들어가는지 확인하는 중이에요…',
  importGo: '가져오기',
  importGoDegrade: '그래도 열까요? — 열기',
  importDuplicateGo: '하나 더 만들기',
  txtFallback: '로그만 글 파일(.txt)로 저장',
  txtFallbackHint: '묶음을 만들 수 없어 가린 로그·환경 정보만 글 파일로 저장해요.',
} as const

export const purposeTexts: readonly {
  readonly purpose: BundlePurpose
  readonly label: string
  readonly hint: string
}[] = [
  { purpose: 'keep', label: zipTexts.purposeKeep, hint: zipTexts.purposeKeepHint },
  { purpose: 'report', label: zipTexts.purposeReport, hint: zipTexts.purposeReportHint },
]

export const zipToneColors = { ok: '#C6F82A', warn: '#F2B24B', error: '#FF8A80' } as const
export type ZipTone = keyof typeof zipToneColors
