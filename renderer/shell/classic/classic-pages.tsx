import type { AccountSession } from '../../../common/account/account-session.ts'
import { Button } from '../../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../../kit/classic/surface.tsx'
import type { ClassicTab, RemakeRequest } from './classic-navigation.ts'
import styles from './classic-root.module.css'
import type { MonitorBadgeSource } from './monitor-badge.ts'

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

export interface LibrarySearchPageProps {
  readonly session: AccountSession
  readonly onOpenSettings: () => void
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

export interface ClassicNavHeaderProps {
  readonly tab: ClassicTab
  readonly onNavigate: (key: ClassicTab | 'reference' | 'video') => void
  readonly monitorBadge: number
}

function PageInPreparation({ title }: { readonly title: string }) {
  return (
    <section className={styles.preparation}>
      <PageTitle>{title}</PageTitle>
      <Paragraph>이 화면은 아직 준비 중이에요. Ctrl + Alt + L 을 누르면 팀 화면으로 돌아가요.</Paragraph>
    </section>
  )
}

const navItems = [
  { key: 'reference', tab: 'home', label: '레퍼런스 탐색' },
  { key: 'video', tab: 'home', label: '영상 제작' },
  { key: 'search', tab: 'search', label: '라이브러리 검색' },
  { key: 'monitor', tab: 'monitor', label: '채널 모니터' },
  { key: 'history', tab: 'history', label: '내 결과물' },
] as const

export function ClassicNavHeader({ tab, onNavigate, monitorBadge }: ClassicNavHeaderProps) {
  return (
    <nav className={styles.nav}>
      {navItems.map((item) => (
        <Button
          key={item.key}
          size="sm"
          kind={item.tab === tab ? 'secondary' : 'ghost'}
          onClick={() => onNavigate(item.key)}
        >
          {item.key === 'monitor' && monitorBadge > 0 ? `${item.label} ${monitorBadge}` : item.label}
        </Button>
      ))}
    </nav>
  )
}

export function ShortsWizard(_props: ShortsWizardProps) {
  return <PageInPreparation title="쇼츠 만들기" />
}

export function LibrarySearchPage(_props: LibrarySearchPageProps) {
  return <PageInPreparation title="라이브러리 검색" />
}

export function ClassicMonitorPage(_props: ClassicMonitorPageProps) {
  return <PageInPreparation title="채널 모니터" />
}

export function ClassicHistoryPage(_props: ClassicHistoryPageProps) {
  return <PageInPreparation title="내 결과물" />
}

export function ClassicHelpPage() {
  return <PageInPreparation title="도움말" />
}

/** The channel monitor isn't there yet, so it has no news. */
export const monitorBadgeSource: MonitorBadgeSource = {
  monitorGetMatches: async () => ({ newCount: 0 }),
  monitorMarkSeen: async () => undefined,
  onMonitorUpdate: () => () => undefined,
}
