/*
 * Draws a list of values as vertical bars scaled to the highest one, with optional texts above and
 * below each bar.
 */
import { classNames } from '../../../../kit/class-names.ts'
import styles from './bar-chart.module.css'

export interface ChartBar {
  readonly key: string
  readonly value: number
  readonly help: string
  /**
   * Null keeps an empty place above the bar; leaving it out draws no element. The same goes for
   * label.
   */
  readonly top?: string | null
  readonly label?: string | null
  /**
   * Replaces the chart's colour for this bar, and tints the text above it if the value is over 0.
   */
  readonly color?: string
  readonly isFaint?: boolean
}

interface BarChartProps {
  readonly label: string
  readonly bars: readonly ChartBar[]
  readonly color: string
  readonly height: number
  /** Lets the smaller bars fade. */
  readonly fades?: boolean
}

/** Bars against the highest of them; even the lowest can be seen. */
export function BarChart({ label, bars, color, height, fades = false }: BarChartProps) {
  // The 1 prevents a division by zero when there are no bars or all are 0.
  const most = Math.max(1, ...bars.map(({ value }) => value))
  return (
    <ol className={styles.bars} aria-label={label}>
      {bars.map((bar) => {
        // With 50 against a highest of 200 the share is 0.25: a height of 25% and, if fading, an
        // opacity of 0.5375.
        const share = bar.value / most
        return (
          <li key={bar.key} title={bar.help}>
            {bar.top !== undefined && <b style={bar.value > 0 && bar.color ? { color: bar.color } : {}}>{bar.top}</b>}
            <span className={styles.track} style={{ height }}>
              <i
                className={classNames(bar.isFaint && styles.faint)}
                style={{
                  height: `${Math.max(2, share * 100)}%`,
                  background: bar.color ?? color,
                  ...(fades && { opacity: 0.4 + 0.55 * share }),
                }}
              />
            </span>
            {bar.label !== undefined && <small>{bar.label}</small>}
          </li>
        )
      })}
    </ol>
  )
}
