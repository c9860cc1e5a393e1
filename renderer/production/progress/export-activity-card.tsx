import { useEffect, useMemo, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { chooseActivity, exportLeftText } from './export-activity.ts'
import styles from './export-activity-card.module.css'
import { RollingLine } from './rolling-line.tsx'
import { useExportEta } from './use-export-eta.ts'
import { WorkGlyph } from './work-glyph.tsx'

interface ExportActivityCardProps {
  /** Name of the staff member at work. */
  readonly who: string
  /** What the export reports. */
  readonly stage: string | undefined
  readonly detail: string | undefined
  readonly pct: number
  /** Asked when the card goes. */
  readonly hasSucceeded: () => boolean
  /** Without a frame, for use inside another card. */
  readonly compact?: boolean
}

const beatMs = 4_200

/** A running export: who is at it, how far it is, and how long it will take. */
export function ExportActivityCard({
  who,
  stage,
  detail,
  pct,
  hasSucceeded,
  compact = false,
}: ExportActivityCardProps) {
  const etaSec = useExportEta(pct, hasSucceeded)
  const [beat, setBeat] = useState(0)
  useEffect(() => {
    const clock = pageTimers.every(beatMs, () => setBeat((current) => current + 1))
    return () => clock.cancel()
  }, [])
  const makesVoices = stage === 'tts'
  const { text, glyph } = useMemo(() => chooseActivity(who, makesVoices, beat, Math.random), [who, makesVoices, beat])
  return (
    <div className={classNames(styles.card, !compact && styles.framed)}>
      <span key={glyph} className={styles.glyph}>
        <WorkGlyph kind={glyph} />
      </span>
      <div className={styles.words}>
        <RollingLine text={text} />
        <p className={styles.detail}>{detail || '준비 중…'}</p>
      </div>
      <p className={styles.percent}>
        {`${Math.round(pct)}%`}
        <span className={styles.left}>{exportLeftText(pct, etaSec)}</span>
      </p>
    </div>
  )
}
