import type { ReactNode } from 'react'
import { useOpenQuestion } from '../../kit/dialogs/open-question.ts'
import styles from './inline-question.module.css'

/** Asks yes or no in the midst of a panel. A question that gives way to a newer one counts as declined. */
export function useInlineQuestion(): {
  readonly agrees: (text: string) => Promise<boolean>
  readonly element: ReactNode
} {
  const [text, question] = useOpenQuestion<string, boolean>(false)
  const agrees = (next: string) => {
    question.settle(false)
    return question.ask(next)
  }
  const element = text !== null && (
    <div className={styles.question} role="alertdialog" aria-label={text}>
      <p>{text}</p>
      <div className={styles.answers}>
        <button type="button" className={styles.yes} onClick={() => question.settle(true)}>
          예
        </button>
        <button type="button" className={styles.no} onClick={() => question.settle(false)}>
          아니요
        </button>
      </div>
    </div>
  )
  return { agrees, element }
}
