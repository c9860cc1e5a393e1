/*
 * Draws one card for the state an export is in, from matching scenes to a finished, failed or
 * still waiting result. The caller decides the situation and hands it down in shown; the cards add
 * the rules, the script and the host's progress from the session. Their buttons go back through
 * startExport or the opener of the result, and no card keeps state of its own. What a card offers
 * also depends on rules.exports: with 'eachTime', neither exporting again nor the note on changing
 * the target appears.
 */
import { shortName } from '../../../common/staff/staff-entry.ts'
import { Button } from '../../kit/button.tsx'
import { useStore } from '../../kit/use-store.ts'
import { foldNotices, splitFallbackNotice } from '../../production/export/export-notices.ts'
import { ExportActivityCard } from '../../production/progress/export-activity-card.tsx'
import { ProgressCard } from '../../production/progress/progress-card.tsx'
import { ProgressFootnote } from '../../production/progress/progress-footnote.tsx'
import { finalLines } from '../final-script.ts'
import { ExportWithoutOriginal } from '../original-panels/export-without-original.tsx'
import { deskName } from '../script-rules.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import styles from './export-card.module.css'
import { openResult, resultTitle } from './open-result.ts'
import { startExport } from './start-export.ts'
import { StopExportButton } from './stop-export-button.tsx'
import type { ShownExport } from './use-export.ts'

interface ExportCardProps {
  readonly shown: ShownExport
}

/** Where the final script is on its way into an editor, and what can be done about it. */
export function ExportCard({ shown }: ExportCardProps) {
  // There is no default branch, so a new situation needs its own case here to get a card.
  switch (shown.situation) {
    case 'done':
      return <DoneCard shown={shown} />
    case 'exporting':
      return <ExportingCard shown={shown} />
    case 'failed':
      return <FailedCard shown={shown} />
    case 'missing':
      return <ExportWithoutOriginal />
    case 'matching':
      return <MatchingCard shown={shown} />
    case 'ready':
      return <ReadyCard shown={shown} />
  }
}

function useLineCount(): number {
  // Counts what finalLines makes of the slots, not the slots themselves, since a slot may stand
  // empty.
  return useStore(useScriptSession().draft, ({ slots }) => finalLines(slots).length)
}

function DoneCard({ shown: { target, progress, isBusy } }: ExportCardProps) {
  const session = useScriptSession()
  const { rules, extract } = session
  // Warnings are folded first and split afterwards; the two parts go to different places on the
  // card, notice and live.
  const { notice, live } = splitFallbackNotice(foldNotices(progress.warnings))
  const { label, open } = openResult(session, target, progress)
  return (
    <ProgressCard
      stage="done"
      {...rules.look}
      title={resultTitle(target, progress, extract.title)}
      subtitle={`최종 대본 ${useLineCount()}줄로 만들었어요. 열어서 이어 편집하시면 돼요.`}
      notice={notice}
      live={live}
    >
      <Button look="banner" onClick={open}>
        {label}
      </Button>
      {rules.exports !== 'eachTime' && (
        <Button look="bannerQuiet" disabled={isBusy} onClick={() => void startExport(session)}>
          다시 내보내기
        </Button>
      )}
    </ProgressCard>
  )
}

function ExportingCard({ shown: { target, progress } }: ExportCardProps) {
  // The host itself is taken, not a value read from it, so that hasSucceeded looks up the phase at
  // the moment it is called and not the one known when the card was drawn.
  const { member, rules, host } = useScriptSession()
  return (
    <ProgressCard
      stage="export"
      {...rules.look}
      title={
        target === 'premiere'
          ? '프리미어 프로젝트 만드는 중이에요'
          : `${rules.cutWord} 컷으로 캡컷 초안 만드는 중이에요`
      }
      subtitle="나레이션 목소리를 만들고, 찾은 컷과 자막을 타임라인에 쌓고 있어요."
      live={progress.detail || '내보낼 준비를 하고 있어요…'}
      pct={progress.pct}
      startedAt={progress.startedAt}
    >
      {progress.phase === 'exporting' && (
        <ExportActivityCard
          who={shortName({ name: deskName(member) })}
          stage={progress.stage}
          detail={progress.phaseKey}
          pct={progress.pct}
          hasSucceeded={() => host.get().exp[target]?.phase === 'done'}
          compact
        />
      )}
      <ProgressFootnote />
      {progress.phase === 'exporting' && <StopExportButton />}
    </ProgressCard>
  )
}

function FailedCard({ shown: { progress, isBusy } }: ExportCardProps) {
  // A missing error leaves the subtitle empty. Trying again is the same call as a first export and
  // is blocked while shown says busy.
  const session = useScriptSession()
  return (
    <ProgressCard
      stage="export"
      {...session.rules.look}
      title="내보내기가 실패했어요"
      subtitle={progress.error ?? ''}
      hideTime
    >
      <Button look="banner" disabled={isBusy} onClick={() => void startExport(session)}>
        다시 시도 →
      </Button>
    </ProgressCard>
  )
}

function MatchingCard({ shown: { label } }: ExportCardProps) {
  const { rules } = useScriptSession()
  // These values come from the host because the search for scenes runs before the export has
  // progress to show. A matchPct of 0 is passed on as null, so the card gets no percentage until
  // there is one above zero.
  const { matchDetail, matchPct, matchStartedAt } = useWorkspaceHost()
  return (
    <ProgressCard
      stage="match"
      {...rules.look}
      title="원본에서 장면 찾는 중이에요"
      subtitle="마지막으로 자막 자리를 확인하고 있어요 — 끝나는 즉시 알아서 만들기 시작합니다."
      live={matchDetail || '원본을 뒤지는 중…'}
      pct={matchPct || null}
      startedAt={matchStartedAt}
      stallNote="긴 원본은 이 단계가 몇 분씩 걸리기도 해요. 진행 글이 바뀌면 멈춘 게 아니에요."
      stallNoteLong="20분 넘게 그대로면 아래 「‹ 처음부터 다시」를 눌러 주세요."
    >
      <Button look="banner" disabled title="원본 장면을 찾는 중이에요 — 끝나면 보낼 수 있어요">
        {`${label}로 내보내기 →`}
      </Button>
      <TargetNote />
    </ProgressCard>
  )
}

function ReadyCard({ shown: { label, isBusy } }: ExportCardProps) {
  const session = useScriptSession()
  const { rules } = session
  const { prewarm, rmRestoredFrom } = useWorkspaceHost()
  const lineCount = useLineCount()
  const words = () => {
    // Checked before the warming text: a reopened project under 'eachTime' is told to press the
    // button even while prewarm is 'warming'. If either condition is missing, prewarm decides the
    // words.
    if (rules.exports === 'eachTime' && rmRestoredFrom) {
      return `최종 대본 ${lineCount}줄로 만들어요. 다시 연 프로젝트라 저절로 보내지 않아요 — 단추를 눌러 주세요.`
    }
    return prewarm === 'warming'
      ? '원본 정렬을 미리 준비하는 중 — 지금 보내도 되고, 잠시 뒤면 더 빨라져요.'
      : `최종 대본 ${lineCount}줄로 만듭니다. 나레이션 녹음까지 한 번에 끝냅니다.`
  }
  // Warming doesn't disable the button; only isBusy does, in line with the text that sending now
  // is fine.
  return (
    <ProgressCard stage="export" {...rules.look} title={`${label}로 보낼 준비가 됐어요`} subtitle={words()} hideTime>
      <Button look="banner" disabled={isBusy} onClick={() => void startExport(session)}>
        {`${label}로 내보내기 →`}
      </Button>
      {rules.exports !== 'eachTime' && <TargetNote />}
    </ProgressCard>
  )
}

/**
 * Shared by the matching and the ready card, so the hint stays the same while one gives way to the
 * other.
 */
function TargetNote() {
  return <p className={styles.note}>보내는 곳은 위 스타일에서 바꿀 수 있어요.</p>
}
