import { Button } from '../../kit/button.tsx'
import { foldNotices } from '../../production/export/export-notices.ts'
import { NarrationRecorder } from '../../production/narration-recorder.tsx'
import { UploadTitles } from '../export-stage/upload-titles.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost, type WorkspaceTarget } from '../workspace-host.ts'
import styles from './autopilot-view.module.css'
import { RunCard } from './run-card.tsx'
import { useRun } from './use-run.ts'

/** A production that runs by itself, from the script to the editor. */
export function AutopilotView() {
  const run = useRun()
  const { member } = useScriptSession()
  const { exp, jobId, onReset } = useWorkspaceHost()
  const isDone = run.stage === 'done'
  const warnings = [exp.install, exp.premiere].flatMap((progress) => foldNotices(progress?.warnings))
  return (
    <div className={styles.view}>
      <p className={styles.bubble}>
        <Words target={run.shown.target} isDone={isDone} />
      </p>
      <RunCard run={run} />
      {isDone && warnings.map((warning) => <p key={warning} className={styles.warning}>{`⚠ ${warning}`}</p>)}
      {isDone && (
        <>
          <UploadTitles />
          <NarrationRecorder member={member} jobId={jobId} />
        </>
      )}
      <div>
        <Button look="quiet" onClick={onReset}>
          ‹ 처음부터 다시
        </Button>
      </div>
    </div>
  )
}

function Words({ target, isDone }: { readonly target: WorkspaceTarget; readonly isDone: boolean }) {
  const inPremiere = target === 'premiere'
  if (!isDone) {
    return (
      <>
        받았습니다. 대본 고르고 나레이션 녹음까지 <b>한 번에 끝내서 {inPremiere ? '프리미어에' : '캡컷에'}</b>{' '}
        걸어둘게요.
      </>
    )
  }
  return inPremiere ? (
    <>
      끝났습니다. <b>프리미어 프로젝트에 「타임라인 00」 시안이 걸려 있어요.</b> 템플릿·팔레트 시퀀스도 같이 들어
      있습니다.
    </>
  ) : (
    <>
      끝났습니다. <b>캡컷을 열면 「타임라인 00」에 완성 시안이 걸려 있어요.</b> 템플릿·팔레트 탭도 같이 들어 있습니다.
    </>
  )
}
