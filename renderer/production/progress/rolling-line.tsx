import { useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './rolling-line.module.css'

/** One line whose text rolls up to make room for the next. */
export function RollingLine({ text }: { readonly text: string }) {
  const [line, setLine] = useState<{ readonly text: string; readonly before: string | null }>({ text, before: null })
  if (line.text !== text) setLine({ text, before: line.text })
  return (
    <span className={styles.window}>
      <span key={line.text} className={classNames(styles.lines, line.before !== null && styles.roll)}>
        {line.before !== null && (
          <span className={styles.line} aria-hidden="true">
            {line.before}
          </span>
        )}
        <span className={styles.line}>{line.text}</span>
      </span>
    </span>
  )
}
