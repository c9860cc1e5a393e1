/*
 * Draws one step of the agent's work as a line of icon, text and status. While the agent is still
 * writing the step's input, the line counts the characters so far, and the label stays in the
 * tooltip. With details the same line becomes the summary of a fold; without them, or with an
 * empty text, it is a plain row that can't be opened.
 */
import type { ToolDraft, ToolStatus } from '../../../../common/assistant/thread-records.ts'
import { classNames } from '../../../kit/class-names.ts'
import styles from './tool-item-row.module.css'

interface ToolItemRowProps {
  readonly icon: string
  readonly label: string
  readonly status?: ToolStatus
  /** How far the agent is in writing what the tool is to do. */
  readonly draft?: ToolDraft | undefined
  readonly details?: string | undefined
}

const itemStatusLabels: Readonly<Record<ToolStatus, string>> = {
  inProgress: '하는 중',
  completed: '끝',
  failed: '못 함',
  declined: '거절함',
}

/** One step of the agent's work. What it brought unfolds below. */
export function ToolItemRow({ icon, label, status, draft, details }: ToolItemRowProps) {
  // A target "a.md" with 1200 characters gives "a.md 쓰는 중 · 1,200자". Without a target, trim takes
  // away the space left in front.
  const text = draft ? `${draft.target ?? ''} 쓰는 중 · ${draft.chars.toLocaleString('ko-KR')}자`.trim() : label
  const line = (
    <>
      <span aria-hidden="true">{icon}</span>
      <span className={styles.label} title={label}>
        {text}
      </span>
      {status && (
        <span className={classNames(styles.status, status === 'failed' && styles.failed)}>
          {itemStatusLabels[status] ?? status}
        </span>
      )}
    </>
  )
  if (!details) return <div className={classNames(styles.row, styles.line)}>{line}</div>
  return (
    <details className={styles.row}>
      <summary className={styles.line}>{line}</summary>
      <pre className={styles.details}>{details}</pre>
    </details>
  )
}
