/*
 * Gathers the pages of the classic frame and the props they are given. Most pages are loaded
 * lazily, so their code is fetched when first drawn and the frame has to provide a Suspense
 * boundary above them. The wizard is the one page with logic here: it switches between the archive
 * and the making pane itself, and passes other destinations up to the frame.
 */
import { lazy, useState } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { PageTitle, Paragraph } from '../../kit/classic/surface.tsx'
import { ClassicNavHeader, type ClassicNavKey } from './classic-nav-header.tsx'
import type { ClassicTab, RemakeRequest } from './classic-navigation.ts'
import styles from './classic-root.module.css'

/**
 * What the classic frame hands to each of its pages. Until a page is built, a plain one stands in its place and says so.
 */
export interface ShortsWizardProps {
  readonly session: AccountSession
  readonly onOpenSettings: () => void
  readonly settingsOpen: boolean
  readonly resumeSession: unknown
  readonly onResumed: () => void
  readonly onProgressChange: (inProgress: boolean) => void
  readonly remakeRequest: RemakeRequest | null
  readonly onRemakeTaken: () => void
  readonly onTabChange: (tab: ClassicTab) => void
  readonly monitorBadge: number
  readonly produceNav: number
}

export interface ClassicMonitorPageProps {
  readonly owner: string
  readonly onOpenSettings: () => void
  readonly onRemake: (url: string, mode: RemakeRequest['mode']) => void
}

export interface ClassicHistoryPageProps {
  readonly onStartNew: () => void
  readonly onResume: (session: unknown) => void
}

function PageInPreparation({ title }: { readonly title: string }) {
  return (
    <section className={styles.preparation}>
      <PageTitle>{title}</PageTitle>
      <Paragraph>이 화면은 아직 준비 중이에요. Ctrl + Alt + L 을 누르면 팀 화면으로 돌아가요.</Paragraph>
    </section>
  )
}

/**
 * Stays at module level: a lazy component created during a render would be a new type each time,
 * and its page would lose its state.
 */
const ReferenceArchivePage = lazy(() => import('../../archive/reference-archive-page.tsx'))

/** Until videos can be made here, the home pane is the archive, which the wizard begins with. */
export function ShortsWizard({ onOpenSettings, onTabChange, monitorBadge, produceNav }: ShortsWizardProps) {
  // Starting with the current produceNav means that mounting shows the archive; only a later
  // change of the value opens the making pane.
  const [shown, setShown] = useState({ produceNav, isMaking: false })
  // Sets state during the render, so React renders again before showing the old pane. Mounted with
  // 0 and then given 1, it stores 1 and turns isMaking on; the next pass finds both equal, which
  // ends the loop.
  if (shown.produceNav !== produceNav) setShown({ produceNav, isMaking: true })
  const navigate = (key: ClassicNavKey | 'help') => {
    // These two keys are panes of this page and never reach the frame. Storing the present
    // produceNav keeps the check above from overruling the user's choice.
    if (key === 'reference' || key === 'video') setShown({ produceNav, isMaking: key === 'video' })
    else onTabChange(key)
  }
  if (shown.isMaking) {
    return (
      <>
        <div className={styles.nav}>
          <ClassicNavHeader active="video" onNavigate={navigate} monitorBadge={monitorBadge} />
        </div>
        <PageInPreparation title="쇼츠 만들기" />
      </>
    )
  }
  return (
    <ReferenceArchivePage
      onMake={null}
      onNavigate={navigate}
      monitorBadge={monitorBadge}
      onOpenSettings={onOpenSettings}
    />
  )
}

export const LibrarySearchPage = lazy(() => import('../../library/search-page/library-search-page.tsx'))

export const ClassicMonitorPage = lazy(() => import('../../classic-pages/monitor/classic-monitor-page.tsx'))
export const ClassicHistoryPage = lazy(() => import('../../classic-pages/history/classic-history-page.tsx'))
export const ClassicHelpPage = lazy(() => import('../../classic-pages/help/classic-help-page.tsx'))
