import type { ReactNode } from 'react'
import { Button } from '../../kit/classic/button.tsx'
import { MutedNote, StepList, UnderlineButton, WarnText } from '../../kit/classic/notes.tsx'
import { lightTheme } from '../../kit/classic/theme.ts'
import { SegmentBar } from '../../kit/progress.tsx'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import {
  formatUpdateSize,
  formatUpdateSpeed,
  type ManualReason,
  manualInstallSteps,
  type PlatformOs,
  type UpdateView,
} from './update-view.ts'

/** What was asked for and has not begun yet. */
export type PendingUpdateStep = 'download' | 'install' | null

interface UpdaterPanelProps {
  readonly action: UpdateView
  readonly os: PlatformOs
  readonly pending: PendingUpdateStep
  readonly downloadUrl: string | undefined
  readonly onDownload: () => void
  readonly onCancel: () => void
  readonly onInstall: () => void
  readonly onRecheck: () => void
  readonly onOpenDownloadPage: () => void
}

const manualWarnings: Readonly<Record<ManualReason, string | null>> = {
  unsupported: null,
  'not-found': '앱 안에서 받을 새 버전을 아직 찾지 못했어요.',
  'check-failed': '새 버전을 확인하지 못했어요. 인터넷 연결을 확인해 주세요.',
  'install-failed': '설치를 시작하지 못했어요.',
}

/** The buttons of a demanded update, wherever it stands. There is always a way that needs no updater. */
export function UpdaterPanel(props: UpdaterPanelProps) {
  const { action, pending, onDownload, onInstall, onOpenDownloadPage } = props
  const link = <UnderlineButton onClick={onOpenDownloadPage}>다운로드 페이지에서 직접 받기</UnderlineButton>
  switch (action.kind) {
    case 'checking':
      return (
        <>
          <LargeButton disabled>새 버전 확인 중…</LargeButton>
          {link}
        </>
      )
    case 'available': {
      const size = formatUpdateSize(action.sizeBytes)
      return (
        <>
          <LargeButton disabled={pending === 'download'} onClick={onDownload}>
            {pending === 'download' ? '받기 시작하는 중…' : `업데이트 받기${size ? ` (${size})` : ''}`}
          </LargeButton>
          <MutedNote>{`새 버전 ${action.version} · 받은 뒤 재시작하면 설치돼요`}</MutedNote>
          {link}
        </>
      )
    }
    case 'downloading': {
      const percent = wholePercent(action.percent)
      return (
        <>
          <div
            style={{ width: '100%' }}
            role="progressbar"
            aria-label="업데이트 받기"
            aria-valuemin={0}
            aria-valuemax={100}
            aria-valuenow={percent}
          >
            <SegmentBar total={100} segments={[{ value: percent, color: lightTheme.accent }]} height={10} />
          </div>
          <MutedNote live>
            {`새 버전 ${action.version} 받는 중 … ${percent}% · ${formatUpdateSpeed(action.bytesPerSecond)}`}
          </MutedNote>
          <Button kind="secondary" size="sm" onClick={props.onCancel}>
            받기 취소
          </Button>
        </>
      )
    }
    case 'downloaded':
      return (
        <>
          <LargeButton disabled={pending === 'install'} onClick={onInstall}>
            {pending === 'install' ? '설치 창을 여는 중…' : '지금 재시작해서 설치'}
          </LargeButton>
          <MutedNote>
            앱이 닫히고 설치 창이 떠요(1분 안팎).
            <br />
            끝나면 앱이 자동으로 다시 열려요.
          </MutedNote>
        </>
      )
    case 'download-failed':
      return (
        <>
          <WarnText title={action.message}>새 버전을 받지 못했어요.</WarnText>
          <LargeButton disabled={pending === 'download'} onClick={onDownload}>
            {pending === 'download' ? '받기 시작하는 중…' : '다시 받기'}
          </LargeButton>
          {link}
        </>
      )
    case 'manual': {
      const warning = manualWarnings[action.reason]
      return (
        <>
          {warning && <WarnText {...(action.message ? { title: action.message } : {})}>{warning}</WarnText>}
          <StepList items={manualInstallSteps(props.os)} />
          <Button kind="accent" onClick={onOpenDownloadPage}>
            다운로드 페이지 열기
          </Button>
          {action.reason !== 'unsupported' && (
            <Button kind="ghost" size="sm" onClick={props.onRecheck}>
              다시 확인
            </Button>
          )}
          {props.downloadUrl && <MutedNote>{props.downloadUrl}</MutedNote>}
        </>
      )
    }
  }
}

interface LargeButtonProps {
  readonly disabled: boolean
  readonly onClick?: () => void
  readonly children: ReactNode
}

function LargeButton({ disabled, onClick, children }: LargeButtonProps) {
  return (
    <Button kind="accent" size="lg" disabled={disabled} {...(onClick && { onClick })}>
      {children}
    </Button>
  )
}
