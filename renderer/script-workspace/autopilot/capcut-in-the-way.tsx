import { Button } from '../../kit/button.tsx'
import { useCapcutForceQuit } from '../../production/export/capcut-force-quit.ts'
import { capcutLingeringHint, useCapcutRunning } from '../../production/export/capcut-running.ts'
import { startExport } from '../export-stage/start-export.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './stopped-run.module.css'

/** Everything is ready but for CapCut, which has to be closed before it can take a draft. */
export function CapcutInTheWay() {
  const session = useScriptSession()
  const isRunning = useCapcutRunning(session.bridge)
  const goOn = () => void startExport(session)
  const { busy, error, run } = useCapcutForceQuit(() => session.bridge.capcutForceQuit('prod'), goOn)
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
