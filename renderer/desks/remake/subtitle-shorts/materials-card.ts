import type { ComponentProps } from 'react'
import type { ExportTargetProgress } from '../../../../common/production/export-progress.ts'
import { shortsPdMakeSteps, shortsPdScriptSteps } from '../../../../common/staff/figure-copy.ts'
import { foldNotices } from '../../../production/export/export-notices.ts'
import { isBasisStale, type MediaMatchEntry } from '../../../production/media-match/media-match.ts'
import type { ProgressCard } from '../../../production/progress/progress-card.tsx'
import { resultTitle } from '../../../script-workspace/export-stage/open-result.ts'
import { shortsPdStageFaces } from '../../../staff-pictures/progress-images.ts'

/** What the user sees between the final script and the finished short. */
export type MaterialsScreen =
  | 'done'
  | 'exporting'
  | 'exportFailed'
  | 'searching'
  /** The search failed, or a reopened project has no pictures. */
  | 'withoutMaterials'
  | 'scriptChanged'
  | 'starting'
  | 'board'

export interface MaterialsMoment {
  readonly title: string
  readonly lines: readonly string[]
  readonly match: MediaMatchEntry
  readonly isPremiere: boolean
  /** How the export to that editor stands. */
  readonly progress: ExportTargetProgress
  readonly autoPending: boolean
}

export function materialsScreen({ progress, match, lines, autoPending }: MaterialsMoment): MaterialsScreen {
  if (progress.phase !== 'idle') return progress.phase
  if (progress.error) return 'exportFailed'
  if (match.status === 'idle' || match.status === 'running') return 'searching'
  if (match.status === 'error' || match.status === 'restored') return 'withoutMaterials'
  if (isBasisStale(match, lines)) return 'scriptChanged'
  return autoPending ? 'starting' : 'board'
}

type Card = Omit<ComponentProps<typeof ProgressCard>, 'children'>

const making = {
  stage: 'export',
  faces: shortsPdStageFaces,
  steps: shortsPdMakeSteps,
  stepNow: 1,
  soloBar: true,
} as const
const finding = { stage: 'match', faces: shortsPdStageFaces, steps: shortsPdScriptSteps, stepNow: 2 } as const
const preparing = '내보낼 준비를 하고 있어요…'
const slowSearchNote =
  '회사 검색 서버 한 번이 막히면 한참 기다렸다 다음 검색어로 넘어가요. 그대로 두면 이어서 진행돼요.'
const slowDownloadNote =
  '유튜브가 느린 날엔 영상 조각 하나에 2분 넘게 걸리기도 해요. 못 받은 조각은 레퍼런스 그대로 두고 계속 만드니 그대로 두셔도 돼요.'
const otherTabs = '템플릿·레퍼런스·원본 팔레트 탭도 같이 만들어요.'

export function materialsCard(screen: MaterialsScreen, moment: MaterialsMoment): Card {
  const { title, lines, match, isPremiere, progress } = moment
  const placed = match.cut.size
  const exportingTitle = isPremiere ? '프리미어 프로젝트 만드는 중이에요' : '캡컷으로 내보내는 중이에요'
  switch (screen) {
    case 'done':
      return {
        ...making,
        stage: 'done',
        title: resultTitle(isPremiere ? 'premiere' : 'install', progress, title),
        subtitle: `최종 대본 ${lines.length}줄${placed > 0 ? ` · 그림 ${placed}장으로` : '로'} 만들었어요. ${isPremiere ? '시퀀스' : '탭'}은 넷 — 편집본(완성 판) · 템플릿(스타일) · 레퍼런스(원래 영상 + 우리 대본) · 원본 팔레트(갈아 끼울 그림). 열어서 이어 편집하시면 돼요.`,
        live: foldNotices(progress.warnings)[0],
      }
    case 'exporting':
      return {
        ...making,
        title: exportingTitle,
        subtitle: `레퍼런스 컷 위에 ${placed > 0 ? `찾은 그림 ${placed}장을 줄마다 얹고 ` : ''}자막·스타일을 쌓고 있어요 — ${otherTabs}`,
        live: progress.detail ?? preparing,
        pct: progress.pct,
        startedAt: progress.startedAt,
        stallNote: slowDownloadNote,
      }
    case 'exportFailed':
      return { ...making, title: '내보내기가 실패했어요', subtitle: progress.error ?? '' }
    case 'searching':
      if (!lines.some((line) => line.trim())) {
        return {
          ...finding,
          hideTime: true,
          title: '대본이 비어 있어요',
          subtitle: '최종 대본의 줄에 글이 없어 그림을 찾을 수 없어요. 대본으로 돌아가 글을 넣어 주세요.',
        }
      }
      return {
        ...finding,
        title: '대본에 맞는 영상·사진 찾는 중이에요',
        subtitle: `대본 ${lines.length}줄을 읽고 검색어를 뽑아 회사 서버에서 찾고 있어요. 찾은 그림은 줄마다 알아서 넣어요 — 영상 파일은 만들 때 필요한 몇 초만 받아요.`,
        live: match.news?.detail || '검색어 뽑는 중…',
        pct: match.news?.percent,
        startedAt: match.startedAt,
        stallNote: slowSearchNote,
      }
    case 'withoutMaterials':
      return match.status === 'error'
        ? {
            ...finding,
            hideTime: true,
            title: '영상·사진을 못 찾았어요',
            subtitle: match.error || '검색이 막혔어요.',
          }
        : {
            ...finding,
            hideTime: true,
            title: '찾아 둔 그림이 없어요',
            subtitle: `다시 연 프로젝트예요. 대본 ${lines.length}줄에 맞는 그림을 찾거나, 그림 없이 레퍼런스 컷과 자막만으로 만들 수 있어요. 찾기는 누를 때만 돌아요.`,
          }
    case 'scriptChanged':
      return {
        ...finding,
        hideTime: true,
        title: '대본이 바뀌었어요',
        subtitle:
          '찾아 둔 그림은 바뀌기 전 대본으로 찾은 거예요. 바뀐 대본으로 다시 찾을까요, 지난 그림을 그대로 줄마다 넣을까요?',
      }
    case 'starting':
      return {
        ...making,
        title: exportingTitle,
        subtitle: `${placed > 0 ? `찾은 그림 ${placed}장을 줄마다 넣었어요. ` : ''}바로 만들러 가요.`,
        live: preparing,
      }
    case 'board':
      return {
        ...making,
        title:
          placed > 0
            ? `2단계 · 대본 ${lines.length}줄 중 ${placed}줄에 그림을 넣어 뒀어요`
            : '2단계 · 맞는 그림을 못 찾아 레퍼런스 그대로 만들어요',
      }
  }
}
