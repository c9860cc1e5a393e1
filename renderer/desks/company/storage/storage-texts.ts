/*
 * Turns storage figures into the Korean wording of the storage card: readable sizes, the question
 * put before a clear, and the note shown after it. A clear starts from one of the orders, whose
 * axis and scope say what to remove and whose question builds the confirm options from the current
 * usage. Once the clear returns, its result goes through clearNote. Nothing here deletes or keeps
 * state, so the figures in a question are as fresh as the usage passed in.
 */
import type {
  ClearScope,
  StorageAxis,
  StorageClearResult,
  StorageUsage,
} from '../../../../common/projects/storage-usage.ts'
import { clearDataWarnings } from '../../../../common/staff/recent-projects.ts'
import type { ConfirmOptions } from '../../../kit/dialogs/confirm.tsx'

const kib = 1024
const mib = 1024 * kib
const gib = 1024 * mib

/**
 * Tests run from the largest unit down, so the first match wins. Only gigabytes keep a decimal:
 * 1.5 × gib reads "1.5GB", while 1536 bytes round to "2KB" and 1023 stay "1023B".
 */
export function formatStorageSize(bytes: number): string {
  if (bytes >= gib) return `${(bytes / gib).toFixed(1)}GB`
  if (bytes >= mib) return `${Math.round(bytes / mib)}MB`
  if (bytes >= kib) return `${Math.round(bytes / kib)}KB`
  return `${bytes}B`
}

export const busyNote = '지금 작업이 진행 중이라 정리할 수 없어요. 끝나면 다시 시도해 주세요.'

/** One button of the storage card: what it clears, and what it asks before. */
export interface ClearOrder {
  readonly id: 'cache' | 'models' | 'workdirs' | 'exports:stale' | 'exports:all'
  readonly axis: StorageAxis
  readonly scope: ClearScope
  readonly question: (usage: StorageUsage) => ConfirmOptions
}

const confirmLabel = '지우기'

/**
 * Lines are joined with newlines into one description, so every extra argument becomes a line of
 * its own in the text.
 */
function question(title: string, danger: boolean, ...lines: readonly string[]): ConfirmOptions {
  return { title, description: lines.join('\n'), confirmLabel, danger }
}

const amount = (count: number, bytes: number) => `${count}개, ${formatStorageSize(bytes)}를 지워요.`

/**
 * The satisfies check tests each entry against ClearOrder yet keeps the exact keys, so a misspelt
 * id or axis fails to compile and callers can still write clearOrders.staleExports.
 */
export const clearOrders = {
  cache: {
    id: 'cache',
    axis: 'cache',
    scope: 'all',
    question: ({ cacheBytes }) =>
      question('임시 파일을 지울까요?', false, `${formatStorageSize(cacheBytes)}를 지워요. 필요하면 다시 만들어져요.`),
  },
  models: {
    id: 'models',
    axis: 'models',
    scope: 'all',
    question: ({ modelBytes }) =>
      question(
        'AI 모델을 지울까요?',
        false,
        `${formatStorageSize(modelBytes)}를 지워요. 다음에 쓸 때 다시 내려받아요.`,
        '무료 목소리 모델(약 2.3GB)은 다음에 앱을 켤 때 다시 받아요.',
      ),
  },
  workdirs: {
    id: 'workdirs',
    axis: 'workdirs',
    scope: 'all',
    // The total comes first, then one line for each work root, then the shared data warnings; with
    // no roots the spread adds nothing.
    question: ({ workDirCount, workDirBytes, workRoots }) =>
      question(
        '작업 폴더를 지울까요?',
        true,
        `작업 폴더 ${amount(workDirCount, workDirBytes)}`,
        ...workRoots.map(({ label, count, bytes }) => `· ${label} — ${count}개 · ${formatStorageSize(bytes)}`),
        ...clearDataWarnings(),
        '캡컷 초안이 작업 폴더의 영상을 그대로 쓰고 있으면, 그 초안에서는 영상이 비어 보여요.',
        '되돌릴 수 없어요.',
      ),
  },
  staleExports: {
    id: 'exports:stale',
    axis: 'exports',
    scope: 'stale',
    question: ({ exportStaleCount, exportStaleBytes, exportKeepPerKind: kept }) =>
      question(
        '최근 것만 남기고 지울까요?',
        true,
        amount(exportStaleCount, exportStaleBytes),
        `캡컷 ${kept}개 · 프리미어 ${kept}개는 남겨요.`,
        '되돌릴 수 없어요.',
      ),
  },
  allExports: {
    id: 'exports:all',
    axis: 'exports',
    scope: 'all',
    question: ({ exportCount, exportBytes }) =>
      question(
        '프로젝트를 전부 지울까요?',
        true,
        amount(exportCount, exportBytes),
        '캡컷에 추가한 프로젝트는 캡컷에 남아요.',
        '되돌릴 수 없어요.',
      ),
  },
} satisfies Readonly<Record<string, ClearOrder>>

/** What came of a clear. */
export function clearNote({ ok, reason, clearedBytes, failedPaths, linkedPaths = [] }: StorageClearResult): string {
  // A busy refusal is answered before the size is looked at, so it never reads as "0B" cleared.
  if (reason === 'busy') return busyNote
  const cleared = `${formatStorageSize(clearedBytes)} 비웠어요.`
  if (ok) return cleared
  const linked = `다른 곳으로 연결된 폴더는 그대로 뒀어요 — 필요하면 직접 비워 주세요: ${linkedPaths.join(', ')}`
  // Linked folders count among the failed paths, so only a surplus means files in use. With 3
  // failed and 1 linked both sentences appear; with 1 and 1 only the linked one does.
  const isInUse = failedPaths.length > linkedPaths.length
  return [
    cleared,
    ...(isInUse ? ['일부는 사용 중이라 남았어요 — 잠시 후 다시 시도해 주세요.'] : []),
    ...(linkedPaths.length > 0 ? [linked] : []),
  ].join(' ')
}
