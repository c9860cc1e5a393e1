import type { ApprovalDecision, PendingAsk } from '../../../../common/assistant/assistant-events.ts'
import { Button } from '../../../kit/button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { answerApproval, approvalSummary } from '../store/approvals.ts'
import { useAssistantStore } from '../store/assistant-state.ts'
import styles from './approval-card.module.css'

interface ApprovalCardProps {
  readonly ask: PendingAsk
  /** The card goes, and the focus with it. */
  readonly onAnswer: () => void
}

/** What the agent wants to do, exactly, before it may. */
export function ApprovalCard({ ask, onAnswer }: ApprovalCardProps) {
  const { context } = useOfficeRoom()
  const turns = useAssistantStore((state) => state.turns)
  const { title, detail, reason } = approvalSummary({ turns }, ask)
  const question = `Pobbin가 ${title}`
  const answer = (decision: ApprovalDecision) => () => {
    onAnswer()
    answerApproval(context, ask.id, decision)
  }
  return (
    <section className={styles.card} aria-label={question}>
      <b role="status">{question}</b>
      {reason && <p className={styles.reason}>{reason}</p>}
      {detail && <pre className={styles.detail}>{detail}</pre>}
      <div className={styles.answers}>
        <Button look="banner" onClick={answer('accept')}>
          허용
        </Button>
        <Button look="bannerQuiet" onClick={answer('acceptForSession')}>
          이 대화 동안 허용
        </Button>
        <Button look="bannerQuiet" onClick={answer('decline')}>
          거절
        </Button>
      </div>
    </section>
  )
}
