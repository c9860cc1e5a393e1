import { Suspense } from 'react'
import type { AccountSession } from '../../common/account/account-session.ts'
import { PageFrame } from '../kit/classic/surface.tsx'
import { useConfirm } from '../kit/dialogs/confirm.tsx'
import { ignoreFailure, useDesktop } from '../kit/service/desktop-context.ts'
import { useStore } from '../kit/use-store.ts'
import { ClassicNavHeader } from './classic-nav-header.tsx'
import {
  changeTab,
  classicPlace,
  navigateClassic,
  type RemakeRequest,
  resumeFromHistory,
  startNewFromHistory,
  startRemake,
} from './classic-navigation.ts'
import {
  ClassicHelpPage,
  ClassicHistoryPage,
  ClassicMonitorPage,
  LibrarySearchPage,
  ShortsWizard,
} from './classic-pages.tsx'
import styles from './classic-root.module.css'
import { ClassicTabBar } from './classic-tab-bar.tsx'
import { useMonitorBadge } from './monitor-badge.ts'
import { RunnerPingPage } from './runner-ping-page.tsx'

interface ClassicRootProps {
  readonly session: AccountSession
  readonly pingOn: boolean
  readonly settingsOpen: boolean
  readonly onOpenSettings: () => void
}

/** The classic screens, mounted anew for each account. */
export default function ClassicRoot({ session, pingOn, settingsOpen, onOpenSettings }: ClassicRootProps) {
  const state = useStore(classicPlace)
  const setState = classicPlace.update
  const confirm = useConfirm()
  const desktop = useDesktop()
  const owner = session.status === 'valid' ? session.email.trim().toLowerCase() : ''
  const monitorNewCount = useMonitorBadge(desktop, owner, state.tab === 'monitor')

  const remake = async (url: string, mode: RemakeRequest['mode']) => {
    const agreed =
      !state.newJobInProgress ||
      (await confirm({
        title: '진행 중인 작업이 있어요. 멈추고 새 작업을 시작할까요?',
        description: '지금 돌고 있는 분석은 취소돼요.',
        confirmLabel: '새 작업 시작',
        tone: 'light',
      }))
    if (agreed) setState((now) => startRemake(now, { url, mode, nonce: Date.now() }))
  }

  return (
    <PageFrame>
      <main className={styles.area}>
        {pingOn ? (
          <RunnerPingPage />
        ) : (
          <>
            {/* Only hidden while another page shows, so that a running job goes on. */}
            <div className={styles.pane} hidden={state.tab !== 'home'}>
              {/* No boundary of its own: the office stays until the wizard is there, and nothing empty shows between. */}
              <ShortsWizard
                key={state.newJobKey}
                isShown={state.tab === 'home'}
                session={session}
                onOpenSettings={onOpenSettings}
                settingsOpen={settingsOpen}
                resumeSession={state.resumeSession}
                onResumed={() => setState((now) => ({ ...now, resumeSession: null }))}
                onProgressChange={(newJobInProgress) => setState((now) => ({ ...now, newJobInProgress }))}
                remakeRequest={state.remakeRequest}
                onRemakeTaken={() => setState((now) => ({ ...now, remakeRequest: null }))}
                onTabChange={(tab) => setState((now) => changeTab(now, tab))}
                monitorBadge={monitorNewCount}
                produceNav={state.produceNav}
                archiveNav={state.archiveNav}
              />
            </div>
            {state.tab !== 'home' && (
              <div className={styles.pane}>
                <div className={styles.nav}>
                  <ClassicNavHeader
                    active={state.tab === 'help' ? null : state.tab}
                    monitorBadge={monitorNewCount}
                    onNavigate={(key) => {
                      if (key === 'monitor' && owner) ignoreFailure(desktop.monitorMarkSeen(owner))
                      setState((now) => navigateClassic(now, key))
                    }}
                  />
                </div>
                <Suspense>
                  {state.tab === 'search' && <LibrarySearchPage />}
                  {state.tab === 'monitor' && (
                    <ClassicMonitorPage owner={owner} onOpenSettings={onOpenSettings} onRemake={remake} />
                  )}
                  {state.tab === 'history' && (
                    <ClassicHistoryPage
                      onStartNew={() => setState((now) => startNewFromHistory(now, Date.now()))}
                      onResume={(saved) => setState((now) => resumeFromHistory(now, saved))}
                    />
                  )}
                  {state.tab === 'help' && <ClassicHelpPage />}
                </Suspense>
              </div>
            )}
          </>
        )}
      </main>
      {/* The cards have taken its place. */}
      <div hidden>
        <ClassicTabBar
          active={state.tab}
          monitorBadge={monitorNewCount}
          onTabChange={(tab) => setState((now) => changeTab(now, tab))}
          onOpenSettings={onOpenSettings}
        />
      </div>
    </PageFrame>
  )
}
