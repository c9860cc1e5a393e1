import { Button } from '../../../../kit/button.tsx'
import { useFlashText } from '../../../../kit/notices/flash-text.ts'
import { ignoreFailure, useDesktop } from '../../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../../kit/texts/task-errors.ts'
import { wholePercent } from '../../../../kit/texts/whole-percent.ts'
import lines from '../lines.module.css'
import { Rack } from '../rack.tsx'
import type { Workshop } from '../use-workshop.ts'
import styles from './download-rack.module.css'
import { FailureLine } from './failure-line.tsx'
import { openRecording } from './open-recording.ts'
import { cancelStudioRender, madeText, noSubtitlesText, renderStudioLines, type StudioRender } from './recordings.ts'
import { renderOrder } from './render-order.ts'

interface DownloadRackProps {
  readonly workshop: Workshop
  readonly onManageKey: (() => void) | null
}

const folderErrorMs = 6_000

/** Makes the whole script into files. */
export function DownloadRack({ workshop, onManageKey }: DownloadRackProps) {
  const desktop = useDesktop()
  const [folderError, folderErrors] = useFlashText()
  const { tab, script, render, done, failed, isEngineMissing } = workshop
  const made = done && madeText(done)
  const isEmpty = script.every(({ text }) => !text.trim())
  const cannotRender = render !== null || isEngineMissing || isEmpty || script.some(workshop.awaitsVoice)
  const make = (label: string, what: { readonly audio: boolean; readonly srt: boolean }) =>
    void renderStudioLines(desktop, renderOrder(workshop, { paragraph: null, label, ...what }))
  const openFolder = async () => {
    folderErrors.clear()
    try {
      await desktop.ttsOpenOutDir()
    } catch (failure) {
      folderErrors.flash(`📂 ${failureSentence(failure, 'computer', '폴더를 열지 못했어요.')}`, folderErrorMs)
    }
  }
  return (
    <Rack title="📦 다운로드">
      <div className={styles.row}>
        <Button
          look="banner"
          disabled={cannotRender}
          title="대본 전체를 단락마다 음성 파일 하나씩으로 만들어요"
          onClick={() => make('전체 음성', { audio: true, srt: false })}
        >
          🔊 전체 음성 다운로드
        </Button>
        <Button
          look="banner"
          disabled={cannotRender}
          title="자막(SRT) 한 벌을 받아요 — 길이를 재야 해서 아직 녹음 안 한 단락은 이때 녹음돼요"
          onClick={() => make('SRT 자막', { audio: false, srt: true })}
        >
          📄 SRT 자막 다운로드
        </Button>
        <Button
          look="bannerQuiet"
          title="녹음이 쌓이는 폴더를 열어요 — 이미 열려 있으면 그 창을 앞으로 가져와요"
          onClick={() => void openFolder()}
        >
          📂 저장 폴더
        </Button>
        {render && (
          <>
            <Meter render={render} />
            <Button
              look="bannerQuiet"
              disabled={render.isStopping === true}
              title="지금 단락까지만 만들고 멈춰요"
              onClick={() => cancelStudioRender(desktop)}
            >
              ■ 중단
            </Button>
          </>
        )}
      </div>
      <div className={styles.news}>
        {folderError && (
          <p className={lines.warning} role="alert">
            {folderError}
          </p>
        )}
        {render && <p className={styles.running}>{progressText(render, tab.id)}</p>}
        {done?.paragraph === null && (
          <div className={styles.result} role="status">
            <p>
              {made ? `✓ ${made}` : `⚠ ${noSubtitlesText}`}
              {(done.first || done.dir) && (
                <Button look="tiny" onClick={() => ignoreFailure(openRecording(desktop, done))}>
                  폴더 열기
                </Button>
              )}
            </p>
            {done.srtError && <p className={lines.warning}>{done.srtError}</p>}
          </div>
        )}
        {failed?.paragraph === null && <FailureLine error={failed.error} onManageKey={onManageKey} />}
      </div>
    </Rack>
  )
}

function Meter({ render: { percent, detail } }: { readonly render: StudioRender }) {
  const shown = wholePercent(percent)
  return (
    <div
      className={styles.meter}
      role="progressbar"
      aria-label="녹음"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={shown}
      title={detail || undefined}
    >
      <div style={{ width: `${shown}%` }} />
    </div>
  )
}

/** Another tab's recording says whose it is. */
function progressText({ tab, detail, percent, isStopping }: StudioRender, shownTab: string): string {
  const place = tab.id === shownTab ? '' : `${tab.label} · `
  if (isStopping) return `⏳ ${place}멈추는 중이에요 — 지금 단락까지만 만들어요`
  return `⏳ ${place}${detail || '녹음 중'} · ${wholePercent(percent)}%`
}
