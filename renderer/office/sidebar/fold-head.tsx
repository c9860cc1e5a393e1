/*
 * Draws the clickable head of a part that folds. It holds no state: a click only calls `onToggle`,
 * and the tooltip and `aria-expanded` change once the parent passes a new `open`.
 */
import type { ReactNode } from 'react'
import styles from './fold-head.module.css'

interface FoldHeadProps {
  readonly open: boolean
  readonly onToggle: () => void
  readonly children: ReactNode
}

/** Heads a part of the sidebar that folds away. */
export function FoldHead({ open, onToggle, children }: FoldHeadProps) {
  return (
    <button
      type="button"
      className={styles.head}
      aria-expanded={open}
      title={open ? '접기' : '펼치기'}
      onClick={onToggle}
    >
      {children}
      <span className={styles.rule} />
      <span className={styles.chevron} aria-hidden="true">
        ▾
      </span>
    </button>
  )
}
