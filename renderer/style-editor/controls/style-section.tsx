/*
 * Frames a set of controls with a title and a coloured left border, both in the same tone.
 */
import type { ReactNode } from 'react'
import styles from './style-section.module.css'

interface StyleSectionProps {
  readonly tone: string
  readonly title: string
  /**
   * Rendered inside the heading, so it becomes part of the heading's text.
   */
  readonly hint?: string
  readonly children: ReactNode
}

/** A group of style settings in a plain form. */
export function StyleSection({ tone, title, hint, children }: StyleSectionProps) {
  return (
    <section className={styles.section} style={{ borderLeftColor: tone }}>
      <h4 className={styles.title} style={{ color: tone }}>
        {title}
        {hint && <span className={styles.hint}>{hint}</span>}
      </h4>
      {children}
    </section>
  )
}
