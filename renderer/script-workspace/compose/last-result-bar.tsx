/*
 * Tells the user about earlier exports of the project, both the last result and the last failure,
 * taken from the workspace host. The two bars are independent, so neither, one or both may show.
 * From the result bar the user can open the exported file or unfold a recorder below it.
 */
import { useState } from 'react'
import { pathBaseName } from '../../../common/path-parts.ts'
import { Button } from '../../kit/button.tsx'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { NarrationRecorder } from '../../production/narration-recorder.tsx'
import { openInCapcut } from '../export-stage/open-result.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './last-result-bar.module.css'

/** What a reopened project was exported to last, and why nothing came of a later export. */
export function LastResultBar() {
  const { rmExportError } = useWorkspaceHost()
  // Without an error this stays falsy and the bar is left out, so failureSentence is called only
  // with a real error.
  const failure = rmExportError && failureSentence(rmExportError)
  return (
    <>
      <LastResult />
      {failure && (
        <div className={styles.bar} role="status">
          <span className={styles.label}>지난 내보내기</span>
          <span className={styles.failure}>{failure}</span>
        </div>
      )}
    </>
  )
}

function LastResult() {
  const session = useScriptSession()
  const { rmLastResult: lastResult, jobId, onOpenPath } = useWorkspaceHost()
  const [isRecording, setRecording] = useState(false)
  // Stands after all the hooks, since React needs the same hooks to run in each render, with or
  // without a result.
  if (!lastResult) return null
  const { target, dest } = lastResult
  // Shorts of pictures have none after their export either.
  const hasRecorder = session.rules.exports !== 'withPictures'
  // Any target but 'premiere' is opened as a CapCut draft, as the name in the bar also assumes.
  const open = () => {
    if (target === 'premiere') onOpenPath?.(dest)
    else openInCapcut(session, dest)
  }
  return (
    <>
      <div className={styles.bar}>
        <span className={styles.label}>지난 결과</span>
        <span className={styles.name}>
          {`${target === 'premiere' ? '프리미어 프로젝트' : '캡컷 초안'} · ${pathBaseName(dest)}`}
        </span>
        {hasRecorder && (
          <Button look="tiny" onClick={() => setRecording(!isRecording)}>
            🎙 추가 녹음
          </Button>
        )}
        <Button look="tiny" onClick={open}>
          열기
        </Button>
      </div>
      {isRecording && <NarrationRecorder member={session.member} jobId={jobId} />}
    </>
  )
}
