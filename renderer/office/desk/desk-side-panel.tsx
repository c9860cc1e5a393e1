import type { ReactNode } from 'react'
import { CoachPanel } from './coach-panel.tsx'
import { CostPanel } from './cost-panel.tsx'
import styles from './desk-side-panel.module.css'
import type { DeskViewModel } from './desk-view-model.ts'
import { deskFigure } from './figure-panel.tsx'
import { RemakePanel } from './remake-panel.tsx'

interface DeskSidePanelProps {
  readonly desk: DeskViewModel
  /** The open screen's own word on how the work stands. */
  readonly status?: string
  /** The open screen is fetching something. */
  readonly busy?: boolean
}

/** The right-hand column of a desk, where its member stands beside the user. */
export default function DeskSidePanel({ desk, status, busy = false }: DeskSidePanelProps) {
  return <div className={styles.panel}>{content(desk, status, busy)}</div>
}

function content(desk: DeskViewModel, status: string | undefined, busy: boolean): ReactNode {
  if (desk.kind === 'chatpd' || desk.kind === 'longform') return <CostPanel desk={desk} />
  const figure = deskFigure({ desk, scouting: busy })
  if (figure) return figure
  return desk.kind === 'remake' ? <RemakePanel desk={desk} /> : <CoachPanel desk={desk} status={status} />
}
