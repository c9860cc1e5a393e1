import type { ReactNode } from 'react'
import styles from './market-list.module.css'

interface ListMessageProps {
  readonly title: string
  readonly hint?: string | undefined
  readonly failed?: boolean
  readonly children?: ReactNode
}

/** Stands where a list has nothing to show. */
export function ListMessage({ title, hint, failed = false, children }: ListMessageProps) {
  return (
    <div className={styles.message}>
      <b className={failed ? styles.failed : undefined}>{title}</b>
      {hint && <p>{hint}</p>}
      {children}
    </div>
  )
}
