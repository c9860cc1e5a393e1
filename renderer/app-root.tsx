import { lazy, Suspense, startTransition, useEffect, useState } from 'react'
import { accountScopeId } from '../common/account/account-scope.ts'
import { PageFrame } from './kit/classic/surface.tsx'
import { modalStack } from './kit/dialogs/modal-stack.ts'
import { ToastHost } from './kit/notices/toast.tsx'
import { useStore } from './kit/use-store.ts'
import { AccountNotice } from './shell/account-notice.tsx'
import type { AccountStore } from './shell/account-store.ts'
import { DebugConsole } from './shell/debug-console/debug-console.tsx'
import { rootScreen } from './shell/root-screen.ts'
import { SettingsModal } from './shell/settings/settings-modal.tsx'
import { UpdateNotice } from './shell/updates/update-notice.tsx'
import { UpdateRequiredScreen } from './shell/updates/update-required-screen.tsx'
import { LocalVoiceGateScreen } from './shell/voice-gate/local-voice-gate-screen.tsx'
import { useLocalVoiceGate } from './shell/voice-gate/use-local-voice-gate.ts'

const TeamWorkspace = lazy(() => import('./office/team-workspace.tsx'))
const ClassicRoot = lazy(() => import('./classic/classic-root.tsx'))

/** Decides which screen fills the window. The account's scope keys the working screens, so each account has its own. */
export function AppRoot({ accounts }: { readonly accounts: AccountStore }) {
  const session = useStore(accounts)
  const gate = useLocalVoiceGate(session !== null && session.status !== 'update_required')
  const { classicOn, pingOn } = useHiddenScreens()
  const screen = rootScreen(session, useStore(gate.state), classicOn)
  const scopeId = accountScopeId(session)
  const settingsScopeKey = `settings:${scopeId}`
  const legacyScopeKey = `legacy:${scopeId}`
  const [settingsOpenFor, setSettingsOpenFor] = useState<string | null>(null)
  // Another account finds the dialog closed.
  const settingsOpen = settingsOpenFor === settingsScopeKey
  const working = screen === 'classic' || screen === 'team'
  return (
    <>
      {screen === 'update-required' && (
        <PageFrame>
          <UpdateRequiredScreen downloadUrl={session?.download_url} />
        </PageFrame>
      )}
      {screen === 'voice-gate' && <LocalVoiceGateScreen gate={gate} />}
      {working && session && (
        <>
          <AccountNotice session={session} />
          {/* Nothing in place of a screen that is being fetched: it takes less time than a placeholder would flash. */}
          <Suspense>
            {/* The staff works on behind the classic screens. */}
            <TeamWorkspace
              key={scopeId}
              session={session}
              onSessionChange={accounts.replace}
              isShown={screen === 'team'}
            />
            {screen === 'classic' && (
              <ClassicRoot
                key={legacyScopeKey}
                session={session}
                pingOn={pingOn}
                settingsOpen={settingsOpen}
                onOpenSettings={() => setSettingsOpenFor(settingsScopeKey)}
              />
            )}
          </Suspense>
          <SettingsModal
            key={settingsScopeKey}
            open={settingsOpen}
            onClose={() => setSettingsOpenFor(null)}
            session={session}
            onSessionChange={accounts.replace}
          />
          <ToastHost />
        </>
      )}
      {(working || screen === 'voice-gate') && <UpdateNotice session={session} />}
      <DebugConsole />
    </>
  )
}

/** Ctrl or Cmd with Alt: L shows the classic screens, S the runner's ping page among them. */
function useHiddenScreens() {
  const [classicOn, setClassicOn] = useState(false)
  const [pingOn, setPingOn] = useState(false)
  useEffect(() => {
    const switches: Readonly<Record<string, typeof setPingOn>> = { KeyL: setClassicOn, KeyS: setPingOn }
    const onKeyDown = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || !event.altKey) return
      const setOn = switches[event.code]
      if (!setOn) return
      event.preventDefault()
      // An open dialog is answered first: it would go away with its screen, and with what it is doing.
      if (modalStack().topmost?.modal) return
      // What shows stays until the other screens are there, in place of nothing for a moment.
      if (!event.repeat) startTransition(() => setOn((on) => !on))
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])
  return { classicOn, pingOn }
}
