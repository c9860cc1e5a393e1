import { isoDay, lifeEpisodes, survivalSpan } from '../../common/monitor/life-records.ts'
import type { HashtagStat, KeywordStat, RightsRow } from '../../common/monitor/rights-model.ts'

/** The panel's tables as one file that spreadsheet programs open. */

type Cell = string | number | null | undefined

/** Spreadsheets run a cell that begins so, also behind blanks. */
const formulaStart = /^[\s\u0000-\u001f]*[=+\-@]/

/** Titles come from strangers: none of them may run as a formula. */
export function csvCell(value: Cell): string {
  const given = String(value ?? '')
  const text = typeof value === 'string' && formulaStart.test(given) ? `'${given}` : given
  return /["\r\n,]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** The mark in front tells spreadsheet programs that the text is UTF-8. */
export const csvText = (rows: readonly (readonly Cell[])[]): string =>
  `\uFEFF${rows.map((cells) => cells.map(csvCell).join(',')).join('\r\n')}`

export const csvFileName = (owner: string, title: string, now: number): string =>
  `${owner}_${title}_${isoDay(now).replaceAll('-', '')}.csv`

export interface RightsTables {
  readonly ownerLabel: string
  readonly asOf: string
  /** Names of the folders that the figures cover. */
  readonly watched: readonly string[]
  readonly rows: readonly RightsRow[]
  readonly worksAll: readonly HashtagStat[]
  readonly kwsAll: readonly KeywordStat[]
}

const separator: readonly Cell[] = ['']

export function rightsCsvRows(tables: RightsTables, now: number): readonly (readonly Cell[])[] {
  const { ownerLabel, asOf, watched, rows, worksAll, kwsAll } = tables
  const byViews = <Stat extends KeywordStat>(stats: readonly Stat[]) =>
    stats.toSorted((one, other) => other.views - one.views)
  return [
    [`${ownerLabel} 저작권 생존기록`, `받은 날 ${utcDay(now)}`],
    ['서버 기록 기준일', asOf],
    ['감시 폴더', watched.join(' / ') || '(없음)'],
    separator,
    ['[1] 영상 공개 이력'],
    [
      '제목',
      '채널',
      '회차 상태',
      '공개 회차',
      '공개 확인 시작',
      '마지막 공개 확인',
      '사라짐 확인',
      '확인 생존일(최소)',
      '사라짐 확인까지(최대)',
      '재공개 횟수',
      '주소',
    ],
    ...rows.flatMap(episodeRows),
    separator,
    ['[2] 해시태그'],
    ['작품', '총 조회수', '영상 수', '평균 떡상배율', '내린 횟수', '확인 생존기간 중앙값', '최근 영상'],
    ...byViews(worksAll).map((stat) => [
      stat.k,
      stat.views,
      stat.n,
      stat.avgHot.toFixed(1),
      stat.gone,
      stat.medSpan,
      utcDay(stat.last),
    ]),
    separator,
    ['[3] 인물·키워드'],
    ['키워드', '총 조회수', '영상 수', '평균 떡상배율', '최근 영상'],
    ...byViews(kwsAll).map((stat) => [stat.k, stat.views, stat.n, stat.avgHot.toFixed(1), utcDay(stat.last)]),
  ]
}

/** A line for each time that the video was public. */
function episodeRows({ d, life }: RightsRow): readonly (readonly Cell[])[] {
  return lifeEpisodes(life).map((episode) => {
    const span = survivalSpan(episode)
    return [
      d.title,
      d.channelTitle,
      episode.gone ? '사라짐 확인' : '현재 공개',
      episode.episode,
      episode.first,
      episode.last,
      episode.gone,
      span?.minDays,
      span?.maxDays,
      life.returns,
      d.url,
    ]
  })
}

const utcDay = (epochMs: number): string => (epochMs > 0 ? new Date(epochMs).toISOString().slice(0, 10) : '')
