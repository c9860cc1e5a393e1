import type { ReactNode } from 'react'
import { CostPanel } from '../../production/ledger/cost-panel.tsx'
import { RemakePanel } from '../../remake/remake-panel.tsx'
import { CoachPanel } from './coach-panel.tsx'
import styles from './desk-side-panel.module.css'
import type { DeskViewModel } from './desk-view-model.ts'
import { deskFigure } from './figure-panel.tsx'

interface DeskSidePanelProps {
  readonly desk: DeskViewModel
  /** The trend scout's screen is fetching videos. */
  readonly scouting: boolean
}

/** The right-hand column of a desk, where its member stands beside the user. */
export default function DeskSidePanel(props: DeskSidePanelProps) {
  return <div className={styles.panel}>{content(props)}</div>
}

function content({ desk, scouting }: DeskSidePanelProps): ReactNode {
  if (desk.kind === 'chatpd' || desk.kind === 'longform') return <CostPanel desk={desk} />
  const figure = deskFigure({ desk, scouting })
  if (figure) return figure
  return desk.kind === 'remake' ? <RemakePanel desk={desk} /> : <CoachPanel desk={desk} />
}
