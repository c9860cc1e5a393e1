import { classNames } from './class-names.ts'
import styles from './led-dot.module.css'

/** A small lamp. What it tells must stand beside it in words too. */
export function LedDot({ on, color }: { readonly on: boolean; readonly color: string }) {
  return <span className={classNames(styles.led, on && styles.lit)} style={{ '--led': color }} aria-hidden="true" />
}
