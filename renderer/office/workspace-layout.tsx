import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { AccountProfile } from '../../common/account/account-session.ts'
import { CompanyBadge } from '../kit/company-badge.tsx'
import { DeskStepper, type StepperItem } from '../kit/desk-steps.tsx'
import { accentStyle } from '../kit/team-accents.ts'
import { companyDisplayName, officeTagline } from '../kit/texts/company-name.ts'
import styles from './workspace-layout.module.css'

interface WorkspaceLayoutProps {
  readonly profile: AccountProfile
  /** Stands at the right end of the header. */
  readonly support: ReactNode
  readonly tabBar: ReactNode
  readonly sidebar: ReactNode
  /** Colours of the member whose desk is open. */
  readonly accent: string
  readonly accentText: string
  readonly children: ReactNode
}

/** The office around the open desk. */
export function WorkspaceLayout(props: WorkspaceLayoutProps) {
  const { company_name, company_slogan, logo_url } = props.profile
  return (
    <div className={styles.workspace}>
      <header className={styles.header}>
        <CompanyBadge companyName={company_name} logoUrl={logo_url} size={34} />
        <span className={styles.company}>{companyDisplayName(company_name)}</span>
        <span className={styles.divider} />
        <span className={styles.slogan}>{company_slogan?.trim() || officeTagline}</span>
        {props.support}
      </header>
      {props.tabBar}
      <div className={styles.body}>
        {props.sidebar}
        <main className={styles.content} style={accentStyle(props.accent, props.accentText)}>
          {props.children}
        </main>
      </div>
    </div>
  )
}

interface DeskLayoutProps {
  /** Names what the desk shows; something else begins at its top. */
  readonly view?: string
  /** Above the desk: what it does and where the work stands. Absent for desks that say so themselves. */
  readonly topLine?: { readonly feat: string; readonly steps: readonly StepperItem[] } | null
  /** Beside the desk, as wide as `composeRoomWidth`. */
  readonly sidePanel?: ReactNode
  readonly children: ReactNode
}

/** A desk that scrolls, with its panel beside it. */
export function DeskLayout({ view, topLine, sidePanel, children }: DeskLayoutProps) {
  const pane = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the view is what it is for
  useLayoutEffect(() => {
    if (pane.current) pane.current.scrollTop = 0
  }, [view])
  return (
    <div className={styles.desk}>
      <div className={styles.column}>
        {topLine && (
          <div className={styles.topLine}>
            <span className={styles.feat}>{topLine.feat}</span>
            <DeskStepper items={topLine.steps} />
          </div>
        )}
        <div ref={pane} className={styles.pane}>
          {children}
        </div>
      </div>
      {sidePanel && <aside className={styles.aside}>{sidePanel}</aside>}
    </div>
  )
}
