import { explainMatchFailure } from '../../production/failures/match-failure.ts'
import { ProgressCard } from '../../production/progress/progress-card.tsx'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { GoOnButton, RematchButtons } from './rematch-buttons.tsx'

/** Holds the export back until the user says how to go on without the original. */
export function ExportWithoutOriginal() {
  const { rules } = useScriptSession()
  const { origPickMiss, origRematch, origError } = useWorkspaceHost()
  const { kind, title, text } = explainMatchFailure(origError)
  // What broke off says nothing about the film that the user chose.
  const missed = kind === 'none' ? origPickMiss : null
  const words = missed
    ? {
        title: '지정한 원본과 매칭되지 않았어요',
        subtitle: `‘${missed.file_name}’ 에서 이 쇼츠의 장면을 찾지 못했어요. 다른 편집본·재믹싱이면 빗나갈 수 있어요.`,
      }
    : { title: kind === 'none' ? '원본에서 장면을 못 찾았어요' : title, subtitle: text }
  return (
    <ProgressCard
      stage="match"
      {...words}
      {...rules.look}
      hideTime
      live={origRematch ? '원본을 다시 찾는 중…' : null}
      notice="이대로 보내면 원본 장면 없이 레퍼런스 쇼츠가 통째로 깔려요(쇼츠에 박힌 자막·효과까지 그대로). 원하시면 「원본 없이 진행」을 누르세요."
    >
      <RematchButtons missed={missed !== null} />
      <GoOnButton disabled={origRematch} />
    </ProgressCard>
  )
}
