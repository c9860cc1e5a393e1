import { Button } from '../../kit/button.tsx'
import { useCapcutForceQuit } from '../../production/export/capcut-force-quit.ts'
import { startExport } from '../export-stage/start-export.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './stopped-run.module.css'
import { useAnswer } from './use-answer.ts'

const capcutPollMs = 4_000

/** Said early, so that the export doesn't have to wait in the end. */
export function CapcutAdvice() {
  const { isCapcutRunning } = useScriptSession().bridge
  if (!useAnswer(isCapcutRunning, capcutPollMs, true)) return null
  return (
    <p className={styles.advice}>
      ⚠ 캡컷이 켜져 있어요 — <b>지금 닫아 두시면</b> 마지막에 걸릴 일이 없어요.
    </p>
  )
}

/** Everything is ready but for CapCut, which has to be closed before it can take a draft. */
export function CapcutInTheWay() {
  const session = useScriptSession()
  const { isCapcutRunning, capcutForceQuit } = session.bridge
  const isRunning = useAnswer(isCapcutRunning, capcutPollMs, true)
  const goOn = () => void startExport(session)
  const { busy, error, run } = useCapcutForceQuit(() => capcutForceQuit('prod'), goOn)
  return (
    <div className={styles.panel}>
      <p>
        <b>캡컷을 닫아 주세요.</b> 켜져 있으면 캡컷이 드래프트 폴더를 잡고 있어서 시안을 넣을 수 없어요. 다 만들어
        뒀으니 닫고 눌러만 주시면 됩니다.
      </p>
      <div className={styles.ways}>
        <Button look="banner" disabled={isRunning} onClick={goOn}>
          {isRunning ? '캡컷이 아직 켜져 있어요…' : '닫았어요 — 계속'}
        </Button>
        {isRunning && (
          <Button look="bannerQuiet" disabled={busy} onClick={() => void run()}>
            {busy ? '캡컷 끄는 중…' : '캡컷 강제 종료'}
          </Button>
        )}
      </div>
      {isRunning && <p className={error ? styles.failure : styles.note}>{error ?? capcutLingeringHint}</p>}
    </div>
  )
}

const capcutLingeringHint =
  '캡컷을 닫았는데도 그대로면 캡컷이 뒤에 남아 있는 거예요 — 「캡컷 강제 종료」를 눌러 주세요.'
