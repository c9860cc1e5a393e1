/** Why a model stopped before the end of its answer, as the longform writer and the plot planner tell it. */
const hints: readonly {
  readonly reasons: readonly string[]
  readonly longform: string
  readonly plot: string
}[] = [
  {
    reasons: ['MAX_TOKENS'],
    longform: ' 출력 한도에 걸렸어요(생각이 길었을 수 있어요) — 다시 맡기면 대개 됩니다.',
    plot: ' 출력 한도에 걸렸어요.',
  },
  {
    reasons: ['SAFETY', 'PROHIBITED_CONTENT', 'BLOCKLIST', 'SPII'],
    longform: ' 안전 필터가 막았어요 — 다른 영상으로 맡겨 주세요.',
    plot: ' 안전 필터가 막았어요.',
  },
  {
    reasons: ['RECITATION'],
    longform: ' 원문 인용이 너무 많아 차단됐어요 — 다시 맡기면 대개 됩니다.',
    plot: ' 원문을 너무 그대로 옮겨서 막혔어요.',
  },
]

/** Begins with a blank; empty for a reason that tells the user nothing. */
export function finishHint(finish: string, teller: 'longform' | 'plot'): string {
  return hints.find(({ reasons }) => reasons.includes(finish))?.[teller] ?? ''
}
