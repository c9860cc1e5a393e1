import type { ReactNode } from 'react'
import styles from './panel-card.module.css'

interface PanelCardProps {
  readonly title: string
  readonly children: ReactNode
}

/** One of the cards beside a desk. */
export function PanelCard({ title, children }: PanelCardProps) {
  return (
    <section className={styles.card}>
      <h3 className={styles.title}>{title}</h3>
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
