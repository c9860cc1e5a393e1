import { useStore } from '../../kit/use-store.ts'
import { explainMatchFailure } from '../../production/failures/match-failure.ts'
import { matchCoverage } from '../../production/matching/matched-clips.ts'
import { voiceProviderLabel } from '../../voice/catalogue/voice-rows.ts'
import { narrationVoice } from '../export-stage/narration-voice.ts'
import { finalLines, hasText, narrationIndices } from '../final-script.ts'
import { foundOriginal } from '../original/found-original.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { listRunSteps, type RunStep } from './list-run-steps.ts'
import styles from './run-steps.module.css'
import type { Run } from './use-run.ts'

const marks: Readonly<Record<RunStep['state'], string>> = { done: '✓', running: '●', ahead: '○', failed: '✗' }

export function RunSteps({ run: { stage, shown, isWriting, isStopped } }: { readonly run: Run }) {
  const { member, rules, draft, production } = useScriptSession()
  const host = useWorkspaceHost()
  const { refLines, scripts, slots } = useStore(draft)
  const voices = useStore(production, (work) => work.voices)
  const { isMissing } = useMissingOriginal()
  const lines = finalLines(slots)
  const isExporting = stage === 'export' && !isStopped
  const found = foundOriginal(rules, host)
  const voice = narrationVoice(member, voices)
  const steps = listRunSteps({
    target: shown.target,
    refLineCount: refLines.length,
    origMatching: host.origMatching,
    isMissing,
    failure: explainMatchFailure(host.origError).kind,
    coverage: found && matchCoverage(found).pct,
    hasScripts: scripts !== null,
    isWriting,
    lineCount: lines.filter(hasText).length,
    narrationCount: narrationIndices(lines).length,
    voice: voice && voiceProviderLabel(voice),
    isExporting,
  })
  const isBroken = refLines.length === 0 && (scripts !== null || lines.some(hasText) || isExporting)
  return (
    <ul className={styles.steps}>
      {steps.map(({ state, text }) => (
        <li key={text} className={styles[state]}>
          {`${marks[state]} ${text}`}
        </li>
      ))}
      {isBroken && (
        <li className={styles.broken}>
          ⚠ 작업 상태가 꼬였어요(대본 0줄) — 도중에 앱이 껐다 켜지면 이렇게 됩니다. 이대로는 끝나지 않아요. 아래{' '}
          <b>「처음부터 다시」</b>를 눌러 새로 시작해 주세요 — 재료는 그대로 남아 있어요.
        </li>
      )}
    </ul>
  )
}
