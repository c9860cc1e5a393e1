import type { ComponentProps } from 'react'
import type { ProgressCard } from '../../production/progress/progress-card.tsx'
import { resultSubtitle, resultTitle, splitExportWarnings } from '../rules/export-result.ts'
import type { ShortBoard } from '../short-board.ts'
import type { SideWork, StageProgress } from '../short-desk.ts'

/** What the user sees first between the confirmed script and the finished short. */
export type MaterialScreen =
  | 'capcut'
  | 'photos'
  | 'clips'
  | 'scenes'
  | 'exporting'
  | 'researchStalled'
  | 'exportStalled'
  | 'failed'
  | 'made'
  | 'ready'

export interface MaterialMoment {
  readonly board: ShortBoard
  readonly progress: StageProgress | null
  readonly held: SideWork['held']
  readonly isPremiere: boolean
  readonly isCapcutRunning: boolean
  /** Why CapCut could not be ended. */
  readonly quitError: string | null
}

export type MaterialCard = Omit<ComponentProps<typeof ProgressCard>, 'children'>

export function materialScreen({ board, progress, held }: Pick<MaterialMoment, 'board' | 'progress' | 'held'>) {
  const { stall, error, result } = board
  if (held) return 'capcut'
  if (progress && progress.stage !== 'preparing') return progress.stage
  if (stall) return stall.kind === 'research' ? 'researchStalled' : 'exportStalled'
  if (error !== null) return 'failed'
  return result ? 'made' : 'ready'
}

/** Otherwise a search has, also where the user's own pictures lie there already. */
export const hasExportFailed = ({ exportOutcome }: Pick<ShortBoard, 'exportOutcome'>) => exportOutcome === 'failed'

/** There is nothing to choose while the short is being made and after it. */
export function isExportView(screen: MaterialScreen): boolean {
  return screen === 'capcut' || screen === 'exporting' || screen === 'made'
}

/** Said when a stage hasn't moved for minutes. */
export const issueStallTips = {
  clips: '회사 검색 서버 한 번이 막히면 최대 16분까지 기다렸다 다음으로 넘어가요. 그대로 두면 이어서 진행돼요.',
  photos: '느린 언론사 사진 서버는 한 장에 15초씩 건너뛰며 받아요. 그대로 두면 모인 만큼으로 이어서 진행돼요.',
  export:
    '유튜브가 느린 날엔 영상 조각 하나에 최대 2분 30초씩 걸려요. 늦는 조각은 사진으로 대체하고 계속 만드니 그대로 두셔도 돼요.',
} as const

/** What a running stage says of itself. */
export function runningCard({ progress }: MaterialMoment) {
  return { live: progress?.detail || null, pct: progress?.percent, startedAt: progress?.startedAt }
}

export function photosCard(moment: MaterialMoment, query: string) {
  return {
    ...runningCard(moment),
    title: '인물 사진 찾는 중이에요',
    subtitle: `「${query}」로 회사 서버에서 검색해, 얼굴이 또렷한 사진만 골라 받고 있어요.`,
    stallNote: issueStallTips.photos,
  }
}

export function resultCard({ board }: MaterialMoment) {
  const { result, script } = board
  if (!result) return { title: '' }
  const { notice, live } = splitExportWarnings(result)
  return { title: resultTitle(result, script), subtitle: resultSubtitle(result, script), notice, live }
}

export function capcutCard({ isCapcutRunning, quitError }: MaterialMoment, hint: string) {
  return {
    title: '캡컷을 닫아 주세요',
    live: isCapcutRunning ? '캡컷이 아직 켜져 있어요…' : '닫혔어요 — 이제 눌러 주세요',
    notice: isCapcutRunning ? (quitError ?? hint) : null,
  }
}
