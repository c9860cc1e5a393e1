import type { ReactNode } from 'react'
import styles from './panel-card.module.css'

interface PanelCardProps {
  readonly title: string
  /** Follows the title in small grey type. */
  readonly hint?: string
  readonly children: ReactNode
}

/** A titled card, as they stand beside the desks. */
export function PanelCard({ title, hint, children }: PanelCardProps) {
  return (
    <section className={styles.card}>
      <h3 className={styles.title}>
        {title}
        {hint && <small className={styles.hint}>{` · ${hint}`}</small>}
      </h3>
      {children}
    </section>
  )
}

/** Facts with their names. */
export function PanelFacts({ facts }: { readonly facts: readonly (readonly [name: string, value: string])[] }) {
  return (
    <dl className={styles.facts}>
      {facts.map(([name, value]) => (
        <div key={name} className={styles.fact}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}
