import { type ReactNode, useMemo, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { LiveLine } from '../../kit/live-line.tsx'
import { useClock } from '../../kit/use-clock.ts'
import type { StageFaces } from '../../staff-pictures/progress-images.ts'
import styles from './progress-card.module.css'
import { exportStepLabels, type ProgressStage, stageImages, stageStepIndex } from './progress-stages.ts'
import { ProgressSteps } from './progress-steps.tsx'
import { expectWait, shownPercent, stallText, timingOf, type WaitTiming } from './wait-progress.ts'
import { remainingWaitText, typicalWaitLabel } from './wait-texts.ts'

interface ProgressCardProps {
  readonly stage: ProgressStage
  readonly title: string
  readonly subtitle?: string
  /** What happens at this moment; once it is done, what the user should look at. */
  readonly live?: string | null | undefined
  /** The real percent, when the work reports one. */
  readonly pct?: number | null | undefined
  /** When this wait began; without it no time runs. */
  readonly startedAt?: number | null | undefined
  readonly faces?: StageFaces
  readonly steps?: readonly string[]
  /** The current step, counted from 1. */
  readonly stepNow?: number
  /** Steps say how far they are instead of their names. */
  readonly soloBar?: boolean
  /** The current step says both. */
  readonly pctOnNow?: boolean
  readonly notice?: string | null | undefined
  /** Said when nothing has moved for minutes, and for very long. */
  readonly stallNote?: string
  readonly stallNoteLong?: string
  readonly hideTime?: boolean
  readonly timing?: WaitTiming
  /** Buttons. */
  readonly children?: ReactNode
}

/** A long wait, and what came of it. */
export function ProgressCard(props: ProgressCardProps) {
  const { stage, title, subtitle, live, startedAt, notice, faces = stageImages, hideTime = false, children } = props
  const done = stage === 'done'
  const isRunning = !done && Boolean(startedAt)
  const now = useClock(isRunning)
  const elapsedSec = startedAt ? Math.max(0, (now - startedAt) / 1_000) : 0
  const expected = useExpectation(stage, props.timing)
  const stillMs = useStillMs(JSON.stringify([stage, live, props.pct, startedAt]), now)
  const stall = done ? null : stallText(stillMs, props.stallNote, props.stallNoteLong)
  const percent = done ? 100 : shownPercent(props.pct ?? null, elapsedSec, expected?.phaseSec ?? 0)
  return (
    <section className={classNames(styles.card, done && styles.done, isRunning && styles.running)} aria-label={title}>
      <img className={styles.figure} src={faces[stage]} alt="" draggable={false} />
      <div className={styles.content}>
        <div className={styles.head}>
          <div className={styles.words}>
            <h2 className={styles.title}>{title}</h2>
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
          </div>
          {done && <p className={styles.left}>완성</p>}
          {expected && !hideTime && (
            <p className={styles.left}>
              {remainingWaitText(expected.leadInSec + elapsedSec, expected.trackSec)}
              <span className={styles.typical}>{typicalWaitLabel(expected.trackSec)}</span>
            </p>
          )}
        </div>
        <ProgressSteps
          labels={props.steps ?? exportStepLabels}
          current={props.stepNow ?? stageStepIndex[stage]}
          percent={percent}
          done={done}
          percentOn={props.soloBar ? 'all' : props.pctOnNow ? 'current' : 'none'}
        />
        {/* What a finished work still says is a warning. */}
        {live && (done ? <p className={styles.notice}>{`⚠ ${live}`}</p> : <LiveLine>{live}</LiveLine>)}
        {notice && <p className={styles.notice}>{`⚠ ${notice}`}</p>}
        {stall && <p className={styles.notice}>{stall}</p>}
        {children && <div className={styles.actions}>{children}</div>}
      </div>
    </section>
  )
}

/** As it was when the wait began; what is learned meanwhile counts for the next one. */
function useExpectation(stage: ProgressStage, timing: WaitTiming | undefined) {
  const { track = null, phase = null } = timingOf(stage, timing) ?? {}
  return useMemo(() => (track && phase ? expectWait({ track, phase }) : null), [track, phase])
}

/** How long the text has been the same. */
function useStillMs(text: string, now: number): number {
  const [seen, setSeen] = useState({ text, since: now })
  if (seen.text === text) return now - seen.since
  setSeen({ text, since: now })
  return 0
}
