import { localTimeStamp } from '../../../common/local-time-stamps.ts'
import { formatBundleSize } from '../../../common/number-text.ts'
import type { BundleImport, BundleSummary } from '../../../common/projects/project-bundle.ts'
import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import { nameWithoutTitle } from '../../../common/staff/staff-entry.ts'
import { zipTexts } from './zip-texts.ts'

const reportNote = '받은 오류 보고'
const noSourceNote = '원본 영상이 없는 묶음'

/** What a bundle holds and what can be done with it. The service process's own notes come last, each only once. */
export function importSummaryLines(summary: BundleSummary, memberName: string): readonly string[] {
  const noted = (start: string) => summary.notes.some((note) => note.startsWith(start))
  const { fromApp, exportedAt, vanishing, missingRequired, duplicateOf, wrongTab } = summary
  const made = [fromApp && `앱 ${fromApp}`, exportedOnText(exportedAt)].filter(Boolean)
  const lines = [
    `${nameWithoutTitle({ name: memberName })} PD · 「${summary.title || '(제목 없음)'}」`,
    made.length > 0 && `만든 곳: ${made.join(' · ')}`,
    summary.purpose === 'report' &&
      !noted(reportNote) &&
      '오류 보고 묶음이에요 — 다시 조립하면 내 키로 비용이 나가요(누를 때 다시 물어봐요).',
    sizeLine(summary, noted(noSourceNote)),
    summary.mode === 'edit'
      ? '이 앱에서 이어서 만들 수 있어요.'
      : '새 버전에서 만든 프로젝트예요 — 보기만 할 수 있어요. 이어서 만들려면 앱을 업데이트해 주세요.',
    vanishing.length > 0 && `이 판에선 가져오지 않는 것: ${vanishing.join(', ')}`,
    missingRequired.length > 0 && `빠진 필수 파일: ${missingRequired.join(', ')}`,
    duplicateOf && `이미 가져온 묶음이에요(「${duplicateOf.title}」) — 하나 더 만들까요?`,
    wrongTab && `${wrongTab} 탭 프로젝트예요 — 그 탭에서 열게요.`,
  ].filter((line): line is string => Boolean(line))
  return [...new Set([...lines, ...summary.notes])]
}

function sizeLine({ includesSource, files, bytes, sourceBytes }: BundleSummary, noted: boolean): string {
  const all = `모두 ${files}개 ${formatBundleSize(bytes)}`
  if (includesSource) return `원본 영상 포함(${formatBundleSize(sourceBytes)}) · ${all}`
  return noted ? all : `원본 영상 없음 — 열고 나서 원본을 지정하거나 다시 받아야 조립돼요 · ${all}`
}

/** "2026-12-21 내보냄", local date; null for what is no date. */
function exportedOnText(exportedAt: string | null): string | null {
  const at = new Date(exportedAt ?? Number.NaN)
  return Number.isNaN(at.getTime()) ? null : `${localTimeStamp(at, 'YYYY-MM-DD HH:MM:SS').slice(0, 10)} 내보냄`
}

export function importGoLabel({ needsConfirm, duplicateOf }: BundleSummary): string {
  if (needsConfirm) return zipTexts.importGoDegrade
  return duplicateOf ? zipTexts.importDuplicateGo : zipTexts.importGo
}

export type ImportOutcome =
  | { readonly kind: 'open'; readonly projectId: string; readonly member: DeskMemberId }
  | { readonly kind: 'message'; readonly text: string }
  | { readonly kind: 'none' }

export function importCommitOutcome(result: BundleImport): ImportOutcome {
  switch (result.status) {
    case 'imported':
      return { kind: 'open', projectId: result.projectId, member: result.member }
    case 'cancelled':
      return { kind: 'none' }
    default:
      return { kind: 'message', text: result.message }
  }
}
