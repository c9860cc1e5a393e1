import type { ReactNode } from 'react'
import { LedDot } from '../../kit/led-dot.tsx'
import { usePanelTone } from '../controls/panel-tone.ts'
import styles from './panel-part.module.css'

interface PartHeadProps {
  readonly title: string
  readonly hint?: string
  /** Stands at the end of the line. */
  readonly children?: ReactNode
}

/** The first line of a group of controls. */
export function PartHead({ title, hint, children }: PartHeadProps) {
  const tone = usePanelTone()
  return (
    <header className={styles.head}>
      <LedDot on={true} color={tone} />
      <h4 className={styles.title}>{title}</h4>
      {hint && <span className={styles.hint}>{hint}</span>}
      {children && <span className={styles.end}>{children}</span>}
    </header>
  )
}

export function PartNote({ children }: { readonly children: ReactNode }) {
  return <p className={styles.note}>{children}</p>
}

export function PartError({ children }: { readonly children: string | null }) {
  return (
    children && (
      <p className={styles.error} role="alert">
        {children}
      </p>
    )
  )
}
