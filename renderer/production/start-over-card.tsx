import { Button } from '../kit/button.tsx'
import styles from './start-over-card.module.css'

interface StartOverCardProps {
  readonly title: string
  readonly text: string
  /** Takes the desk back to its first screen. */
  readonly onStartOver: () => void
}

/** Stands in place of a desk's work that can't be shown. */
export function StartOverCard({ title, text, onStartOver }: StartOverCardProps) {
  return (
    <section className={styles.card} role="alert">
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.text}>{text}</p>
      <Button look="soft" onClick={onStartOver}>
        ← 처음으로
      </Button>
    </section>
  )
}
