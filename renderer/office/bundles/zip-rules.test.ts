import { expect, it } from 'vitest'
import { formatBundleSize } from '../../../common/number-text.ts'
import type { BundleSummary } from '../../../common/projects/project-bundle.ts'
import { exportResultView, newIoToken } from './export-rules.ts'
import { importGoLabel, importSummaryLines } from './import-rules.ts'

it('tells sizes as people read them', () => {
  const sizes = [0, 512, 5_452_595, 15_728_640, 3_221_225_472]
  expect(sizes.map(formatBundleSize)).toEqual(['0 KB', '1 KB', '5.2 MB', '15 MB', '3.0 GB'])
})

it('offers the log alone where an error report can never be made of the project', () => {
  const offers = (reason: 'corrupt' | 'busy_project', purpose: 'keep' | 'report') =>
    exportResultView({ status: 'refused', reason, message: '' }, purpose)?.textFallback
  expect([offers('corrupt', 'report'), offers('busy_project', 'report'), offers('corrupt', 'keep')]).toEqual([
    ...[true, false, false],
  ])
})

it('names each export so that it can be stopped', () => {
  expect(newIoToken(1_700_000_000_000, () => 0)).toBe('io-loyw3v28-000000')
})

it('says what a bundle holds, each thing once', () => {
  const summary: BundleSummary = {
    member: 'marlo',
    kind: 'longform',
    title: '',
    fromApp: '1.2.3',
    exportedAt: '2026-12-21T10:00:00.000Z',
    purpose: 'report',
    includesSource: false,
    files: 3,
    bytes: 2048,
    sourceBytes: 0,
    mode: 'view',
    vanishing: [],
    missingRequired: [],
    wrongTab: null,
    needsConfirm: true,
    duplicateOf: { projectId: 'p1', title: '한강' },
    notes: [
      '새 버전에서 만든 프로젝트예요 — 보기만 할 수 있어요. 이어서 만들려면 앱을 업데이트해 주세요.',
      '받은 오류 보고예요 — 열어 볼 수 있지만',
    ],
  }
  expect(importSummaryLines(summary, 'Marlo PD')).toEqual([
    'Marlo PD · 「(제목 없음)」',
    '만든 곳: 앱 1.2.3 · 2026-12-21 내보냄',
    '원본 영상 없음 — 열고 나서 원본을 지정하거나 다시 받아야 조립돼요 · 모두 3개 2 KB',
    summary.notes[0],
    '이미 가져온 묶음이에요(「한강」) — 하나 더 만들까요?',
    summary.notes[1],
  ])
  const labels = [summary, { ...summary, needsConfirm: false }].map(importGoLabel)
  expect(labels).toEqual(['그래도 열까요? — 열기', '하나 더 만들기'])
})
