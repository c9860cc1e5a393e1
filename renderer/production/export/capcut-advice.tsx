import type { Desktop } from '../../kit/service/desktop-context.ts'
import styles from './capcut-advice.module.css'
import { useCapcutRunning } from './capcut-running.ts'

/** Said early, so that the export doesn't have to wait in the end. */
export function CapcutAdvice({ desktop }: { readonly desktop: Pick<Desktop, 'isCapcutRunning'> }) {
  if (!useCapcutRunning(desktop)) return null
  return (
    <p className={styles.advice}>
      ⚠ 캡컷이 켜져 있어요 — <b>지금 닫아 두시면</b> 마지막에 걸릴 일이 없어요.
    </p>
  )
}
