import styles from './live-line.module.css'
import { Spinner } from './progress.tsx'

/** What goes on at this moment. Read out when it changes. */
export function LiveLine({ children }: { readonly children: string }) {
  return (
    <p className={styles.line}>
      <Spinner small />
      <span aria-live="polite">{children}</span>
    </p>
  )
}
