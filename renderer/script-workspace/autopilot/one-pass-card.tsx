import type { PartialVariant } from '../../../common/production/remake-script.ts'
import { Button } from '../../kit/button.tsx'
import { useStore } from '../../kit/use-store.ts'
import { ProgressCard } from '../../production/progress/progress-card.tsx'
import { ProgressFootnote } from '../../production/progress/progress-footnote.tsx'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { GoOnButton } from '../original-panels/rematch-buttons.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { startGeneration } from '../writing/write-scripts.ts'

/** Stands in place of the board while a script is written that nobody wants to put together by hand. */
export function OnePassCard() {
  const session = useScriptSession()
  const { onePass: words, look } = session.rules
  const { onAutoPilotOff } = useWorkspaceHost()
  const { isHeld } = useMissingOriginal()
  const { run, error, partial } = useStore(session.writing)
  const hasScripts = useStore(session.draft, ({ scripts }) => scripts !== null)
  const hasBegun = useStore(session.production, ({ step }) => step !== 'write')
  // Without an error the user stopped it.
  const isStopped = error !== null || (hasBegun && !run && !hasScripts)
  const takeOver = (
    <Button look="bannerQuiet" onClick={() => onAutoPilotOff?.()}>
      직접 보며 할게요
    </Button>
  )
  if (isStopped || isHeld) {
    return (
      <ProgressCard stage="script" {...look} {...stopWords(isStopped, error)} hideTime>
        {isStopped && (
          <Button look="banner" onClick={() => startGeneration(session, true)}>
            다시 시도 →
          </Button>
        )}
        {isHeld && <GoOnButton />}
        {takeOver}
      </ProgressCard>
    )
  }
  return (
    <ProgressCard
      stage="script"
      {...look}
      title="대본 하나 쓰는 중이에요"
      subtitle={words?.subtitle ?? ''}
      live={
        run
          ? writingLine(partial[0], words?.beginning ?? '')
          : hasScripts
            ? (words?.written ?? '')
            : '대본 쓸 준비를 하고 있어요…'
      }
      startedAt={run?.startedAt}
    >
      <ProgressFootnote />
      {takeOver}
    </ProgressCard>
  )
}

function stopWords(isStopped: boolean, error: string | null): { readonly title: string; readonly subtitle: string } {
  if (error) return { title: '대본 쓰기가 실패했어요', subtitle: error }
  if (isStopped) return { title: '대본 쓰기를 멈췄어요', subtitle: '「다시 시도」를 누르면 처음부터 다시 써요.' }
  return {
    title: '원본에서 장면을 못 찾았어요',
    subtitle: '원본 없이 가면 못 찾은 자리가 검게 남아요 — 그대로 갈지, 직접 보며 원본을 다시 찾을지 정해 주세요.',
  }
}

function writingLine(script: PartialVariant | undefined, beginning: string): string {
  const lines = script?.segments.length ?? 0
  return lines > 0 ? `대본 ${lines}줄째 쓰는 중…` : beginning
}
