import { type MatchStatus, type MonitorMatch, shortsMaxSeconds } from '../../../common/monitor/monitor-records.ts'

export const matchSections: readonly { readonly status: MatchStatus; readonly label: string }[] = [
  { status: 'discovered', label: '발견됨' },
  { status: 'todo', label: '작업 예정' },
  { status: 'done', label: '작업 완료' },
]

/** Up to this length a video is remade as a short; longer ones, and those of unknown length, are curated. */
const remakeModeCutoffSec = 300

export function remakeModeFor({ durationSec }: Pick<MonitorMatch, 'durationSec'>): 'B' | 'C' {
  return durationSec > 0 && durationSec <= remakeModeCutoffSec ? 'C' : 'B'
}

type Rank = (match: MonitorMatch) => number
const newestFirst: Readonly<Record<MatchStatus, readonly Rank[]>> = {
  discovered: [({ matchedAt }) => matchedAt, ({ viewCount }) => viewCount],
  todo: [({ todoAt }) => todoAt ?? 0],
  done: [({ remadeAt }) => remadeAt ?? 0],
}

/** The videos of a section in its order. With "shorts only", one of unknown length is no short. */
export function matchesOf(
  matches: readonly MonitorMatch[],
  status: MatchStatus,
  shortsOnly: boolean,
): readonly MonitorMatch[] {
  const isListed = ({ durationSec }: MonitorMatch) =>
    !shortsOnly || (durationSec > 0 && durationSec <= shortsMaxSeconds)
  return matches
    .filter((match) => match.status === status && isListed(match))
    .toSorted((a, b) => {
      const deciding = newestFirst[status].find((rank) => rank(a) !== rank(b))
      return deciding ? deciding(b) - deciding(a) : 0
    })
}

export function emptySectionText(
  status: MatchStatus,
  { isFiltered, hasChannels }: { readonly isFiltered: boolean; readonly hasChannels: boolean },
): string {
  if (isFiltered) return '쇼츠만 보기가 켜져 있어요 — 3분 이하 영상이 없습니다. (토글을 끄면 전체 표시)'
  if (status === 'todo') return '작업 리스트가 비어 있습니다. 발견됨에서 영상을 골라 추가하세요.'
  if (status === 'done') return '완료된 작업이 없습니다. 작업 예정 영상을 리메이크하면 여기로 이동합니다.'
  return hasChannels
    ? '아직 기준에 부합하는 영상이 없습니다. "지금 확인"을 눌러보세요.'
    : '먼저 모니터링할 채널을 추가하세요.'
}
