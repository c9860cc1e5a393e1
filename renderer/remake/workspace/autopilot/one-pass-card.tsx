/*
 * Draws the card that stands in for the script board while a one-pass desk writes its script. The
 * session's stores tell whether a run is going, has failed or has left scripts behind, and the
 * missing original can hold the desk as well. From these the card takes one of two forms: a halted
 * one with the ways to go on, or a running one with a live line. Retrying hands the session back
 * to startGeneration, while taking over only tells the host to end the autopilot.
 */
import type { PartialVariant } from '../../../../common/production/remake-script.ts'
import { shortsPdScriptSteps } from '../../../../common/staff/figure-copy.ts'
import { TeamButton } from '../../../kit/team-button.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { ProgressCard } from '../../../production/progress/progress-card.tsx'
import { ProgressFootnote } from '../../../production/progress/progress-footnote.tsx'
import { shortsPdStageFaces } from '../../../staff-pictures/progress-images.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { GoOnButton } from '../original-panels/ways-on.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { startGeneration } from '../writing/write-scripts.ts'

/** What the desks say that write one script by themselves and go on with it. */
const deskWords = {
  merrit: {
    subtitle:
      '레퍼런스 자막을 뜯어 대본 하나를 씁니다. 다 되면 대본에 맞는 영상·사진을 찾아 줄마다 넣고 바로 만들어요.',
    beginning: '자막 자리를 잡는 중…',
    written: '대본 완성 — 자료조사로 넘어가요',
    look: { faces: shortsPdStageFaces, steps: shortsPdScriptSteps },
  },
  vadivuv: {
    subtitle: '원본 대사는 그대로 두고, 그 사이에 나레이션을 얹은 대본 하나를 씁니다. 다 되면 바로 장면을 찾으러 가요.',
    beginning: '나레이션 자리를 잡는 중…',
    written: '대본 완성 — 내보내기로 넘어가요',
    look: {},
  },
}

/** Stands in place of the board while a script is written that nobody wants to put together by hand. */
export function OnePassCard() {
  const session = useScriptSession()
  const { onAutoPilotOff } = useWorkspaceHost()
  const { isHeld } = useMissingOriginal()
  const { run, error, partial } = useStore(session.writing)
  const hasScripts = useStore(session.draft, ({ scripts }) => scripts !== null)
  // At step 'write' the autopilot may still start by itself, so a missing run there means not
  // begun yet, not stopped.
  const hasBegun = useStore(session.production, ({ step }) => step !== 'write')
  // Any member but merrit gets the variety words; the workspace shows this card for those two
  // desks only.
  const desk = deskWords[session.member === 'merrit' ? 'merrit' : 'vadivuv']
  // Without an error the user stopped it.
  const isStopped = error !== null || (hasBegun && !run && !hasScripts)
  const takeOver = (
    <TeamButton look="bannerQuiet" onClick={() => onAutoPilotOff?.()}>
      직접 보며 할게요
    </TeamButton>
  )
  // Both can be true at once, and then the retry and the go-on button stand side by side, under
  // the words for the stop.
  if (isStopped || isHeld) {
    return (
      <ProgressCard stage="script" {...desk.look} {...stopWords(isStopped, error)} hideTime>
        {isStopped && (
          <TeamButton look="banner" onClick={() => startGeneration(session, true)}>
            다시 시도 →
          </TeamButton>
        )}
        {isHeld && <GoOnButton />}
        {takeOver}
      </ProgressCard>
    )
  }
  return (
    <ProgressCard
      stage="script"
      {...desk.look}
      title="대본 하나 쓰는 중이에요"
      subtitle={desk.subtitle}
      live={run ? writingLine(partial[0], desk.beginning) : hasScripts ? desk.written : '대본 쓸 준비를 하고 있어요…'}
      startedAt={run?.startedAt}
    >
      <ProgressFootnote />
      {takeOver}
    </ProgressCard>
  )
}

/**
 * The order decides: an error also counts as stopped, so its message has to be tried first. The
 * last text is left for a desk that is only held.
 */
function stopWords(isStopped: boolean, error: string | null): { readonly title: string; readonly subtitle: string } {
  if (error) return { title: '대본 쓰기가 실패했어요', subtitle: error }
  if (isStopped) return { title: '대본 쓰기를 멈췄어요', subtitle: '「다시 시도」를 누르면 처음부터 다시 써요.' }
  return {
    title: '원본에서 장면을 못 찾았어요',
    subtitle: '원본 없이 가면 못 찾은 자리가 검게 남아요 — 그대로 갈지, 직접 보며 원본을 다시 찾을지 정해 주세요.',
  }
}

/**
 * Before the first partial script arrives there is no variant, which counts as 0 lines and shows
 * the beginning text. With 3 segments it reads '대본 3줄째 쓰는 중…'.
 */
function writingLine(script: PartialVariant | undefined, beginning: string): string {
  const lines = script?.segments.length ?? 0
  return lines > 0 ? `대본 ${lines}줄째 쓰는 중…` : beginning
}
