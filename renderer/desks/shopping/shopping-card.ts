import { shoppingPdSteps } from '../../../common/staff/figure-copy.ts'
import { capcutLingeringHint } from '../../production/export/capcut-running.ts'
import { photoWords } from '../../retelling/making/research.ts'
import {
  capcutCard,
  hasExportFailed,
  issueStallTips,
  type MaterialCard,
  type MaterialMoment,
  type MaterialScreen,
  photosCard,
  resultCard,
  runningCard,
} from '../../retelling/material/material-screen.ts'
import { shoppingPdStageFaces } from '../../staff-pictures/progress-images.ts'
import { drawnScenes } from './scenes/scene-plan.ts'

const look = { faces: shoppingPdStageFaces, steps: shoppingPdSteps } as const
const finding = { ...look, stage: 'match', stepNow: 2, timing: { track: 'shopping', phase: 'shopScenes' } } as const
const making = { ...look, stage: 'export', stepNow: 3, timing: { track: 'shopping', phase: 'shopExport' } } as const

/** What the desks say between the confirmed script and the finished short. */
export function shoppingCard(screen: MaterialScreen, moment: MaterialMoment): MaterialCard {
  const { board, isPremiere, isCapcutRunning } = moment
  switch (screen) {
    case 'capcut':
      return {
        ...making,
        ...capcutCard(moment, capcutLingeringHint),
        pct: 0,
        subtitle:
          '켜져 있으면 캡컷이 드래프트 폴더를 잡고 있어서 시안을 넣을 수 없어요. 닫고 눌러 주시면 바로 이어서 만들어요.',
      }
    case 'photos':
      return { ...finding, ...photosCard(moment, photoWords(board)) }
    case 'scenes':
    case 'clips':
      return {
        ...finding,
        ...runningCard(moment),
        title: '자료 조사하고 장면 콕 집는 중이에요',
        subtitle:
          '실제 기사·레퍼런스 결을 읽고 대본 묶음마다 맞는 영상·사진을 찾아 AI 가 하나씩 걸러요. 자료가 없는 장면만 AI 가 그려요. 다 찾으면 장면을 보여 드려요 — 바꿀 건 바꾸고 「제작하기」. 오른쪽 시간은 자료조사 + 제작이에요.',
        notice: isCapcutRunning
          ? '캡컷이 켜져 있어요 — 「제작하기」 전에 닫아 두시면 만들자마자 캡컷에 넣어 드려요.'
          : null,
        stallNote: issueStallTips.clips,
      }
    case 'exporting':
      return {
        ...making,
        ...runningCard(moment),
        title: isPremiere
          ? '자료조사 끝 — 프리미어 프로젝트 만드는 중이에요'
          : '자료조사 끝 — 캡컷으로 내보내는 중이에요',
        subtitle: '목소리를 입히고, 찾은 장면·출처·자막·상단 훅을 얹어 조립하고 있어요. 거의 다 왔어요.',
        stallNote: issueStallTips.export,
      }
    case 'failed': {
      const isExport = hasExportFailed(board)
      return {
        ...(isExport ? making : finding),
        hideTime: true,
        title: isExport ? '내보내기가 실패했어요' : '장면 찾기가 실패했어요',
        subtitle: board.error ?? '',
      }
    }
    case 'made':
      return { ...making, ...resultCard(moment), stage: 'done' }
    case 'researchStalled':
      return {
        ...finding,
        hideTime: true,
        title: '자료조사가 멈췄어요',
        subtitle: '장면을 다 찾기 전에 앱 화면이 닫혔어요. 대본은 그대로 있으니 다시 찾기만 눌러 주세요.',
      }
    case 'exportStalled':
      return {
        ...making,
        hideTime: true,
        title: '제작이 끊겼어요',
        subtitle: '다 만들기 전에 앱 화면이 닫혔어요. 대본과 장면은 그대로 있으니 다시 제작해 주세요.',
      }
    case 'ready': {
      const drawn = drawnScenes(board.scenes)
      return {
        ...making,
        title: '자료조사 끝 — 아래 장면을 보고 바꿀 건 바꾼 뒤 「제작하기」',
        subtitle: drawn > 0 ? `자료를 못 찾은 ${drawn}장면은 AI 가 그렸어요` : '',
      }
    }
  }
}
