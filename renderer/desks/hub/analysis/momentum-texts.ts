/*
 * Puts the two-week comparison into words: a verdict with sign, title, tone and body, and a short
 * text for the change of a single figure. A verdict first needs enough videos, then counts how
 * many of three measures grew. Rising keywords only colour the wording and never sway the verdict.
 */
import type { Momentum, RisingKeyword } from './video-analysis.ts'

/** What the last two weeks say about a folder, in words. */

export interface Verdict {
  readonly sign: string
  readonly title: string
  readonly tone: 'up' | 'down' | 'level' | 'unknown'
  readonly body: string
}

/** Fewer videos in two weeks say nothing. */
export const saysEnough = ({ up7, upPrev }: Momentum): boolean => up7 + upPrev >= 4

export function momentumVerdict(momentum: Momentum): Verdict {
  const { up7, upPrev, views7, viewsPrev, hot7, hotPrev, rising } = momentum
  if (!saysEnough(momentum)) {
    return {
      sign: '⏳',
      title: '아직 표본이 적어요',
      tone: 'unknown',
      body: '영상이 몇 개 안 쌓여서 아직 흐름을 판단할 수 없어요 — 며칠 더 모이면 진단해 드려요.',
    }
  }
  // Uploads, views and hits weigh the same, and only a strict increase counts. Two or three signs
  // mean rising, none means cooling, and exactly one falls through to level. Uploads 3 against 1,
  // views 300 against 100 and hits 0 against 0 make two signs.
  const signs = [up7 > upPrev, views7 > viewsPrev, hot7 > hotPrev].filter(Boolean).length
  if (signs >= 2) {
    return {
      sign: '📈',
      title: `${risingLabel(rising)} 달아오르는 중`,
      tone: 'up',
      body: `이 폴더 채널들이 최근 7일에 새 영상 ${up7}개를 올렸어요(그 전 7일은 ${upPrev}개). 조회수·떡상도 같이 늘고 있어요${advice(rising)}`,
    }
  }
  if (signs === 0) {
    return {
      sign: '📉',
      title: '이 판, 식는 중',
      tone: 'down',
      body: `이 폴더 채널들의 새 영상이 ${upPrev}개 → ${up7}개로 줄고 조회수도 지난주보다 낮아요. 이 소재가 식어간다는 신호예요.`,
    }
  }
  return {
    sign: '➖',
    title: '지난주와 비슷해요',
    tone: 'level',
    body: `이 폴더 채널들이 지난주와 비슷하게 올리고 있어요(새 영상 ${upPrev}개 → ${up7}개). 큰 변화는 아직 없어요.`,
  }
}

/**
 * Names the first keyword and counts the rest: three keywords give the first one followed by "외 2개
 * 소재".
 */
function risingLabel([first, ...others]: readonly RisingKeyword[]): string {
  if (!first) return '이 판'
  return `「${first.k}」${others.length > 0 ? ` 외 ${others.length}개 소재` : ''}`
}

function advice(rising: readonly RisingKeyword[]): string {
  if (rising.length === 0) return ' — 지금 만들어 올리면 흐름을 탈 수 있어요.'
  return ` — 특히 ${rising.map(({ k }) => `「${k}」`).join('·')} 소재가 부쩍 늘었어요. 이걸 노려보세요.`
}

/** "+50%", "-25%", "신규", "—" */
export function changeText(now: number, before: number): string {
  // Growth from zero has no percentage, so words stand in and the division is skipped. Below, only
  // the plus is added by hand; a minus comes with the number.
  if (before === 0) return now > 0 ? '신규' : '—'
  const percent = Math.round(((now - before) / before) * 100)
  return `${now >= before ? '+' : ''}${percent}%`
}
