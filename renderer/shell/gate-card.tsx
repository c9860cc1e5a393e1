import type { ReactNode } from 'react'
import { Card, PageTitle } from '../kit/classic/surface.tsx'
import styles from './gate-card.module.css'

interface GateCardProps {
  readonly picture: string
  readonly title: string
  readonly children: ReactNode
}

/** The one centred card of the screens that stand before the workspace. */
export function GateCard({ picture, title, children }: GateCardProps) {
  return (
    <main className={styles.area}>
      <Card padding={32}>
        <div className={styles.content}>
          <span className={styles.picture} aria-hidden="true">
            {picture}
          </span>
          <PageTitle>{title}</PageTitle>
          {children}
        </div>
      </Card>
    </main>
  )
}
