import type { ReactNode } from 'react'
import styles from './fold-summary.module.css'

interface FoldSummaryProps {
  readonly icon: string
  readonly title: string
  readonly meta: string
}

/** The line of a `details` element that always shows. */
function FoldSummary({ icon, title, meta }: FoldSummaryProps) {
  return (
    <summary className={styles.summary}>
      <span aria-hidden="true">{icon}</span>
      <span className={styles.title}>{title}</span>
      <span className={styles.meta}>{meta}</span>
      <span className={styles.caret} aria-hidden="true">
        ⌄
      </span>
    </summary>
  )
}

/** A box that shows no more than its summary until it is opened. */
export function FoldBox({ children, ...summary }: FoldSummaryProps & { readonly children: ReactNode }) {
  return (
    <details className={styles.box}>
      <FoldSummary {...summary} />
      {children}
    </details>
  )
}
