import { Button } from '../../kit/button.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import type { useCapcutForceQuit } from '../../production/export/capcut-force-quit.ts'
import { ProgressFootnote } from '../../production/progress/progress-footnote.tsx'
import { openResult } from '../making/make-short.ts'
import { continueAfterCapcut, requestExport } from '../making/request-export.ts'
import { backToScript, leaveShort } from '../making/start-over.ts'
import { openLabel } from '../rules/export-result.ts'
import { isChangingScene } from '../short-desk.ts'
import { hasExportFailed, type MaterialScreen } from './material-screen.ts'
import type { MaterialViewProps } from './material-view.tsx'

interface MaterialWaysProps extends Pick<MaterialViewProps, 'kind' | 'onRetry' | 'onResearch' | 'resultWays'> {
  readonly screen: MaterialScreen
  readonly isCapcutRunning: boolean
  readonly quit: ReturnType<typeof useCapcutForceQuit>
}

/** How the user can go on. */
export function MaterialWays({ kind, screen, resultWays, ...ways }: MaterialWaysProps) {
  const { context } = useOfficeRoom()
  const { desk } = kind
  const isPlanning = useStore(desk.side, ({ planning }) => planning)
  const isChanging = useStore(desk.side, isChangingScene)
  const result = useStore(desk.board, (board) => board.result)
  const isExport = useStore(desk.board, hasExportFailed)
  if (screen === 'photos' || screen === 'clips' || screen === 'scenes' || screen === 'exporting') {
    return <ProgressFootnote />
  }
  const main = (label: string, onClick: (() => void) | undefined, disabled = isPlanning) => (
    <Button look="banner" disabled={disabled} {...(onClick && { onClick })}>
      {label}
    </Button>
  )
  const make = (look: 'banner' | 'bannerQuiet', label: string) => (
    <Button
      look={look}
      disabled={isPlanning || isChanging}
      {...(isChanging && { title: '고른 장면을 바꾸는 중이에요 — 끝나면 눌러 주세요' })}
      onClick={() => void requestExport(context, kind)}
    >
      {label}
    </Button>
  )
  return (
    <>
      {screen === 'capcut' && <AfterCapcut kind={kind} {...ways} />}
      {screen === 'researchStalled' && main('다시 찾기 →', ways.onResearch)}
      {(screen === 'exportStalled' || screen === 'ready') && make('banner', '제작하기 →')}
      {screen === 'failed' && (isExport ? make('banner', '다시 시도 →') : main('다시 시도 →', ways.onRetry))}
      {/* With what lies there already, or with the reference alone. */}
      {screen === 'failed' && !isExport && make('bannerQuiet', '제작하기 →')}
      {screen === 'made' && result && main(openLabel(result), () => openResult(context, desk), false)}
      {screen === 'made' && resultWays}
      <Button look="bannerQuiet" title="링크부터 새로" onClick={() => void leaveShort(context, desk)}>
        처음으로
      </Button>
      <Button look="bannerQuiet" onClick={() => backToScript(desk)}>
        ← 대본 다시
      </Button>
    </>
  )
}

function AfterCapcut({ kind, isCapcutRunning, quit }: Pick<MaterialWaysProps, 'kind' | 'isCapcutRunning' | 'quit'>) {
  const { context } = useOfficeRoom()
  return (
    <>
      <Button look="banner" disabled={isCapcutRunning} onClick={() => void continueAfterCapcut(context, kind)}>
        {isCapcutRunning ? '캡컷이 아직 켜져 있어요…' : '닫았어요 — 계속'}
      </Button>
      {isCapcutRunning && (
        <Button look="bannerQuiet" disabled={quit.busy} onClick={() => void quit.run()}>
          {quit.busy ? '캡컷 끄는 중…' : '캡컷 강제 종료'}
        </Button>
      )}
    </>
  )
}
