import type { ReactNode } from 'react'
import { CloseButton } from './close-button.tsx'
import styles from './dialog-head.module.css'

interface DialogHeadProps {
  /** Gives the title this id, by which the dialog is named. */
  readonly id?: string
  readonly title: ReactNode
  /** Before the title. */
  readonly icon?: ReactNode
  /** Between the title and the way out. */
  readonly children?: ReactNode
  /** Without it the dialog closes by its own buttons alone. */
  readonly onClose?: () => void
}

/** The first line of a dialog: what it is, and the way out. */
export function DialogHead({ id, title, icon, children, onClose }: DialogHeadProps) {
  return (
    <header className={styles.head}>
      {icon}
      <h2 id={id} className={styles.title}>
        {title}
      </h2>
      {children}
      {onClose && <CloseButton onClick={onClose} />}
    </header>
  )
}
