import type { ReactNode } from 'react'
import { accentStyle, teamAccent, teamAccentText } from '../kit/team-accents.ts'
import styles from './team-gate.module.css'

/** The ground of the dark screens that come before the office, in the team's own accents. */
export function TeamGateBackdrop({ children }: { readonly children: ReactNode }) {
  return (
    <main className={styles.backdrop} style={accentStyle(teamAccent, teamAccentText)}>
      {children}
    </main>
  )
}
