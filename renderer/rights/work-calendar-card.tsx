/*
 * Shows which works the videos were cut from, as a flow chart over a chosen period or as a grid of
 * the last 30 days. Rows become entries, entries a calendar, and the search or a cap of eight
 * narrows that calendar to what is drawn. Each step is memoized on its own inputs, so a new search
 * filters the calendar without rebuilding it. The view and the settled search live with the
 * caller; only the text being typed is kept here.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { survivalRisk, survivalRiskTexts } from '../../common/monitor/life-records.ts'
import type { RightsItem, RightsRow } from '../../common/monitor/rights-model.ts'
import type { Timer } from '../../common/races.ts'
import { compactCount } from '../../common/staff/video-texts.ts'
import { classNames } from '../kit/class-names.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { ChoiceChips } from './choice-chips.tsx'
import {
  buildWorkCalendar,
  calendarEntries,
  monthDay,
  pickTrendingWork,
  type WorkCalendar,
  type WorkCalendarRow,
} from './work-calendar.ts'
import styles from './work-calendar-card.module.css'
import { WorkFlowChart } from './work-flow-chart.tsx'

/**
 * Offered for the trend view only. A `days` that isn't among the keys is described as 1년 in the
 * head.
 */
const periods = [
  { key: 30, label: '1개월' },
  { key: 90, label: '3개월' },
  { key: 180, label: '6개월' },
  { key: 365, label: '1년' },
] as const

const views = [
  { key: 'trend', label: '흐름' },
  { key: 'cal', label: '달력' },
] as const

/**
 * The grid has this fixed span, whatever period was chosen for the trend.
 */
const calendarDays = 30
/**
 * The foot's text spells out this 8 as well, so the two must change together.
 */
const mostUnsearched = 8
const searchPauseMs = 250

export interface WorkCalendarChoice {
  readonly view: (typeof views)[number]['key']
  /**
   * Kept as typed, with its spaces; trimming and lower case are applied only when comparing.
   */
  readonly search: string
}

interface WorkCalendarCardProps {
  readonly rows: readonly RightsRow[]
  /**
   * A memo depends on this function, so one created at each render makes the entries and the
   * calendar be built each time.
   */
  readonly workOf: (item: RightsItem) => string
  readonly days: number
  readonly onDaysChange: (days: number) => void
  readonly choice: WorkCalendarChoice
  /** Only what was chosen: a search comes late, and must not bring back an older view. */
  readonly onChoose: (change: Partial<WorkCalendarChoice>) => void
  /**
   * The calendar is rebuilt whenever this changes, so it should hold still between renders.
   */
  readonly now: number
}

/** Which works are being cut into videos right now. Nothing shows while no video names its work. */
export function WorkCalendarCard({ rows, workOf, days, onDaysChange, choice, onChoose, now }: WorkCalendarCardProps) {
  const isTrend = choice.view === 'trend'
  const entries = useMemo(() => calendarEntries(rows, workOf), [rows, workOf])
  const calendar = useMemo(
    () => buildWorkCalendar(entries, now, isTrend ? days : calendarDays),
    [entries, now, isTrend, days],
  )
  const wanted = choice.search.trim().toLowerCase()
  // A search shows all it finds, no search the first eight rows. An empty `wanted` is contained in
  // every title, so the filter lets everything through and the cap does the rest: 12 works give 8
  // rows.
  const shown = useMemo(() => {
    const found = calendar.rows.filter(({ work }) => work.toLowerCase().includes(wanted))
    return { days: calendar.days, rows: wanted ? found : found.slice(0, mostUnsearched) }
  }, [calendar, wanted])
  // Stands after the hooks, which must run at every render. It looks at the calendar before the
  // search, so a search without finds still leaves the box on screen to be corrected.
  if (calendar.rows.length === 0) return null
  // Picked from the whole calendar, so it may name a work beyond the eight on show.
  const trending = wanted ? null : pickTrendingWork(calendar)
  return (
    <section className={styles.card} aria-label="작품 달력">
      <header className={styles.head}>
        <h3>작품 달력</h3>
        <p>
          {isTrend ? (
            <>
              {`최근 ${periods.find(({ key }) => key === days)?.label ?? '1년'} · 선이 오르는 작품이 지금 도는 소재예요 · `}
              <b>작품 이름을 누르면 선을 켜고 꺼요</b>
            </>
          ) : (
            <>
              {`최근 ${calendarDays}일 · 칸이 진할수록 그날 많이 올라왔어요 · `}
              <b>테두리 = 여러 채널이 같은 날 올림</b>
            </>
          )}
        </p>
      </header>
      <div className={styles.tools}>
        {isTrend && <ChoiceChips label="기간" options={periods} chosen={days} tone="warm" onChoose={onDaysChange} />}
        <ChoiceChips label="보기" options={views} chosen={choice.view} onChoose={(view) => onChoose({ view })} />
        <SearchBox onSearch={(search) => onChoose({ search })} initial={choice.search} />
        {trending && <span className={styles.trending}>{`지금 도는 소재 · ${trending.work}`}</span>}
      </div>
      {shown.rows.length > 0 && (isTrend ? <WorkFlowChart calendar={shown} /> : <DayGrid calendar={shown} />)}
      <CalendarFoot search={choice.search} found={shown.rows.length} all={calendar.rows.length} />
    </section>
  )
}

interface SearchBoxProps {
  /**
   * Read at mount only; a later change of this prop doesn't reach the box.
   */
  readonly initial: string
  /**
   * May run after the render that passed it has been replaced, so it must report the text alone
   * and nothing else it saw then.
   */
  readonly onSearch: (text: string) => void
}

/** Searches once the typing pauses. */
function SearchBox({ initial, onSearch }: SearchBoxProps) {
  const [text, setText] = useState(initial)
  const pause = useRef<Timer | null>(null)
  // Leaving within the pause drops the search that was waiting.
  useEffect(() => () => pause.current?.cancel(), [])
  // Cancels the waiting search first, so at most one is pending and the last text wins. The clear
  // button passes 0 and is reported at once. Typed text arrives in NFC, which joins separate
  // Hangul letters into syllables, the form titles are usually written in.
  const search = (next: string, delayMs: number) => {
    pause.current?.cancel()
    setText(next)
    if (delayMs === 0) onSearch(next)
    else pause.current = pageTimers.after(delayMs, () => onSearch(next))
  }
  return (
    <span className={styles.search}>
      <input
        type="text"
        value={text}
        aria-label="영화 제목으로 찾기"
        placeholder="🔍 영화 제목으로 찾기"
        spellCheck={false}
        onChange={(event) => search(event.target.value.normalize('NFC'), searchPauseMs)}
      />
      {text !== '' && (
        <button type="button" title="검색 지우기" aria-label="검색 지우기" onClick={() => search('', 0)}>
          ✕
        </button>
      )}
    </span>
  )
}

function DayGrid({ calendar }: { readonly calendar: WorkCalendar }) {
  const { days, rows } = calendar
  // The busiest day among the rows on show gets the full shade, so a search can change the shades.
  // The 1 keeps the maximum from being -Infinity when there are no counts.
  const most = Math.max(1, ...rows.flatMap(({ byDay }) => [...byDay.values()].map(({ count }) => count)))
  return (
    <div className={styles.grid}>
      {rows.map((row) => (
        <div key={row.work} className={styles.line}>
          <span className={styles.work} title={row.work}>
            {row.work}
          </span>
          <span className={styles.days}>
            {days.map((day) => {
              // A day without videos has no entry and stays unfilled. The others start at 18% so
              // that a single video remains visible: with a maximum of 4, one video gives 0.18 +
              // 0.82 / 4, or 38.5%, and four give 100%.
              const own = row.byDay.get(day)
              const amount = own ? `${own.count}개 · 채널 ${own.channels}곳` : '없음'
              return (
                <i
                  key={day}
                  title={`${monthDay(day)} · ${amount}`}
                  className={classNames(own && styles.filled, own && own.channels > 1 && styles.shared)}
                  style={own ? { '--share': `${(0.18 + (0.82 * own.count) / most) * 100}%` } : {}}
                />
              )
            })}
          </span>
          <RiskMark row={row} />
          <span
            className={styles.figures}
            title={`기간 안 ${row.total}개 · 채널 ${row.channels}곳 · 누적 ${compactCount(row.views)}회`}
          >
            {`${row.total}개 · 채널 ${row.channels} · ${compactCount(row.views)}`}
            {row.gone > 0 && <b>{` · ↓${row.gone}`}</b>}
          </span>
        </div>
      ))}
      <div className={styles.line}>
        <span />
        <span className={styles.ends}>
          <span>{monthDay(days[0] ?? '')}</span>
          <span>{monthDay(days.at(-1) ?? '')}</span>
        </span>
      </div>
    </div>
  )
}

/**
 * 'watch' and 'risky' share a sign, so the word and the class have to tell them apart.
 */
const riskMarks = { safe: '● ', unknown: '· ', watch: '▲ ', risky: '▲ ' } as const

/**
 * The level comes from the shared `survivalRisk`, while the tooltip gives the counts; videos that
 * returned are mentioned only if there are some.
 */
function RiskMark({ row }: { readonly row: WorkCalendarRow }) {
  const risk = survivalRisk(row)
  const returnedText = row.returned > 0 ? ` · ${row.returned}개는 다시 올라옴` : ''
  return (
    <span
      className={classNames(styles.risk, styles[risk])}
      title={`담은 ${row.total}개 중 ${row.gone}개가 내려갔어요${returnedText}`}
    >
      {`${riskMarks[risk]}${survivalRiskTexts[risk]}`}
    </span>
  )
}

interface CalendarFootProps {
  readonly search: string
  /**
   * Rows on show: after the cap when nothing is searched for, all matches otherwise.
   */
  readonly found: number
  /**
   * Works in the period before search and cap.
   */
  readonly all: number
}

/**
 * A search reports its number of finds, zero included. Otherwise a line appears only if the cap
 * left works out: 11 works with 8 on show give 3 more, 8 of 8 give nothing.
 */
function CalendarFoot({ search, found, all }: CalendarFootProps) {
  if (search.trim()) {
    return (
      <p className={styles.foot}>
        {`「${search}」로 찾은 작품 ${found}개 ${found === 0 ? '— 담은 영상 중엔 없어요' : ''}`}
      </p>
    )
  }
  if (all <= found) return null
  return (
    <p className={styles.foot}>
      {`+ 작품 ${all - found}개 더 · 위 칸에서 제목으로 찾을 수 있어요 (많이 올라온 순 8개만 표시)`}
    </p>
  )
}
