import { type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { classNames } from '../kit/class-names.ts'
import { chartTextWidth, ellipsizeChartLabel, smoothLinePath, spreadLabels } from './chart-drawing.ts'
import { buildFlowSeries, type FlowSeries } from './flow-series.ts'
import { monthDay, type WorkCalendar } from './work-calendar.ts'
import styles from './work-flow-chart.module.css'

const chartWidth = 640
const chartHeight = 206
const left = 8
const top = 22
const baseline = 172
const lowestLabel = baseline + 4
const labelPx = 17
const axisPx = 11
const labelSpacing = 1.22
const labelGapPx = 7
const largestLabelShare = 0.32

/** A window that is longer than this many days is told by months. */
const longWindow = 200

/** How many videos of each work came out, day by day. Works can be switched off to see the others better. */
export function WorkFlowChart({ calendar }: { readonly calendar: WorkCalendar }) {
  const series = useMemo(() => buildFlowSeries(calendar), [calendar])
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set())
  const toggle = (work: string) => setHidden((works) => works.symmetricDifference(new Set([work])))
  return (
    <div className={styles.chart}>
      <div className={styles.legend}>
        {series.map((one) => (
          <button
            key={one.work}
            type="button"
            aria-pressed={!hidden.has(one.work)}
            className={classNames(styles.legendChip, hidden.has(one.work) && styles.off)}
            title={hidden.has(one.work) ? '선 다시 보이기' : '선 잠깐 숨기기 (다시 누르면 돌아와요)'}
            onClick={() => toggle(one.work)}
          >
            <i style={{ background: one.color }} />
            {one.work}
            {one.rising && <b className={styles.rising}>↗</b>}
            {one.firstIdx >= 0 && one.firstIdx >= calendar.days.length - 3 && (
              <b className={styles.fresh}>· 새로 시작</b>
            )}
          </button>
        ))}
      </div>
      <FlowLines days={calendar.days} series={series.filter(({ work }) => !hidden.has(work))} />
    </div>
  )
}

interface FlowLinesProps {
  readonly days: readonly string[]
  readonly series: readonly FlowSeries[]
}

function FlowLines({ days, series }: FlowLinesProps) {
  const svg = useRef<SVGSVGElement>(null)
  const [widthPx, setWidthPx] = useState(0)
  const [hovered, setHovered] = useState<number | null>(null)
  useLayoutEffect(() => {
    const element = svg.current
    if (!element) return undefined
    const observer = new ResizeObserver(() => setWidthPx(element.getBoundingClientRect().width))
    observer.observe(element)
    setWidthPx(element.getBoundingClientRect().width)
    return () => observer.disconnect()
  }, [])

  const scale = widthPx > 0 ? chartWidth / widthPx : 1
  const plot = flowPlot(days.length, series, scale)
  const { x, y } = plot
  const rising = series.find((one) => one.rising)
  const follow = (event: PointerEvent) => {
    const box = event.currentTarget.getBoundingClientRect()
    const at = ((event.clientX - box.left) / Math.max(1, box.width)) * chartWidth
    const day = Math.round(((at - left) / (plot.right - left)) * (days.length - 1))
    setHovered(Math.min(Math.max(day, 0), days.length - 1))
  }
  return (
    <div className={styles.plot}>
      {rising && <p className={styles.badge}>{`${rising.work} · 지금 뜨는 중 ↗`}</p>}
      <svg
        ref={svg}
        className={styles.lines}
        viewBox={`0 0 ${chartWidth} ${chartHeight}`}
        role="img"
        aria-label={`작품별 하루 영상 수: ${series.map(({ work }) => work).join(', ')}`}
        onPointerMove={follow}
        onPointerLeave={() => setHovered(null)}
      >
        <FlowAxes days={days} plot={plot} fontSize={axisPx * scale} />
        {widthPx > 0 &&
          series.map((one, index) => (
            <path
              key={one.work}
              className={styles.line}
              style={{ animationDelay: `${index * 0.22}s` }}
              pathLength={1}
              d={smoothLinePath(one.smooth.map((value, day) => ({ x: x(day), y: y(value) })))}
              stroke={one.color}
              strokeWidth={2.2 * scale}
            />
          ))}
        {series.map((one) => (
          <circle
            key={one.work}
            className={classNames(one.lastIdx >= days.length - 2 && styles.live)}
            cx={x(days.length - 1)}
            cy={y(one.smooth.at(-1) ?? 0)}
            r={3.5 * scale}
            fill={one.color}
          />
        ))}
        {series.map((one, index) => (
          <text
            key={one.work}
            x={plot.right + labelGapPx * scale}
            y={(plot.labels[index] ?? baseline) + 0.35 * plot.labelSize}
            fontSize={plot.labelSize}
            fontWeight={700}
            fill={one.color}
          >
            <title>{one.work}</title>
            {ellipsizeChartLabel(one.work, plot.labelBudget)}
          </text>
        ))}
        {hovered !== null && (
          <g className={styles.pointer}>
            <line x1={x(hovered)} x2={x(hovered)} y1={16} y2={baseline} />
            {series
              .filter(({ raw }) => (raw[hovered] ?? 0) > 0)
              .map((one) => (
                <circle key={one.work} cx={x(hovered)} cy={y(one.smooth[hovered] ?? 0)} r={3} stroke={one.color} />
              ))}
          </g>
        )}
      </svg>
      {hovered !== null && (
        <DayTip day={days[hovered] ?? ''} index={hovered} x={x(hovered)} days={days} series={series} />
      )}
    </div>
  )
}

type FlowPlot = ReturnType<typeof flowPlot>

/** Labels keep their size on the screen, so the room that they take depends on the chart's width. */
function flowPlot(dayCount: number, series: readonly FlowSeries[], scale: number) {
  const labelSize = labelPx * scale
  const gap = labelGapPx * scale
  const widest = Math.max(0, ...series.map(({ work }) => chartTextWidth(work)))
  const labelRoom = Math.min(gap + labelSize * widest + 2 * scale, chartWidth * largestLabelShare)
  const right = chartWidth - labelRoom
  const most = Math.max(1, Math.ceil(Math.max(0.7, ...series.flatMap(({ smooth }) => smooth))))
  const y = (value: number) => baseline - ((baseline - top) * value) / most
  return {
    right,
    most,
    labelSize,
    labelBudget: Math.max(1, (labelRoom - gap - 2 * scale) / labelSize),
    labels: spreadLabels(
      series.map(({ smooth }) => y(smooth.at(-1) ?? 0)),
      labelSize * labelSpacing,
      top,
      lowestLabel,
    ),
    x: (day: number) => left + ((right - left) * day) / Math.max(1, dayCount - 1),
    y,
  }
}

interface FlowAxesProps {
  readonly days: readonly string[]
  readonly plot: FlowPlot
  readonly fontSize: number
}

function FlowAxes({ days, plot, fontSize }: FlowAxesProps) {
  const { x, y, most, right } = plot
  const step = most <= 4 ? 1 : Math.ceil(most / 4)
  const counts = Array.from({ length: Math.floor(most / step) }, (_, index) => (index + 1) * step)
  const last = days.length - 1
  const ticks = [...new Set(Array.from({ length: 11 }, (_, index) => Math.round((index * last) / 10)))]
  const names = ticks.map((day) => tickText(days[day] ?? '', days.length))
  const nameRoom = Math.max(...names.map(chartTextWidth)) * fontSize * 1.3
  // In a narrow chart only some of the days are named; the first and the last always are.
  const namedEach = [1, 2, 5].find((each) => ((right - left) / 10) * each > nameRoom) ?? 10
  return (
    <g className={styles.axes} fontSize={fontSize}>
      {counts.map((count) => (
        <g key={count}>
          <line x1={left} x2={right} y1={y(count)} y2={y(count)} />
          <text x={10} y={y(count) - 3}>{`${count}개`}</text>
        </g>
      ))}
      {ticks.map((day, index) => (
        <g key={day}>
          {day > 0 && day < last && <line x1={x(day)} x2={x(day)} y1={top} y2={baseline} />}
          {index % namedEach === 0 && (
            <text x={x(day)} y={198} textAnchor={namedEach > 1 && day === last ? 'end' : 'middle'}>
              {names[index]}
            </text>
          )}
        </g>
      ))}
      <line className={styles.baseline} x1={left} x2={right} y1={baseline} y2={baseline} />
    </g>
  )
}

const tickText = (day: string, dayCount: number): string =>
  dayCount > longWindow ? `${day.slice(2, 4)}.${Number(day.slice(5, 7))}` : monthDay(day)

interface DayTipProps extends FlowLinesProps {
  readonly day: string
  readonly index: number
  readonly x: number
}

function DayTip({ day, index, x, days, series }: DayTipProps) {
  const counted = series
    .map((one) => ({ ...one, count: one.raw[index] ?? 0 }))
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count)
  const isRight = x > chartWidth * 0.72
  return (
    <div className={classNames(styles.tip, isRight && styles.tipBefore)} style={{ left: `${(x / chartWidth) * 100}%` }}>
      <b>{days.length > longWindow ? `${tickText(day, days.length)}.${Number(day.slice(8, 10))}` : monthDay(day)}</b>
      {counted.length === 0 && <span>올라온 게 없어요</span>}
      {counted.map(({ work, color, count }) => (
        <span key={work}>
          <i style={{ background: color }} />
          {work}
          <em>{`${count}개`}</em>
        </span>
      ))}
    </div>
  )
}
