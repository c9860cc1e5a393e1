import { classNames } from './class-names.ts'
import { Icon, iconPaths } from './icon.tsx'
import styles from './live-line.module.css'
import { Spinner } from './progress.tsx'

interface LiveLineProps {
  readonly children: string
  readonly done?: boolean
}

/** What goes on at this moment, or what came of it. Read out when it changes. */
export function LiveLine({ children, done = false }: LiveLineProps) {
  return (
    <p className={classNames(styles.line, done && styles.done)}>
      {done ? <Icon path={iconPaths.check} size={14} strokeWidth={2.6} /> : <Spinner small />}
      <span aria-live="polite">{children}</span>
    </p>
  )
}
