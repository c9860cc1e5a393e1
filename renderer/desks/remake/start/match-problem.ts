import type { LibraryPick } from '../../../office/state/member-state.ts'
import { explainMatchFailure, type MatchFailure } from '../../../production/failures/match-failure.ts'
import type { ExplainedStep } from '../../../production/start/explained-steps.tsx'

/** A search that did not find the scenes of the short in the user's broadcasts. */
export interface MissedSearch {
  /** It broke off when the application was closed. */
  readonly stalled: boolean
  readonly error: string | null
  /** The one episode it was in, when the user had chosen one. */
  readonly missed: LibraryPick | null
}

interface ProblemWords {
  readonly icon: string
  readonly title: string
  readonly text: string
  /** What to do about it. */
  readonly lead: string
}

/** What a desk says about the missing original, and the ways on. */
export interface MatchProblem extends ProblemWords {
  /** What the failing layer said, for support. */
  readonly detail: string | undefined
  /** The reference could not be had, so the user's choice may be right. */
  readonly isOutside: boolean
  /** Searching again helps more than another broadcast. */
  readonly retryFirst: boolean
  readonly retryLabel: string
  readonly retryIn: 'auto' | LibraryPick
  /** The search went well and found nothing anywhere. */
  readonly isNowhere: boolean
  readonly ways: readonly ExplainedStep[]
}

export function matchProblem(search: MissedSearch): MatchProblem {
  const { stalled, error, missed } = search
  const failure = explainMatchFailure(error)
  const failed = failure.kind !== 'none'
  const retryFirst = stalled || failed
  const retryLabel = retryFirst ? '다시 찾기' : missed ? '자동으로 찾아보기' : '다시 찾아보기'
  const retryIn = (failed && missed) || 'auto'
  const retry: ExplainedStep = ['🔍', retryLabel, retryIn === 'auto' && !stalled ? searchAll : searchSame]
  return {
    ...problemWords(search, failure),
    detail: failure.detail,
    isOutside: !stalled && (failure.kind === 'blocked' || failure.kind === 'fetch'),
    retryFirst,
    retryLabel,
    retryIn,
    isNowhere: !failed && !missed,
    ways: retryFirst ? [retry, pickOther, goOn] : [pickOther, retry, goOn],
  }
}

const searchAll = '맡긴 방송을 전부 뒤져 같은 소리가 나는 편을 찾아요. 방송이 많으면 몇 분 걸려요.'
const searchSame = '같은 방송과 한 번 더 대조해요 — 원인이 방송이 아니라면 이걸로 풀려요.'
const pickOther: ExplainedStep = [
  '📺',
  '다른 방송 고르기',
  '맡긴 방송 목록에서 이 쇼츠가 나온 편을 다시 골라요 — 폴더별로 찾을 수 있어요.',
]
const goOn: ExplainedStep = [
  '⬛',
  '원본 없이 진행',
  '못 찾은 자리는 검게 남긴 채 대본과 나레이션만으로 초안을 만들어요.',
]

function problemWords({ stalled, missed }: MissedSearch, { kind, text }: MatchFailure): ProblemWords {
  if (stalled) {
    return {
      icon: '🔎',
      title: '원본 찾기가 끊겼어요',
      text: '지난번에 맡기신 방송에서 장면을 찾다가 멈췄어요. 「다시 찾기」를 누르면 고르신 방송 안에서 다시 찾아요.',
      lead: '지난번 찾기가 끝나지 않았어요. 「다시 찾기」로 이어서 찾을 수 있어요.',
    }
  }
  if (kind === 'blocked') {
    return {
      icon: '🔎',
      title: '레퍼런스 영상을 못 읽었어요',
      text,
      lead: '고르신 방송 탓이 아니에요 — 유튜브가 레퍼런스 쇼츠 받기를 막았어요. 잠시 뒤 「다시 찾기」로 풀려요.',
    }
  }
  if (kind === 'fetch') {
    return {
      icon: '🔎',
      title: '레퍼런스 영상을 못 받아왔어요',
      text,
      lead: '고르신 방송 탓이 아니에요 — 레퍼런스 쇼츠를 받아오는 쪽에서 잠깐 막혔어요. 보통 「다시 찾기」로 풀려요.',
    }
  }
  if (kind === 'other') {
    return {
      icon: '🔎',
      title: '원본 대조가 실패했어요',
      text: '대조가 도중에 멈췄어요. 「다시 찾기」로 한 번 더 해 보고, 계속 그러면 아래 「자세한 내용」을 개발자에게 알려 주세요.',
      lead: '대조가 도중에 멈췄어요. 보통 「다시 찾기」로 풀려요.',
    }
  }
  if (missed) {
    return {
      icon: '🎬',
      title: '고른 방송과 매칭되지 않았어요',
      text: `‘${missed.file_name}’ 에서 이 쇼츠의 소리를 찾지 못했어요. 다른 편이거나 재편집본이면 빗나갈 수 있어요.`,
      lead: '고르신 방송이 이 쇼츠가 나온 편이 아니면 이렇게 돼요. 셋 중 하나를 골라 주세요.',
    }
  }
  return {
    icon: '🔎',
    title: '원본을 못 찾았어요',
    text: '맡기신 방송을 전부 뒤졌는데 이 쇼츠의 장면이 없었어요. 다른 편을 고르거나, Nolwen 팀장이 어떤 방송·회차인지 찾아 줄 수 있어요.',
    lead: '맡기신 방송에서 이 쇼츠의 장면을 못 찾았어요. 셋 중 하나를 골라 주세요.',
  }
}
