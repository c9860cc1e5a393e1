/*
 * Turns the screen that the desk stands on into the card it shows there. Each case starts from one
 * of two bases, `finding` for the search for material or `making` for the short itself. Parts
 * shared with other desks and this desk's own words are laid over it. Later spreads win, so the
 * order within a case decides which title, stage or subtitle is seen.
 */
import { issuePdMakeSteps, issuePdScriptSteps } from '../../../common/staff/figure-copy.ts'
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
import { issuePdStageFaces } from '../../staff-pictures/progress-images.ts'

const finding = { stage: 'match', faces: issuePdStageFaces, steps: issuePdScriptSteps, stepNow: 2 } as const
const making = {
  stage: 'export',
  faces: issuePdStageFaces,
  steps: issuePdMakeSteps,
  stepNow: 1,
  soloBar: true,
} as const

/** What the desk says between the confirmed script and the finished short. */
export function issueCard(screen: MaterialScreen, moment: MaterialMoment): MaterialCard {
  const { board, isPremiere } = moment
  switch (screen) {
    case 'capcut':
      return {
        ...making,
        ...capcutCard(moment, capcutLingeringHint),
        subtitle:
          '켜져 있으면 캡컷이 드래프트 폴더를 잡고 있어서 시안을 넣을 수 없어요. 다 만들어 뒀으니 닫고 눌러만 주시면 됩니다.',
      }
    case 'photos':
      return { ...finding, ...photosCard(moment, photoWords(board)) }
    case 'clips':
    case 'scenes': {
      // With two queries A and B the subtitle begins 「A · B」로 and a space; with none it starts
      // straight at the server.
      const queries = board.clipQueries.length > 0 ? `「${board.clipQueries.join(' · ')}」로 ` : ''
      return {
        ...finding,
        ...runningCard(moment),
        title: '쓸 만한 영상 찾는 중이에요',
        subtitle: `${queries}회사 서버에서 찾고 있어요. 영상 파일은 아직 안 받아요 — 고르고 나서 필요한 몇 초만 받아요.`,
        stallNote: issueStallTips.clips,
      }
    }
    case 'exporting':
      return {
        ...making,
        ...runningCard(moment),
        title: isPremiere ? '프리미어 프로젝트 만드는 중이에요' : '캡컷으로 내보내는 중이에요',
        subtitle: '레퍼런스 영상을 문장마다 컷으로 나누고 사진·출처·자막·상단 훅을 얹고, 목소리를 입히고 있어요.',
        stallNote: issueStallTips.export,
      }
    case 'researchStalled':
      // Nothing runs any more, so the time is hidden, as in the two cases below.
      return {
        ...finding,
        hideTime: true,
        title: '자료조사가 멈췄어요',
        subtitle:
          '앱이 꺼져서 영상·사진 찾기가 끝나지 않았어요. 다시 찾으면 처음부터 찾아요 — 직접 넣은 파일은 남아요.',
      }
    case 'exportStalled':
      // `||` lets an empty detail fall back to the general sentence, too.
      return {
        ...making,
        hideTime: true,
        title: '제작이 끊겼어요',
        subtitle: board.stall?.detail || '지난번 제작이 끝나지 않았어요. 다시 제작하면 처음부터 만들어요.',
      }
    case 'failed': {
      const isExport = hasExportFailed(board)
      // A failed search keeps the finding steps, but its stage becomes 'export' in place of
      // 'match'; `making` has that stage already.
      return {
        ...(isExport ? making : { ...finding, stage: 'export' }),
        hideTime: true,
        title: isExport ? '내보내기가 실패했어요' : '사진 받기가 실패했어요',
        subtitle: board.error ?? '',
      }
    }
    case 'made':
      // The stage stands last, or 'export' from `making` would remain.
      return { ...making, ...resultCard(moment), stage: 'done' }
    case 'ready':
      return { ...making, pct: 0, title: '2단계 · 제작하러 편집실로 갈게요~' }
  }
}
