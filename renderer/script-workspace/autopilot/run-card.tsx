import { exportPhaseSummary, runTimingSummary } from '../../../common/staff/standing-figure.ts'
import { Button } from '../../kit/button.tsx'
import { useAnswer } from '../../kit/service/use-answer.ts'
import { useStore } from '../../kit/use-store.ts'
import { CapcutAdvice } from '../../production/export/capcut-advice.tsx'
import { exportPhaseNames } from '../../production/export/export-phases.ts'
import { ProgressCard } from '../../production/progress/progress-card.tsx'
import { openResult } from '../export-stage/open-result.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './run-card.module.css'
import { RunSteps } from './run-steps.tsx'
import { StoppedRun } from './stopped-run.tsx'

import type { Run } from './use-run.ts'

const titles: Readonly<Record<Run['stage'], string>> = {
  done: '다 걸어뒀어요 — 컷 OK, 오늘도 명작',
  export: '찾은 컷으로 시안 만드는 중이에요',
  match: '원본에서 그 장면을 찾는 중이에요',
  script: '대본 변주 뽑는 중이에요',
}

const premierePollMs = 20_000

export function RunCard({ run }: { readonly run: Run }) {
  const { rules, extract, bridge } = useScriptSession()
  const { matchPct } = useWorkspaceHost()
  const { stage, shown, isStopped } = run
  const isDone = stage === 'done'
  const toPremiere = shown.target === 'premiere'
  const premiereRuns = useAnswer(bridge.premiereIsRunning, premierePollMs, toPremiere && !isDone)
  return (
    <ProgressCard
      stage={stage}
      {...rules.look}
      title={isStopped ? '잠깐 멈춰 있어요' : titles[stage]}
      subtitle={subtitle(run, extract.title)}
      live={useLiveLine(run)}
      pct={(stage === 'export' && shown.progress.pct) || (stage === 'match' && matchPct) || null}
      startedAt={run.startedAt}
      hideTime={isStopped}
      notice={premiereRuns ? premiereIsOpen : null}
      stallNote="긴 영화·드라마는 이 단계가 몇 분씩 걸리기도 해요. 위 진행 글이 바뀌고 있으면 멈춘 게 아니에요."
      stallNoteLong="20분 넘게 글까지 그대로면 아래 「‹ 처음부터 다시」를 눌러 주세요 — 재료는 그대로 남아 있어요."
    >
      {isDone ? (
        <Result run={run} />
      ) : (
        <div className={styles.inside}>
          <RunSteps run={run} />
          {isStopped ? <StoppedRun run={run} /> : !toPremiere && <CapcutAdvice desktop={bridge} />}
        </div>
      )}
    </ProgressCard>
  )
}

const premiereIsOpen =
  '프리미어 프로가 켜져 있어요 — 지금 닫아 주세요. 켜 두면 만드는 속도가 느려지고, 다 만든 프로젝트가 자동으로 안 열릴 수 있어요.'

const longestTitle = 16

function subtitle({ stage, isStopped }: Run, title: string): string {
  if (stage === 'done') return '커피 한 잔 하고 오셔도 됩니다 — 아래에서 열어 보세요.'
  if (isStopped) return '아래 안내를 봐주세요.'
  const letters = [...title.trim()]
  const name = letters.length > longestTitle ? `${letters.slice(0, longestTitle).join('')}…` : letters.join('')
  return `${name && `「${name}」 — `}나레이션 녹음까지 한 번에 끝냅니다.`
}

function useLiveLine({ stage, shown, isWriting, isStopped }: Run): string | null {
  const { matchDetail } = useWorkspaceHost()
  if (stage === 'done' || isStopped) return null
  if (stage === 'export') return shown.progress.detail || '컷 만지고 자막 붙이는 중 — 어깨 너머 금지…'
  if (isWriting) return '대본 변주 뽑는 중 — 제일 센 안만 남깁니다…'
  return stage === 'match' ? matchDetail || '원본을 뒤지는 중…' : '소매 걷는 중…'
}

function Result({ run: { shown } }: { readonly run: Run }) {
  const session = useScriptSession()
  const { prodTimes } = useWorkspaceHost()
  const tookSec = useStore(session.writing, (writing) => writing.tookSec)
  const { target, progress } = shown
  const times = runTimingSummary({ ...(tookSec !== null && { scriptSec: tookSec }), ...prodTimes })
  const phases = exportPhaseSummary(prodTimes?.exportPhases, exportPhaseNames)
  const { label, open } = openResult(session, target, progress)
  return (
    <>
      {target === 'premiere' && progress.nativeStatus !== 'error' ? (
        <p className={styles.opened}>프리미어는 자동으로 열려요</p>
      ) : (
        <Button look="banner" onClick={open}>
          {label}
        </Button>
      )}
      {times && (
        <p className={styles.times}>
          {`⏱ 이번 판 ${times}`}
          {phases && <span>{`시안 만들기 속: ${phases}`}</span>}
        </p>
      )}
    </>
  )
}
