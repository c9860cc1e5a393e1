import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './secretary-bubble.module.css'

interface SecretaryBubbleProps {
  readonly from: 'me' | 'bot'
  /** Comes in with a movement. */
  readonly isNew: boolean
  readonly children: ReactNode
}

export function SecretaryBubble({ from, isNew, children }: SecretaryBubbleProps) {
  return <div className={classNames(styles.bubble, styles[from], isNew && styles.fresh)}>{children}</div>
}

export function SecretaryTypingIndicator() {
  return (
    <div className={classNames(styles.bubble, styles.bot, styles.typing)}>
      생각 중이에요
      <span className={styles.dots} aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
    </div>
  )
}
