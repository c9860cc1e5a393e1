import { type ReactNode, useRef, useState } from 'react'
import styles from './inline-question.module.css'

interface Question {
  readonly text: string
  readonly answer: (agreed: boolean) => void
}

/** Asks yes or no in the midst of a panel. A question that gives way to a newer one counts as declined. */
export function useInlineQuestion(): {
  readonly agrees: (text: string) => Promise<boolean>
  readonly element: ReactNode
} {
  const [open, setOpen] = useState<Question | null>(null)
  const latest = useRef<Question | null>(null)
  const agrees = (text: string) =>
    new Promise<boolean>((resolve) => {
      latest.current?.answer(false)
      const answer = (agreed: boolean) => {
        latest.current = null
        setOpen(null)
        resolve(agreed)
      }
      latest.current = { text, answer }
      setOpen(latest.current)
    })
  const element = open && (
    <div className={styles.question} role="alertdialog" aria-label={open.text}>
      <p>{open.text}</p>
      <div className={styles.answers}>
        <button type="button" className={styles.yes} onClick={() => open.answer(true)}>
          예
        </button>
        <button type="button" className={styles.no} onClick={() => open.answer(false)}>
          아니요
        </button>
      </div>
    </div>
  )
  return { agrees, element }
}
