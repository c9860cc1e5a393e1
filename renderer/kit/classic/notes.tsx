/*
 * Small stateless pieces for the classic screens: notes, warnings, numbered steps and a text
 * button, styled by one style sheet without the theme context.
 */
import type { ReactNode } from 'react'
import styles from './notes.module.css'

interface MutedNoteProps {
  readonly children: ReactNode
  /** Read out when it changes. */
  readonly live?: boolean
}

/**
 * For a dependable announcement, keep a live note mounted and change its children; a region
 * inserted together with its text may go unread.
 */
export function MutedNote({ children, live }: MutedNoteProps) {
  return (
    <p className={styles.muted} aria-live={live ? 'polite' : undefined}>
      {children}
    </p>
  )
}

export function WarnText({ children, title }: { readonly children: ReactNode; readonly title?: string }) {
  return (
    <p className={styles.warning} title={title}>
      {children}
    </p>
  )
}

/**
 * Each text is its own React key, so no two items may be equal.
 */
export function StepList({ items }: { readonly items: readonly string[] }) {
  return (
    <ol className={styles.steps}>
      {items.map((item) => (
        <li key={item}>{item}</li>
      ))}
    </ol>
  )
}

export function UnderlineButton({ children, onClick }: { readonly children: ReactNode; readonly onClick: () => void }) {
  return (
    <button type="button" className={styles.underline} onClick={onClick}>
      {children}
    </button>
  )
}
