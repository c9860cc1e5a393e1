import { lazy } from 'react'
import type { AccountSession } from '../../common/account/account-session.ts'
import type { ClassicTab, RemakeRequest } from './classic-navigation.ts'

/** What the classic frame hands to the wizard, which begins with the archive. */
export interface ShortsWizardProps {
  /** False while another page lies over it. */
  readonly isShown: boolean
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
  readonly archiveNav: number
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

export const ShortsWizard = lazy(() => import('./wizard/shorts-wizard.tsx'))
export const LibrarySearchPage = lazy(() => import('./search-page/library-search-page.tsx'))

export const ClassicMonitorPage = lazy(() => import('./monitor/classic-monitor-page.tsx'))
export const ClassicHistoryPage = lazy(() => import('./history/classic-history-page.tsx'))
export const ClassicHelpPage = lazy(() => import('./help/classic-help-page.tsx'))
