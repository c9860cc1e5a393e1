import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { HistorySession } from '../../../common/production/edit-history.ts'
import { patchStore } from '../../../common/store.ts'
import { classNames } from '../../kit/class-names.ts'
import { Button } from '../../kit/classic/button.tsx'
import { greenTheme, ThemeContext } from '../../kit/classic/theme.ts'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { Spinner, StepIndicator } from '../../kit/progress.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import { ArchiveBrand } from '../archive/archive-brand.tsx'
import frame from '../archive/reference-archive-page.module.css'
import ReferenceArchivePage from '../archive/reference-archive-page.tsx'
import { ClassicNavHeader, type ClassicNavKey } from '../classic-nav-header.tsx'
import type { ShortsWizardProps } from '../classic-pages.tsx'
import { startAnalysis } from './engine/cut-run.ts'
import { resumeFromHistory, takeLink, takeRequest } from './engine/taking-up.ts'
import { openWizard, readGeminiKey, startOver, type Wizard } from './engine/wizard.ts'
import { canStart, isBusy, isWizardNavHidden, isWorking, wizardSteps } from './engine/wizard-record.ts'
import { ProduceScreens } from './produce-screens.tsx'
import styles from './shorts-wizard.module.css'
import { useWizardRecord, useWizardRoom, WizardRoomContext } from './wizard-room.ts'

/** The older way to make shorts, step by step. */
export default function ShortsWizard(props: ShortsWizardProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const [wizard, setWizard] = useState<Wizard | null>(null)
  const owner = props.session.status === 'valid' ? props.session.email.trim().toLowerCase() : ''
  const ownerNow = useEffectEvent(() => owner)
  const reportIdle = useEffectEvent(() => props.onProgressChange(false))
  useEffect(() => {
    const opened = openWizard({ bridge: desktop, confirm, timers: pageTimers, owner: () => ownerNow() })
    setWizard(opened)
    return () => {
      opened.leave()
      reportIdle()
    }
  }, [desktop, confirm])
  return wizard && <OpenWizard {...props} wizard={wizard} />
}

function OpenWizard(props: ShortsWizardProps & { readonly wizard: Wizard }) {
  const { wizard, onOpenSettings, settingsOpen, onTabChange, monitorBadge } = props
  const { context } = wizard
  // No more than it draws: whoever types changes the record with each key.
  const tab = useStore(context.store, (record) => record.tab)
  const mode = useStore(context.store, (record) => record.mode)
  const step = useStore(context.store, (record) => record.step)
  const isAtWork = useStore(context.store, isWorking)
  useEffect(() => {
    context.screen.isHidden = !props.isShown
  }, [context, props.isShown])
  useRequests(props)
  const screen = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top
  useEffect(() => {
    screen.current?.firstElementChild?.scrollIntoView({ block: 'end' })
  }, [step])
  const navigate = (key: ClassicNavKey | 'help') => {
    if (key === 'reference') patchStore(context.store, { tab: 'archive' })
    else if (key === 'video') showMaking(wizard)
    else onTabChange(key)
  }
  const room = { wizard: context, openSettings: onOpenSettings, settingsOpen, openSearch: () => onTabChange('search') }
  if (tab === 'archive') {
    return (
      <ReferenceArchivePage
        onMake={({ url }) => takeLink(context, url, 'C')}
        onNavigate={navigate}
        monitorBadge={monitorBadge}
        onOpenSettings={onOpenSettings}
      />
    )
  }
  return (
    <WizardRoomContext value={room}>
      {mode === 'C' ? (
        <ThemeContext value={greenTheme}>
          <div className={frame.page}>
            <aside className={styles.side}>
              <ArchiveBrand />
              <button type="button" className={frame.sideButton} onClick={() => navigate('help')}>
                <span className={frame.question} aria-hidden="true">
                  ?
                </span>
                도움말
              </button>
              <button type="button" className={frame.sideButton} onClick={onOpenSettings}>
                <Icon path={iconPaths.cog} />
                설정
              </button>
            </aside>
            <div ref={screen} className={styles.making}>
              <ClassicNavHeader active="video" onNavigate={navigate} monitorBadge={monitorBadge} />
              <ProduceScreens />
              <WizardFooter />
            </div>
          </div>
        </ThemeContext>
      ) : (
        <div ref={screen} className={classNames(styles.column, step === 3 && styles.wide)}>
          {!isAtWork && (
            <button
              type="button"
              className={styles.back}
              onClick={() => patchStore(context.store, { tab: 'archive', step: 0 })}
            >
              ← 레퍼런스 목록
            </button>
          )}
          <StepIndicator steps={wizardSteps} current={step} />
          <ProduceScreens />
          <WizardFooter />
        </div>
      )}
    </WizardRoomContext>
  )
}

function showMaking({ context: { store } }: Wizard): void {
  const { produce, step } = store.get()
  patchStore(store, { mode: 'C', tab: 'produce', step: produce.kind === 'idle' ? 1 : step })
}

/** What the classic screens hand in, and what they want to know. */
function useRequests(props: ShortsWizardProps & { readonly wizard: Wizard }): void {
  const { wizard, resumeSession, remakeRequest, produceNav, archiveNav, settingsOpen } = props
  const busy = useStore(wizard.context.store, isBusy)
  const tellBusy = useEffectEvent(() => props.onProgressChange(busy))
  // biome-ignore lint/correctness/useExhaustiveDependencies: told on each change
  useEffect(() => tellBusy(), [busy])

  // Each is taken up once, whatever else changes. What brings work along comes last.
  useEffect(() => {
    if (archiveNav !== 0) patchStore(wizard.context.store, { tab: 'archive' })
  }, [archiveNav, wizard])
  useEffect(() => {
    if (produceNav !== 0) showMaking(wizard)
  }, [produceNav, wizard])
  const takeUp = useEffectEvent(() => {
    if (remakeRequest) {
      takeRequest(wizard.context, remakeRequest)
      props.onRemakeTaken()
    }
    if (resumeSession) {
      resumeFromHistory(wizard.context, resumeSession as HistorySession)
      props.onResumed()
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each is taken up once
  useEffect(() => takeUp(), [remakeRequest?.nonce, resumeSession])

  useEffect(() => {
    // The user may have changed the key there.
    if (!settingsOpen) void readGeminiKey(wizard.context)
  }, [settingsOpen, wizard])
}

function WizardFooter() {
  const { wizard } = useWizardRoom()
  const record = useWizardRecord((whole) => whole)
  const { step, starting } = record
  if (isWizardNavHidden(record)) return null
  const isLast = step === wizardSteps.length - 1
  const go = (to: number) => patchStore(wizard.store, { step: to })
  return (
    <footer className={styles.footer}>
      <Button
        kind="ghost"
        icon={iconPaths.back}
        disabled={step === 0 || isLast || isWorking(record)}
        onClick={() => go(step - 1)}
      >
        이전
      </Button>
      <span>{isLast ? '✨ 끝!' : `${step + 1} / ${wizardSteps.length} 단계`}</span>
      {isLast ? (
        <Button kind="accent" icon={iconPaths.add} onClick={() => startOver(wizard)}>
          새 작업 시작
        </Button>
      ) : step === 1 ? (
        <Button
          kind="accent"
          disabled={!canStart(record) || starting}
          {...(!starting && { iconRight: iconPaths.fwd })}
          onClick={() => void startAnalysis(wizard)}
        >
          분석 시작하기
          {starting && <Spinner small />}
        </Button>
      ) : (
        <Button kind="accent" iconRight={iconPaths.fwd} disabled={step !== 0} onClick={() => go(1)}>
          다음
        </Button>
      )}
    </footer>
  )
}
