import { formatBundleSize } from '../../../common/number-text.ts'
import type {
  BundleContents,
  BundleExport,
  BundlePurpose,
  BundleRefusal,
} from '../../../common/projects/project-bundle.ts'
import type { ZipTone } from './zip-texts.ts'

export function includeSourceByDefault(purpose: BundlePurpose): boolean {
  return purpose === 'keep'
}

/** What goes into the bundle, for the user to read before it is written. */
export function exportSummaryLines(preview: BundleContents, purpose: BundlePurpose): readonly string[] {
  const { source, excluded, missingRequired } = preview
  return [
    `프로젝트 파일 ${preview.files}개 · 약 ${formatBundleSize(preview.estimatedBytes)}`,
    sourceLine(source && formatBundleSize(source.sizeBytes), preview.includeSource),
    purpose === 'report'
      ? '로그 끝부분과 환경 정보(앱 판·OS) — 이메일·키·사용자 이름이 든 경로는 가려요'
      : '이 PC 의 캡컷 경로는 넣지 않아요',
    ...(excluded > 0 ? [`작업용 임시 파일 ${excluded}개는 넣지 않아요`] : []),
    ...(missingRequired.length > 0
      ? [`빠진 필수 파일: ${missingRequired.join(', ')} — 받는 쪽에서 이어서 만들지 못할 수 있어요`]
      : []),
    ...preview.notes,
  ]
}

function sourceLine(size: string | null, included: boolean): string {
  if (!size) return '원본 영상이 폴더에 없어요 — 대본·목소리·소재만 담겨요'
  return included ? `원본 영상 ${size} 넣음` : `원본 영상 ${size} 뺌 — 받는 분이 원본을 다시 받거나 지정해야 해요`
}

export interface ExportResultView {
  readonly tone: ZipTone
  readonly text: string
  /** The log alone can still be saved. */
  readonly textFallback: boolean
}

/** What came of an export; null when the user called it off. */
export function exportResultView(result: BundleExport, purpose: BundlePurpose): ExportResultView | null {
  switch (result.status) {
    case 'done': {
      const way = purpose === 'report' ? ' — 카톡·메일로 보내 주세요.' : ''
      const saved = `「${result.fileName}」(${formatBundleSize(result.bytes)})로 저장했어요${way}`
      return { tone: 'ok', text: [saved, ...result.notes].join('\n'), textFallback: false }
    }
    case 'part_kept':
      return { tone: 'warn', text: result.message, textFallback: false }
    case 'cancelled':
      return null
    case 'failed':
      return { tone: 'error', text: result.message, textFallback: purpose === 'report' }
    case 'refused':
      return { tone: 'error', text: result.message, textFallback: offersTextFallback(result, purpose) }
  }
}

const reasonsOfTheProject = ['unreadable', 'corrupt', 'gone', 'view_only', 'unsupported']

/** For an error report that fails because of the project itself, and would fail again. */
export function offersTextFallback(refusal: BundleRefusal, purpose: BundlePurpose): boolean {
  return purpose === 'report' && reasonsOfTheProject.includes(refusal.reason)
}

/** Names one running export, so that it can be stopped. */
export function newIoToken(now: number, random: () => number): string {
  const chance = Math.floor(random() * 2_147_483_647)
  return `io-${now.toString(36)}-${chance.toString(36).padStart(6, '0')}`
}
