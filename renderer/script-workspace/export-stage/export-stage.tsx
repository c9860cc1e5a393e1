import { Button } from '../../kit/button.tsx'
import { isExporting } from '../../office/state/member-busy.ts'
import { NarrationRecorder } from '../../production/narration-recorder.tsx'
import { StyleEditor } from '../../style-editor/style-editor.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { CapcutQuestion } from './capcut-question.tsx'
import { ExportCard } from './export-card.tsx'
import { latestFailure } from './export-situation.ts'
import styles from './export-stage.module.css'
import { backToScript } from './start-export.ts'
import { UploadTitles } from './upload-titles.tsx'
import { useExport } from './use-export.ts'

/** The final script goes into the member's editor. */
export function ExportStage() {
  const session = useScriptSession()
  const { exp, jobId, onReset } = useWorkspaceHost()
  const busyExport = isExporting({ exp })
  const shown = useExport()
  const failure = latestFailure(exp)
  const isDone = exp.install?.phase === 'done' || exp.premiere?.phase === 'done'
  return (
    <div className={styles.stage}>
      <StyleEditor member={session.member} locked={shown.isBusy} />
      <ExportCard shown={shown} />
      <CapcutQuestion />
      {!busyExport && isDone && (
        <>
          <NarrationRecorder member={session.member} jobId={jobId} />
          <UploadTitles />
        </>
      )}
      {!busyExport && failure && (
        <p className={styles.failure} role="alert">
          {failure}
        </p>
      )}
      <div className={styles.back}>
        <Button look="quiet" disabled={busyExport} onClick={() => backToScript(session)}>
          ‹ 대본 확인으로
        </Button>
        <Button look="quiet" disabled={busyExport} onClick={onReset}>
          ‹ 처음부터 다시
        </Button>
      </div>
    </div>
  )
}
