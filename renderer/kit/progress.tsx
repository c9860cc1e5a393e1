import { classNames } from './class-names.ts'
import { lightTheme } from './classic/theme.ts'
import { Icon, iconPaths } from './icon.tsx'
import styles from './progress.module.css'

export interface BarSegment {
  readonly value: number
  readonly color: string
}

/** Share of the bar, in percent. Segments are not scaled to fit, so together they may pass its end. */
export function segmentPercent(value: number, total: number): number {
  return Math.min(100, (Math.max(0, value) / Math.max(1, total)) * 100)
}

interface SegmentBarProps {
  readonly total: number
  readonly segments: readonly BarSegment[]
  readonly height?: number
}

export function SegmentBar({ total, segments, height = 8 }: SegmentBarProps) {
  return (
    <div
      className={styles.bar}
      style={{ height, background: lightTheme.surfaceSoft, borderColor: lightTheme.border }}
      aria-hidden="true"
    >
      {segments.map((segment, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: a segment is its place in the bar
          key={index}
          className={styles.segment}
          style={{ width: `${segmentPercent(segment.value, total)}%`, background: segment.color }}
        />
      ))}
    </div>
  )
}

interface StepIndicatorProps {
  readonly steps: readonly string[]
  readonly current: number
}

export function StepIndicator({ steps, current }: StepIndicatorProps) {
  return (
    <ol className={styles.steps}>
      {steps.map((label, index) => {
        const done = index < current
        const reached = index <= current
        const circle = reached
          ? { background: lightTheme.accent, borderColor: lightTheme.accent, color: '#ffffff' }
          : { borderColor: lightTheme.borderStrong, color: lightTheme.muted }
        return (
          <li
            key={label}
            className={classNames(styles.step, !reached && styles.later)}
            aria-current={index === current ? 'step' : undefined}
          >
            <span className={styles.circle} style={circle}>
              {done ? <Icon path={iconPaths.check} size={14} strokeWidth={2.4} /> : index + 1}
            </span>
            <span
              style={
                index === current
                  ? { color: lightTheme.text, fontWeight: 600 }
                  : { color: done ? lightTheme.textSoft : lightTheme.muted }
              }
            >
              {label}
            </span>
            {index < steps.length - 1 && (
              <span
                className={styles.line}
                style={{ background: done ? lightTheme.accent : lightTheme.borderStrong }}
              />
            )}
          </li>
        )
      })}
    </ol>
  )
}

export function Spinner({ small = false }: { readonly small?: boolean }) {
  const size = small ? 14 : 22
  return (
    <svg
      className={styles.spinner}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="3"
      strokeLinecap="round"
      role="img"
      aria-label="불러오는 중"
    >
      <circle cx="12" cy="12" r="10" opacity="0.2" />
      <path d="M12 2a10 10 0 0 1 10 10" />
    </svg>
  )
}
