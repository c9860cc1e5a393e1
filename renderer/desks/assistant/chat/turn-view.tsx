import { memo } from 'react'
import { LiveLine } from '../../../kit/live-line.tsx'
import type { AssistantTurn } from '../store/assistant-records.ts'
import { AssistantItemView } from './item-view.tsx'
import styles from './turn-view.module.css'

interface AssistantTurnViewProps {
  readonly turn: AssistantTurn
  /** How far the video is that this conversation has made. */
  readonly note: string | null
}

/** One message of the user and all that the agent did about it. */
export const AssistantTurnView = memo(function AssistantTurnView({ turn, note }: AssistantTurnViewProps) {
  const isWorking = turn.status === 'inProgress' && turn.items.at(-1)?.type !== 'agentMessage'
  return (
    <article className={styles.turn}>
      {turn.items.map((item) => (
        <AssistantItemView key={item.id} item={item} note={note} />
      ))}
      {isWorking && <LiveLine>Pobbin가 일하는 중이에요…</LiveLine>}
      {turn.status === 'interrupted' && <p className={styles.stopped}>여기서 멈췄어요.</p>}
      {turn.status === 'failed' && <Failure error={turn.error ?? 'Claude가 답하지 못했어요. 다시 보내 주세요.'} />}
      {turn.status === 'completed' && turn.durationMs !== null && (
        <p className={styles.duration}>{Math.max(1, Math.round(turn.durationMs / 1_000))}초</p>
      )}
    </article>
  )
})

/** Behind its sentence stands what the agent program said, in its own language. */
const withComplaint = /^(.+?[.!?]) \((.+)\)$/s

function Failure({ error }: { readonly error: string }) {
  const [, sentence = error, complaint] = withComplaint.exec(error) ?? []
  return (
    <>
      <p className={styles.failed}>{sentence}</p>
      {complaint && (
        <details className={styles.thoughts}>
          <summary>자세한 내용</summary>
          <p>{complaint}</p>
        </details>
      )}
    </>
  )
}
