import { type ReactNode, useId } from 'react'
import styles from './chart-frame.module.css'

interface ChartFrameProps {
  readonly title: string
  readonly note?: ReactNode
  /** Size of the drawing's own coordinates; it fills the width that there is. */
  readonly width: number
  readonly height: number
  /** What the drawing says, for those who can't see it. */
  readonly summary?: string
  /** SVG elements. */
  readonly children: ReactNode
}

/** A drawn chart with its heading. */
export function ChartFrame({ title, note, width, height, summary, children }: ChartFrameProps) {
  const id = useId()
  return (
    <figure className={styles.frame} aria-labelledby={id}>
      <figcaption className={styles.head}>
        <span id={id} className={styles.title}>
          {title}
        </span>
        {note && <span className={styles.note}>{note}</span>}
      </figcaption>
      <svg className={styles.drawing} viewBox={`0 0 ${width} ${height}`} role="img" aria-label={summary ?? title}>
        {children}
      </svg>
    </figure>
  )
}
