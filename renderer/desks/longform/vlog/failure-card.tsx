import { Button } from '../../../kit/button.tsx'
import styles from './longform-screen.module.css'

interface FailureCardProps {
  readonly title: string
  readonly text: string
  /** Goes on where the work stopped; null where it can't. */
  readonly rerun: (() => void) | null
  readonly onStartOver: () => void
}

export function FailureCard({ title, text, rerun, onStartOver }: FailureCardProps) {
  return (
    <section className={styles.card} role="alert">
      <h2 className={styles.failure}>{title}</h2>
      <p className={styles.lines}>{text}</p>
      <div className={styles.actions}>
        {rerun && (
          <Button look="main" onClick={rerun}>
            ↻ 이어서 만들기
          </Button>
        )}
        <Button look="soft" onClick={onStartOver}>
          ← 처음으로
        </Button>
      </div>
      {rerun && (
        <p className={styles.note}>
          이어서 만들기는 이 작업의 대본과 이미 만든 목소리를 그대로 쓰고 멈춘 곳부터 이어 가요
        </p>
      )}
    </section>
  )
}
