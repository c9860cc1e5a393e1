import type { ReactNode } from 'react'
import { Button } from '../button.tsx'
import { classNames } from '../class-names.ts'
import styles from './note-box.module.css'

interface NoteBoxProps {
  readonly title?: ReactNode
  readonly note?: ReactNode
  readonly children?: ReactNode
  readonly big?: boolean
}

/** A titled box of the dark team screens; the big one takes the accent. */
export function NoteBox({ title, note, children, big = false }: NoteBoxProps) {
  return (
    <section className={classNames(styles.box, big && styles.big)}>
      {title && <h4 className={styles.title}>{title}</h4>}
      {note && <p className={styles.note}>{note}</p>}
      {children}
    </section>
  )
}

interface HintRowProps {
  readonly text: ReactNode
  readonly label: string
  readonly onClick: () => void
}

/** Where to turn to, and the button that goes there. */
export function HintRow({ text, label, onClick }: HintRowProps) {
  return (
    <div className={styles.hintRow}>
      <span className={styles.hint}>{text}</span>
      <Button look="tiny" onClick={onClick}>
        {label}
      </Button>
    </div>
  )
}
