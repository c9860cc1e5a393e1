/*
 * Lays out the finished analysis of a folder as a column of cards: totals, keywords, channel
 * rankings, momentum, upload times and lengths. All figures are computed beforehand and passed in,
 * so the cards only scale, format and colour them. Search and channel choices travel up through
 * callbacks, and the sole state kept here is which ranking is unfolded. Bars and cells are drawn
 * relative to the largest value of their own card or list.
 */
import { type ReactNode, useState } from 'react'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { formatStatCount } from '../../../../common/monitor/monitor-texts.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { classNames } from '../../../kit/class-names.ts'
import { KeywordCard } from './keyword-card.tsx'
import { MomentumCard } from './momentum-card.tsx'
import { shadeOf } from './shades.ts'
import type { DurationGroup, RankedChannel, VideoAnalysis } from './video-analysis.ts'
import { weekdayNames } from './video-analysis.ts'
import styles from './video-analysis-view.module.css'

interface VideoAnalysisViewProps {
  readonly analysis: VideoAnalysis
  /** What the folder is called. */
  readonly folder: string
  readonly search: string
  readonly onSearch: (text: string) => void
  readonly onOpenChannel: (channel: MonitoredChannel) => void
  /** Stands here while no video passes the filters. */
  readonly empty: ReactNode
}

/** What works in the folder: words, channels, days, hours and lengths. */
export function VideoAnalysisView(props: VideoAnalysisViewProps) {
  const { analysis, folder, search, onSearch, onOpenChannel, empty } = props
  // With no videos the caller's placeholder replaces the whole view, so the cards below can count
  // on at least one video.
  if (analysis.videoN === 0) return empty
  return (
    <div className={styles.view}>
      <AnalysisHead analysis={analysis} folder={folder} />
      <KeywordCard keywords={analysis.keywords} search={search} onSearch={onSearch} />
      <ChannelRankings analysis={analysis} onOpen={onOpenChannel} />
      <MomentumCard momentum={analysis.momentum} onSearch={onSearch} />
      <UploadTimes analysis={analysis} />
      {analysis.durPerf.length > 0 && <DurationCard groups={analysis.durPerf} />}
    </div>
  )
}

function AnalysisHead({ analysis, folder }: Pick<VideoAnalysisViewProps, 'analysis' | 'folder'>) {
  const { videoN, chanN, scopeChanN, emptyChans } = analysis
  // Up to three left-out channels are named in the line itself; with more, the names appear only
  // in the tooltip. An empty list would give bare brackets here, but the warning that uses them is
  // then not drawn.
  const names = emptyChans.length <= 3 ? ` (${emptyChans.join(', ')})` : ''
  return (
    <header className={styles.head}>
      <h2>{`「${folder}」 분석`}</h2>
      <span>결과</span>
      <b className={styles.chip}>{`영상 ${groupedNumber(videoN)}개`}</b>
      <b className={styles.chip}>
        {`채널 ${groupedNumber(chanN)}개${scopeChanN > chanN ? ` / ${groupedNumber(scopeChanN)}개` : ''}`}
      </b>
      <span>· 지금 고른 폴더·필터 기준</span>
      {emptyChans.length > 0 && (
        <span
          className={styles.warning}
          title={`조건에 맞는 영상이 없어 순위에서 빠진 채널:\n${emptyChans.join('\n')}`}
        >
          {`⚠ ${emptyChans.length}개 채널은 조건에 걸린 영상이 없어 빠졌어요${names}`}
        </span>
      )}
    </header>
  )
}

/**
 * Each key is the name of a list in the analysis, read as analysis[key], and also identifies the
 * unfolded ranking. Averages are rounded before they are shortened, since they need not be whole.
 */
const rankings = [
  { key: 'byViews', title: '총 조회수 TOP', text: compactCount },
  { key: 'byUploads', title: '업로드 개수 TOP', text: (value: number) => `${value}개` },
  { key: 'byAvg', title: '평균 조회수 TOP', text: (value: number) => `평균 ${compactCount(Math.round(value))}` },
] as const

interface ChannelRankingsProps {
  readonly analysis: VideoAnalysis
  readonly onOpen: (channel: MonitoredChannel) => void
}

function ChannelRankings({ analysis, onOpen }: ChannelRankingsProps) {
  // Holds one key and not a flag for each list, so unfolding a ranking folds the one that was
  // open; null means all are folded.
  const [expanded, setExpanded] = useState<string | null>(null)
  const missing = analysis.emptyChans.length
  return (
    <section className={styles.card}>
      <h3>채널 순위</h3>
      <p>
        지금 조건에 잡힌 영상 기준 · 채널을 누르면 채널분석이 열려요
        {missing > 0 && (
          <>
            {' · '}
            <b>{`조건에 걸린 영상이 없는 채널(${missing}개)은 여기 안 나와요`}</b> — 형식·기간 필터를 풀어보세요
          </>
        )}
      </p>
      <div className={styles.rankings}>
        {rankings.map(({ key, title, text }) => (
          <RankingList
            key={key}
            title={title}
            rows={analysis[key]}
            text={text}
            isExpanded={expanded === key}
            onExpand={(isExpanded) => setExpanded(isExpanded ? key : null)}
            onOpen={onOpen}
          />
        ))}
      </div>
    </section>
  )
}

/**
 * Also decides whether the button for more appears: a list of exactly five has nothing to unfold
 * and gets none.
 */
const mostFolded = 5

interface RankingListProps {
  readonly title: string
  readonly rows: readonly RankedChannel[]
  readonly text: (value: number) => string
  readonly isExpanded: boolean
  readonly onExpand: (isExpanded: boolean) => void
  readonly onOpen: (channel: MonitoredChannel) => void
}

/**
 * Folding is controlled by the parent: the list only reports the wish through onExpand and draws
 * what isExpanded says.
 */
function RankingList({ title, rows, text, isExpanded, onExpand, onOpen }: RankingListProps) {
  // Measured over all rows, folded ones included, so bars keep their width when the list unfolds.
  // The floor of 1 guards the division when there are no rows or only zeros.
  const most = Math.max(1, ...rows.map(({ v }) => v))
  return (
    <div className={styles.ranking}>
      <h4>{title}</h4>
      <ol>
        {(isExpanded ? rows : rows.slice(0, mostFolded)).map(({ name, subs, v, ch }, index) => {
          // Built once and placed in either a button or a plain span, so both kinds of row look
          // alike inside. A subscriber count of null is left out, while 0 is still shown.
          const line = (
            <>
              <i style={{ width: `${Math.max(2, (v / most) * 100)}%` }} />
              <small>{index + 1}</small>
              <b>{name}</b>
              {subs !== null && <small>{formatStatCount(subs)}</small>}
              <span>{text(v)}</span>
            </>
          )
          // A row without a channel record cannot open anything, so it becomes plain text and
          // falls back to the name as its key. Names must therefore differ among such rows.
          return (
            <li key={ch?.id ?? name}>
              {ch ? (
                <button type="button" title={`${name} — 채널분석 열기`} onClick={() => onOpen(ch)}>
                  {line}
                </button>
              ) : (
                <span className={styles.stranger}>{line}</span>
              )}
            </li>
          )
        })}
      </ol>
      {rows.length > mostFolded && (
        <button type="button" className={styles.more} onClick={() => onExpand(!isExpanded)}>
          {isExpanded ? '접기 ▲' : `더보기 (${rows.length}) ▼`}
        </button>
      )}
    </div>
  )
}

/**
 * These are steps after the square root that shadeOf applies, so the legend squares them first:
 * 0.3 goes in as 0.09 and comes out as 0.3 again. The four values land in the four shades, from
 * darkest to brightest.
 */
const legendShades = [0.1, 0.3, 0.6, 1]

/**
 * Both grids are read by weekday first and hour second, with the weekday index taken from
 * weekdayNames, so the rows of the grids must follow the order of those names.
 */
function UploadTimes({ analysis }: { readonly analysis: VideoAnalysis }) {
  const { heat, hotHeat, bestUpload, bestHit } = analysis
  // One maximum for the whole week makes cells comparable across days. If the busiest hour has 16
  // videos, a cell with 1 has a share of 0.0625, whose root of 0.25 just reaches the second shade.
  const most = Math.max(1, ...heat.flat())
  return (
    <section className={styles.card}>
      <h3>업로드 주기 분석</h3>
      <p>이 조건의 영상이 올라온 시각 (내 시간 기준) · 붉은 테두리 = 떡상(평소×3↑)이 나온 칸</p>
      <div className={styles.facts}>
        {bestUpload.length > 0 && (
          <span>
            가장 많이 올라오는 때 <b>{bestUpload.join(' · ')}</b>
          </span>
        )}
        {bestHit.length > 0 && (
          <span>
            터진 영상이 나온 때 <b className={styles.hit}>{bestHit.join(' · ')}</b>
          </span>
        )}
      </div>
      <div className={styles.heat}>
        {weekdayNames.map((name, day) => (
          <div key={name} className={styles.heatRow}>
            <small>{name}</small>
            {(heat[day] ?? []).map((count, hour) => {
              // A missing row or hour in the hit grid counts as no hits. The border for hits is
              // separate from the background, which shows the upload count alone, so a cell can
              // carry both.
              const hot = hotHeat[day]?.[hour] ?? 0
              const hits = hot > 0 ? ` · 떡상 ${hot}개` : ''
              return (
                <i
                  // biome-ignore lint/suspicious/noArrayIndexKey: an hour is its place
                  key={hour}
                  className={classNames(hot > 0 && styles.hotCell)}
                  title={`${name} ${hour}시 · ${count}개${hits}`}
                  style={{ background: count > 0 ? shadeOf(count / most) : '#1A1B21' }}
                />
              )
            })}
          </div>
        ))}
        <div className={styles.hours}>
          {[0, 3, 6, 9, 12, 15, 18, 21].map((hour) => (
            <small key={hour}>{`${hour}시`}</small>
          ))}
        </div>
      </div>
      <p className={styles.legend}>
        적음
        {legendShades.map((share) => (
          <i key={share} style={{ background: shadeOf(share ** 2) }} />
        ))}
        많음
        <i className={styles.hotCell} style={{ background: '#1A1B21' }} />
        떡상 나온 칸
      </p>
    </section>
  )
}

function DurationCard({ groups }: { readonly groups: readonly DurationGroup[] }) {
  // Bars are scaled to the highest average of all groups, including groups too small to be named
  // best, so the longest bar need not be the highlighted one.
  const most = Math.max(1, ...groups.map(({ avg }) => avg))
  // Groups with fewer than three videos are ignored, and a tie keeps the earlier group. Averages
  // of 500 from 2 videos, 300 from 3 and 300 from 4 pick the second. The result is null when no
  // group qualifies, which hides the sentence; otherwise it is an element of groups itself, so the
  // list below can find it by identity.
  const best = bestDuration(groups)
  return (
    <section className={styles.card}>
      <h3>길이별 성과</h3>
      {best && (
        <p className={styles.finding}>
          지금 이 판은 <b>{best.label}</b>가 제일 먹혀요
        </p>
      )}
      <p>영상 길이대별 평균 조회수 — 몇 초짜리를 만들지 정하는 근거예요</p>
      <ul className={styles.durations}>
        {groups.map((group) => (
          <li key={group.label}>
            <b>{group.label}</b>
            <span className={styles.track}>
              <i
                className={classNames(group === best && styles.best)}
                style={{ width: `${Math.max(2, (group.avg / most) * 100)}%` }}
              />
            </span>
            <span className={styles.amount}>
              {`평균 ${compactCount(Math.round(group.avg))} · ${group.n}개${group.hot > 0 ? ` · 🔥${group.hot}` : ''}`}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}

/** Fewer than three videos prove nothing. */
export const bestDuration = (groups: readonly DurationGroup[]): DurationGroup | null =>
  groups
    .filter(({ n }) => n >= 3)
    .reduce<DurationGroup | null>((best, group) => (best && best.avg >= group.avg ? best : group), null)
