import { Button } from '../../kit/button.tsx'
import { useStore } from '../../kit/use-store.ts'
import { explainMatchFailure } from '../../production/failures/match-failure.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { GoOnButton, RematchButtons } from '../original-panels/rematch-buttons.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { CapcutInTheWay } from './capcut-in-the-way.tsx'
import { resumeProduction } from './carry-on.ts'
import styles from './stopped-run.module.css'
import type { Run } from './use-run.ts'

/** Why a production doesn't go on by itself, and what the user can do. */
export function StoppedRun({ run }: { readonly run: Run }) {
  const session = useScriptSession()
  const { onAutoPilotOff } = useWorkspaceHost()
  const { isHeld } = useMissingOriginal()
  const capcutInTheWay = useStore(session.production, (work) => work.capcutInTheWay)
  const writingError = useStore(session.writing, ({ error }) => error)
  if (isHeld) return <MissedOriginal />
  if (capcutInTheWay) return <CapcutInTheWay />
  return (
    <div className={styles.panel}>
      <p className={styles.failure}>{stopText(writingError, run)}</p>
      <div className={styles.ways}>
        <Button look="banner" onClick={() => resumeProduction(session)}>
          다시 시도
        </Button>
        <Button look="bannerQuiet" onClick={() => onAutoPilotOff?.()}>
          수동으로 볼게요
        </Button>
      </div>
    </div>
  )
}

function stopText(writingError: string | null, { shown: { target, progress } }: Run): string {
  if (writingError) return `대본 생성 실패: ${writingError}`
  if (progress.error) return `${target === 'premiere' ? '프리미어 내보내기' : '내보내기'} 실패: ${progress.error}`
  return '도중에 멈췄어요 — 「다시 시도」를 누르면 여기서부터 이어서 만들어요.'
}

function MissedOriginal() {
  const { origError } = useWorkspaceHost()
  const { kind, title, text } = explainMatchFailure(origError)
  return (
    <div className={styles.panel}>
      <p>
        <b className={kind === 'blocked' ? styles.blocked : styles.failure}>{title}</b> {text}
      </p>
      <p className={styles.note}>
        이대로 가면 원본 장면 없이 레퍼런스 영상만 깔린 시안이 나와요 — 원하시면 아래 「원본 없이 진행」을 누르세요.
      </p>
      <div className={styles.ways}>
        <RematchButtons />
        <GoOnButton />
      </div>
    </div>
  )
}
