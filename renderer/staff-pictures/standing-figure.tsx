import { useEffect, useState } from 'react'
import {
  type DeskStyleChips,
  defaultFigureCopy,
  type FigurePhase,
  varietyStyleChips,
} from '../../common/staff/figure-copy.ts'
import { type FigureSignals, figurePhaseOf } from '../../common/staff/standing-figure.ts'
import { classNames } from '../kit/class-names.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { unknownPose } from './emblems.ts'
import { pictureAddress } from './picture-address.ts'
import { type FigurePoseImages, varietyPdPoses } from './pose-images.ts'
import styles from './standing-figure.module.css'

interface StandingFigureProps {
  readonly name: string
  readonly signals: FigureSignals
  /** The variety PD's when left out; a grey figure stands in for a pose that is missing. */
  readonly images?: FigurePoseImages
  readonly lines?: Readonly<Partial<Record<FigurePhase, string>>>
  /** What the persona works with: none for null, the variety PD's when left out. */
  readonly style?: DeskStyleChips | null
  readonly framed?: boolean
}

/** The desk's persona at full height, with a word on how the work goes. */
export function StandingFigure({
  name,
  signals,
  images = varietyPdPoses,
  lines,
  style = varietyStyleChips,
  framed = false,
}: StandingFigureProps) {
  const phase = figurePhaseOf(signals, useMinute())
  const { pose, busy, line: usualLine } = defaultFigureCopy[phase]
  const line = lines?.[phase] ?? usualLine
  return (
    <div className={styles.figure}>
      <p key={line} className={styles.bubble}>
        {line}
      </p>
      <div className={classNames(styles.stage, busy && styles.busy)}>
        <img
          key={pose}
          className={framed ? styles.framed : styles.free}
          src={images[pose] ?? pictureAddress(unknownPose)}
          alt={`${name} — ${pose}`}
          draggable={false}
        />
      </div>
      {style && (
        <section className={styles.style}>
          <h3 className={styles.label}>{style.label}</h3>
          <div className={styles.chips}>
            {style.chips.map((chip, index) => (
              <span key={chip} className={styles.pair}>
                {index > 0 && <span className={styles.plus}>+</span>}
                <span className={styles.chip}>{chip}</span>
              </span>
            ))}
          </div>
          {style.desc && <p className={styles.description}>{style.desc}</p>}
        </section>
      )}
    </div>
  )
}

/** The present time, renewed every minute, so that a finished piece is not celebrated for ever. */
function useMinute(): number {
  const [now, setNow] = useState(() => pageTimers.now())
  useEffect(() => {
    const clock = pageTimers.every(60_000, () => setNow(pageTimers.now()))
    return () => clock.cancel()
  }, [])
  return now
}
