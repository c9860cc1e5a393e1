import type { ReactNode } from 'react'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import styles from './method-choice.module.css'
import { StartCard, StepHead } from './start-cards.tsx'

/** A way to have a short made. */
interface Method {
  readonly title: string
  readonly badge?: string
  /** What the user does and gets. */
  readonly text: ReactNode
  readonly button: string
  readonly onStart: () => void
}

interface MethodChoiceProps {
  /** The first is the one that is proposed. */
  readonly methods: readonly [Method, Method]
  /** Something is still missing. */
  readonly closed: boolean
  /** Names it; without a tip the cards fade. */
  readonly tip?: string | null
  readonly children?: ReactNode
}

/** The second card of a desk on which work begins. */
export function MethodChoice({ methods: [proposed, other], children, ...state }: MethodChoiceProps) {
  return (
    <StartCard>
      <StepHead number={2}>제작 방법 선택</StepHead>
      <div className={styles.choice}>
        <MethodCard {...proposed} {...state} proposed />
        <span className={styles.versus}>VS</span>
        <MethodCard {...other} {...state} />
      </div>
      {children}
    </StartCard>
  )
}

type MethodCardProps = Method & Pick<MethodChoiceProps, 'closed' | 'tip'> & { readonly proposed?: boolean }

function MethodCard({ title, badge, text, button, onStart, closed, tip, proposed = false }: MethodCardProps) {
  return (
    <div className={classNames(styles.method, proposed && styles.proposed, closed && !tip && styles.faded)}>
      <h3 className={styles.title}>
        {title}
        {badge && <span className={styles.badge}>{badge}</span>}
      </h3>
      <p className={styles.text}>{text}</p>
      <Button
        look={proposed ? 'banner' : 'bannerQuiet'}
        disabled={closed}
        {...(closed && tip && { title: tip })}
        onClick={onStart}
      >
        {button}
      </Button>
    </div>
  )
}
