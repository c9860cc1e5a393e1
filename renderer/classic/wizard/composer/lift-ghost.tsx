import { useEffect } from 'react'
import { useStore } from '../../../kit/use-store.ts'
import styles from './final-line-row.module.css'
import type { LineLift } from './line-lift.ts'
import parts from './line-parts.module.css'

/** The lifted line's likeness, which follows the pointer. */
export function LiftGhost({ lift }: { readonly lift: LineLift }) {
  const lifted = useStore(lift.lifted)
  const { x, y } = useStore(lift.pointer)
  const isLifted = lifted !== null
  useEffect(() => {
    if (!isLifted) return undefined
    const { style } = document.body
    const { userSelect, cursor } = style
    Object.assign(style, { userSelect: 'none', cursor: 'grabbing' })
    return () => {
      Object.assign(style, { userSelect, cursor })
    }
  }, [isLifted])
  if (!lifted) return null
  const { grabX, grabY, width, stamp, text } = lifted
  return (
    <div
      className={styles.ghost}
      style={{ width, transform: `translate(${x - grabX}px, ${y - grabY}px) scale(1.03)` }}
      aria-hidden="true"
    >
      <span className={parts.handle}>⠿</span>
      <span className={parts.stamp}>{stamp}</span>
      <span>{text}</span>
    </div>
  )
}
