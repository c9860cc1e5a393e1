import { type MouseEvent, useLayoutEffect, useRef } from 'react'
import type { ApprovalDecision, PendingAsk } from '../../../../common/assistant/assistant-events.ts'
import { Button } from '../../../kit/button.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { answerApproval, approvalSummary } from '../store/approvals.ts'
import { useAssistantStore } from '../store/assistant-state.ts'
import styles from './approval-card.module.css'

/** So long nobody has read a card that has come, or moved under the pointer when another one went. */
const unreadMs = 500

interface ApprovalsProps {
  readonly asks: readonly PendingAsk[]
  /** By pointer: the card goes, and the user writes on. */
  readonly onClicked: () => void
}

/** What waits for the user's word in a conversation. */
export function Approvals({ asks, onClicked }: ApprovalsProps) {
  const { timers } = useOfficeRoom().context
  const movedAt = useRef(0)
  const order = asks.map(({ id }) => id).join(' ')
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cards have moved
  useLayoutEffect(() => {
    movedAt.current = timers.now()
  }, [order, timers])
  // A key answers the card that has the focus. That goes with the card, so a second press answers nothing.
  const click = (event: MouseEvent) => {
    if (event.detail === 0 || !(event.target instanceof Element) || !event.target.closest('button')) return
    if (timers.now() - movedAt.current < unreadMs) event.stopPropagation()
    else onClicked()
  }
  return (
    <div className={styles.cards} role="presentation" onClickCapture={click}>
      {asks.map((ask) => (
        <ApprovalCard key={ask.id} ask={ask} />
      ))}
    </div>
  )
}

/** What the agent wants to do, exactly, before it may. */
function ApprovalCard({ ask }: { readonly ask: PendingAsk }) {
  const { context } = useOfficeRoom()
  const turns = useAssistantStore((state) => state.turns)
  const { title, detail, reason } = approvalSummary({ turns }, ask)
  const question = `Pobbin가 ${title}`
  const answer = (decision: ApprovalDecision) => () => answerApproval(context, ask, decision)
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
