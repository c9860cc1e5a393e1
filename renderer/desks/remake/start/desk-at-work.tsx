import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { type ExplainedStep, ExplainedSteps } from '../../../production/start/explained-steps.tsx'
import { StartCard } from '../../../production/start/start-cards.tsx'
import { WorkProgress } from '../../../production/start/work-progress.tsx'
import { startRemakeOver } from '../run/start-over.ts'

interface DeskAtWorkProps {
  readonly desk: DeskViewModel
  /** Pictures of the member at work, and how wide they are. */
  readonly frames: readonly string[]
  readonly frameWidth?: number
  /** What the member does for the user meanwhile. */
  readonly steps: readonly ExplainedStep[]
}

/** The member reads the reference. */
export function DeskAtWork({ desk, steps, ...figure }: DeskAtWorkProps) {
  const { context } = useOfficeRoom()
  return (
    <>
      <StartCard>
        <WorkProgress
          {...figure}
          title={desk.procTitle}
          percent={desk.work.pct}
          detail={desk.procDetail}
          onCancel={() => startRemakeOver(context, desk.member)}
        />
      </StartCard>
      <StartCard>
        <ExplainedSteps lead={desk.coachLine} steps={steps} />
      </StartCard>
    </>
  )
}
