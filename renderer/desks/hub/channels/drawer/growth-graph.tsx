/*
 * Shows how the open channel grows, in one of eight views picked by chips. The choice lives in a
 * store outside the components, so it outlasts them, and it alone decides which part is drawn.
 * Four views share a graph of daily records, two share the earnings table, and the upload pattern
 * and the grades have parts of their own. The parts compute their figures anew from the open
 * channel when they render; those that depend on the present take the time from the hub record,
 * not from the clock.
 */
import { allTierGroups, tierWindowDays } from '../../../../../common/monitor/hub-choices.ts'
import { recentDaysLabel } from '../../../../../common/monitor/monitor-texts.ts'
import { createStore } from '../../../../../common/store.ts'
import { classNames } from '../../../../kit/class-names.ts'
import { useStore } from '../../../../kit/use-store.ts'
import { currentViews, gradeByLength } from '../../../../video-cards/video-measures.ts'
import { weekdayNames } from '../../analysis/video-analysis.ts'
import { Chip } from '../../frame/chip.tsx'
import { useHubRecord } from '../../state/hub.ts'
import { BarChart } from './bar-chart.tsx'
import type { DrawerChannel } from './drawer-channel.ts'
import { EarningsTable } from './earnings-table.tsx'
import styles from './growth-graph.module.css'
import {
  type GrowthView,
  growthViews,
  isRecordView,
  type RecordView,
  recordGrowth,
  recordMeasures,
} from './growth-views.ts'
import { clockHourText, hoursOfWindow, hoursText, uploadPattern } from './upload-pattern.ts'

/** Stays as it is when another channel is opened. */
const chosenView = createStore<GrowthView>('videoRecent')

interface DrawerPartProps {
  readonly open: DrawerChannel
}

export function ChannelGrowthGraph({ open }: DrawerPartProps) {
  const view = useStore(chosenView)
  // Views drawn from daily records have a null subtitle, so the heading falls back on the number
  // of recorded days for them.
  const chosen = growthViews.find(({ key }) => key === view)
  return (
    <section className={styles.graph} aria-label="성장 그래프">
      <header className={styles.head}>
        <h3>성장 그래프</h3>
        <small>{chosen?.subtitle ?? `최근 ${open.days.length}일 기록`}</small>
        {view !== 'pattern' && <small className={styles.note}>{noteOf(view)}</small>}
      </header>
      <div className={styles.views}>
        {growthViews.map(({ key, label, color }) => (
          <Chip key={key} isOn={key === view} colour={color} onClick={() => chosenView.set(key)}>
            {label}
          </Chip>
        ))}
      </div>
      {isRecordView(view) && <RecordGraph open={open} view={view} />}
      {view === 'pattern' && <UploadPatternView open={open} />}
      {view === 'tier' && <TierGraph open={open} />}
      {(view === 'videoRecent' || view === 'video') && (
        <EarningsTable open={open} order={view === 'video' ? 'earnings' : 'newest'} />
      )}
    </section>
  )
}

/**
 * The upload pattern would get the note about daily figures here, but the heading leaves the note
 * out for that view.
 */
function noteOf(view: GrowthView): string {
  if (view === 'tier') return `최근 ${tierWindowDays}일`
  return view === 'video' || view === 'videoRecent' ? '하루 기준 · 총은 오른쪽 칸' : '일간 기준'
}

/**
 * With more steps than this the bars go without texts above and below, and the figures remain in
 * the help text of each bar.
 */
const mostLabelled = 14
/**
 * Turns "2026-12-19" into "12/19" by cutting off the year. It works on the text alone, so no time
 * zone can shift the day.
 */
const shortDay = (day: string): string => day.slice(5).replace('-', '/')

/**
 * Growth needs two days to compare, so fewer lead to a placeholder that points to the views which
 * work without records. The checks run from the plainest lack of data to the rarest, and the chart
 * is reached only with at least one step.
 */
function RecordGraph({ open, view }: DrawerPartProps & { readonly view: RecordView }) {
  const { days, rate } = open
  if (days.length < 2) {
    return (
      <div className={styles.placeholder}>
        <span>📈</span>
        <b>
          {days.length === 0 ? '기록 시작 전 — 이틀치부터 그려져요' : `아직 ${days.length}일치 — 이틀치부터 그려져요`}
        </b>
        <p>
          하루 1번 통계를 쌓아요. 그동안 <b>올린순 · 영상별 · 업로드 패턴 · 성과</b>는 지금 바로 볼 수 있어요.
        </p>
      </div>
    )
  }
  // One day with a known count is enough to go on; only a channel whose count is null on all days
  // gets this message.
  if (view === 'subs' && days.every(({ subs }) => subs === null)) {
    return <p className={styles.words}>이 채널은 구독자 수를 비공개로 해뒀어요.</p>
  }
  const { steps, total, totalDays } = recordGrowth(days, view, rate)
  // The first tile reads this step, so an empty list has to end here.
  const last = steps.at(-1)
  if (!last) return <p className={styles.words}>하루가 더 지나면 일간 그래프가 나와요.</p>
  // The defaults are there for the type, as find may return undefined; each record view has an
  // entry in growthViews.
  const { label = '', color = '' } = growthViews.find(({ key }) => key === view) ?? {}
  const { text } = recordMeasures[view]
  // Spreading false into a bar adds nothing, so beyond 14 steps the keys top and label are absent
  // rather than empty.
  const isLabelled = steps.length <= mostLabelled
  return (
    <>
      <BarChart
        label={label}
        color={color}
        height={110}
        fades
        bars={steps.map((step) => ({
          key: step.to,
          value: step.perDay,
          help: `${shortDay(step.to)} · ${recentDaysLabel(step.spanDays)} 일평균 ${text(step.perDay)}`,
          ...(isLabelled && { top: text(step.perDay), label: shortDay(step.to) }),
        }))}
      />
      {steps.length <= 2 && (
        <p className={styles.words}>
          {`📈 아직 기록 구간 ${steps.length}개예요 — 기록이 더 쌓이면 오르내리는 추이가 보여요.`}
        </p>
      )}
      <dl className={styles.tiles}>
        <div>
          <dt>{`${recentDaysLabel(last.spanDays)} 일평균 ${label}`}</dt>
          <dd>{text(last.perDay)}</dd>
        </div>
        <div>
          <dt>{`일 평균 ${label}`}</dt>
          <dd>{text(total / totalDays)}</dd>
        </div>
        <div>
          <dt>{`${totalDays}일 총 ↑`}</dt>
          <dd>{text(total)}</dd>
        </div>
      </dl>
    </>
  )
}

const patternColor = '#F472B6'
/**
 * The other hours still get a bar and a help text, but no label below.
 */
const namedHours = [0, 6, 12, 18]

/**
 * Relies on uploadPattern for the tallies and turns them into a sentence and two charts. An
 * unknown publishing time is passed as 0, which uploadPattern drops, so the count in the closing
 * line can be lower than the number of videos.
 */
function UploadPatternView({ open }: DrawerPartProps) {
  const now = useHubRecord((record) => record.now)
  const pattern = uploadPattern(
    open.videos.map(({ publishedMs = 0 }) => publishedMs),
    now,
  )
  if (!pattern) return <p className={styles.words}>영상이 3개 이상 있어야 패턴이 보여요.</p>
  const { topWeekday, busiestHour, usualGap, sinceLast } = pattern
  // A channel is due once the present pause is longer than its usual one, such as 30 hours against
  // 24. A usual gap of 0 tells nothing, so it never makes a channel due.
  const isDue = usualGap > 0 && sinceLast > usualGap
  // Wraps past midnight: from 22 on these are 22, 23 and 0, and the sentence above the charts
  // names the end as 1 o'clock.
  const busiest = hoursOfWindow(busiestHour)
  return (
    <>
      <p className={styles.summary}>
        주로 <b>{`${weekdayNames[topWeekday]}요일`}</b>{' '}
        <b>{`${clockHourText(busiestHour)}~${clockHourText((busiestHour + 3) % 24)}`}</b>에 올려요
        {usualGap > 0 && ` · 평균 ${hoursText(usualGap)}마다`}
        {' · 마지막 업로드 '}
        <b className={classNames(isDue && styles.due)}>{hoursText(Math.max(0, sinceLast))}</b> 전
        {isDue && ' (슬슬 올릴 때)'}
      </p>
      <h4 className={styles.chartTitle}>요일</h4>
      <BarChart
        label="요일"
        color={patternColor}
        height={56}
        bars={pattern.byWeekday.map((value, day) => ({
          key: String(day),
          value,
          help: `${weekdayNames[day]}요일 ${value}개`,
          label: weekdayNames[day] ?? null,
          isFaint: day !== topWeekday,
        }))}
      />
      <h4 className={styles.chartTitle}>시간대 (내 시간 기준)</h4>
      <BarChart
        label="시간대"
        color={patternColor}
        height={56}
        bars={pattern.byHour.map((value, hour) => ({
          key: String(hour),
          value,
          help: `${clockHourText(hour)} ${value}개`,
          label: namedHours.includes(hour) ? String(hour) : null,
          isFaint: !busiest.includes(hour),
        }))}
      />
      <p className={styles.words}>
        {`최근 영상 ${pattern.count}개 기준 · 올라온 시각으로 계산해요(추가 조회 없음). 이 시간대에 Kivra를 보내면 가장 빨리 낚아챌 수 있어요.`}
      </p>
    </>
  )
}

const dayMs = 86_400_000
/**
 * These are compared with the keys of allTierGroups, not with the grade names, so a key changed
 * there has to be changed here as well.
 */
const successful = ['성공', '히트', '대박', '레전드']

function TierGraph({ open }: DrawerPartProps) {
  const now = useHubRecord((record) => record.now)
  // A video with a missing or zero publishing time is left out, as its age can't be told.
  const recent = open.videos.filter(({ publishedMs }) => publishedMs && publishedMs >= now - tierWindowDays * dayMs)
  // A null stands for a video without a grade. It stays in the list, so it counts towards the
  // total.
  const names = recent.map((item) => gradeByLength(item, currentViews(item, open.statOf(item)))?.name ?? null)
  const total = names.length
  // Ungraded videos go to the group whose list of names is empty; the others go by the name of
  // their grade.
  const groups = allTierGroups.map((group) => ({
    ...group,
    count: names.filter((name) => (name === null ? group.names.length === 0 : group.names.includes(name))).length,
  }))
  // The divisor is at least 1, so an empty window gives 0 and not NaN. Three of eight videos make
  // 37.5, shown as 38%.
  const percent = (count: number) => Math.round((count / Math.max(1, total)) * 100)
  // Adds up counts and rounds once afterwards, so the share may differ by a point from the sum of
  // the rounded shares in the bars.
  const good = groups.reduce((sum, { key, count }) => sum + (successful.includes(key) ? count : 0), 0)
  return (
    <>
      <p className={styles.words}>
        {`최근 ${tierWindowDays}일에 올라온 영상 ${total}개의 성적 · 부진부터 레전드까지 전부 세요${total > 0 ? ` · 성공 이상 ${percent(good)}%` : ''}`}
      </p>
      <BarChart
        label="성과"
        color="#B57BFF"
        height={90}
        bars={groups.map(({ key, label, c, count }) => ({
          key,
          value: count,
          color: c,
          top: String(count),
          label,
          help: `${label} ${count}개${total > 0 ? ` · 전체의 ${percent(count)}%` : ''}`,
        }))}
      />
    </>
  )
}
