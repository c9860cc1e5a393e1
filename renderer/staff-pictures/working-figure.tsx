import styles from './working-figure.module.css'

interface WorkingFigureProps {
  /** Pictures that take turns, a second and a half each. */
  readonly frames: readonly string[]
  readonly width?: number
}

const secondsPerFrame = 1.5

/** A small figure that keeps itself busy while the user waits; the text beside it says what is going on. */
export function WorkingFigure({ frames, width = 118 }: WorkingFigureProps) {
  const cycle = `${frames.length * secondsPerFrame}s`
  return (
    <div className={styles.figure} style={{ width }} aria-hidden="true">
      {frames.map((frame, index) => (
        <img
          key={frame}
          className={styles.frame}
          data-frames={frames.length}
          style={{ animationDuration: cycle, animationDelay: `${index * secondsPerFrame}s` }}
          src={frame}
          alt=""
          draggable={false}
        />
      ))}
    </div>
  )
}
