import { useEffect, useRef, useState } from 'react'
import { UnderlineButton } from '../../kit/classic/notes.tsx'
import { Paragraph } from '../../kit/classic/surface.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { ignoreFailure, useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { GateCard } from '../gate-card.tsx'
import { platformOs, updateViewOf } from './update-view.ts'
import { type PendingUpdateStep, UpdaterPanel } from './updater-panel.tsx'
import { useUpdaterState } from './use-updater-state.ts'

/** After that an installer that never showed can be asked for again. */
const installPendingMs = 15_000

/** Stands in front of everything when the account service demands a newer version. */
export function UpdateRequiredScreen({ downloadUrl }: { readonly downloadUrl: string | undefined }) {
  const desktop = useDesktop()
  const version = useLoaded(() => desktop.getAppVersion(), 'version')
  const state = useUpdaterState()
  const view = updateViewOf(state)
  const [asked, setAsked] = useState<{ readonly step: PendingUpdateStep; readonly at: string } | null>(null)
  // What was asked for has begun, or failed, as soon as something else shows.
  const pending = asked?.at === view.kind ? asked.step : null

  const hasChecked = useRef(false)
  const isFresh = state?.status === 'idle' && !state.checked
  useEffect(() => {
    if (!isFresh || hasChecked.current) return
    hasChecked.current = true
    ignoreFailure(desktop.updaterCheck())
  }, [desktop, isFresh])

  useEffect(() => {
    if (pending !== 'install') return undefined
    const timer = pageTimers.after(installPendingMs, () => setAsked(null))
    return () => timer.cancel()
  }, [pending])

  /** No notices are shown here, so the screen says it itself. */
  const [isUnopened, setUnopened] = useState(false)
  const open = (opening: Promise<unknown>) =>
    void opening.then(
      () => setUnopened(false),
      () => setUnopened(true),
    )

  const forget = (step: PendingUpdateStep) => setAsked((now) => (now?.step === step ? null : now))
  const download = () => {
    setAsked({ step: 'download', at: view.kind })
    ignoreFailure(desktop.updaterDownload().finally(() => forget('download')))
  }
  const install = () => {
    setAsked({ step: 'install', at: view.kind })
    desktop.updaterInstall().catch(() => forget('install'))
  }
  return (
    <GateCard picture="⬆️" title="업데이트가 필요해요">
      <Paragraph>
        {`이 버전${version ? ` (v${version})` : ''}은 더 이상 사용할 수 없어요.`}
        <br />
        최신 버전으로 업데이트하면 계속 사용할 수 있어요.
      </Paragraph>
      <UpdaterPanel
        action={view}
        os={platformOs(navigator.platform)}
        pending={pending}
        downloadUrl={downloadUrl}
        onDownload={download}
        onCancel={() => ignoreFailure(desktop.updaterCancelDownload())}
        onInstall={install}
        onRecheck={() => ignoreFailure(desktop.updaterCheck())}
        onOpenDownloadPage={() => {
          if (downloadUrl) open(desktop.searchOpenExternal(downloadUrl))
        }}
      />
      {isUnopened && <Paragraph>브라우저를 열지 못했어요.</Paragraph>}
      <UnderlineButton
        onClick={() => open(desktop.supportOpenWeb({ to: 'new', kind: 'bug', title: '업데이트가 안 돼요' }))}
      >
        업데이트가 안 되면 고객지원에 문의 ↗
      </UnderlineButton>
    </GateCard>
  )
}
