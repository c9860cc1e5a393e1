import type { PendingAsk } from '../../../common/assistant/assistant-events.ts'
import { Button } from '../../kit/button.tsx'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { answerApproval, approvalSummary } from '../store/approvals.ts'
import { useAssistantStore } from '../store/assistant-state.ts'
import styles from './approval-card.module.css'

/** What the agent wants to do, exactly, before it may. */
export function ApprovalCard({ ask }: { readonly ask: PendingAsk }) {
  const { context } = useOfficeRoom()
  const turns = useAssistantStore((state) => state.turns)
  const { title, detail, reason } = approvalSummary({ turns }, ask)
  const question = `Pobbin가 ${title}`
  return (
    <section className={styles.card} aria-label={question}>
      <b role="status">{question}</b>
      {reason && <p className={styles.reason}>{reason}</p>}
      {detail && <pre className={styles.detail}>{detail}</pre>}
      <div className={styles.answers}>
        <Button look="banner" onClick={() => answerApproval(context, ask.id, 'accept')}>
          허용
        </Button>
        <Button look="bannerQuiet" onClick={() => answerApproval(context, ask.id, 'acceptForSession')}>
          이 대화 동안 허용
        </Button>
        <Button look="bannerQuiet" onClick={() => answerApproval(context, ask.id, 'decline')}>
          거절
        </Button>
      </div>
    </section>
  )
}
