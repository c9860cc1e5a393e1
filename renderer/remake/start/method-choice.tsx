import { Children, type ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { TeamButton } from '../../kit/team-button.tsx'
import styles from './method-choice.module.css'

/** Two ways to have something made, side by side. */
export function MethodChoice({ children }: { readonly children: ReactNode }) {
  const [one, other] = Children.toArray(children)
  return (
    <div className={styles.choice}>
      {one}
      <span className={styles.versus}>VS</span>
      {other}
    </div>
  )
}

interface MethodCardProps {
  readonly icon: string
  readonly title: string
  readonly badge?: string
  /** What the user does and gets. */
  readonly children: ReactNode
  readonly button: string
  /** The way that is proposed. */
  readonly main?: boolean
  readonly disabled: boolean
  /** Why it is disabled, where the card doesn't show it by fading. */
  readonly tip?: string | null
  readonly onStart: () => void
}

export function MethodCard(props: MethodCardProps) {
  const { icon, title, badge, children, button, main = false, disabled, tip, onStart } = props
  return (
    <div className={classNames(styles.method, main && styles.main, disabled && !tip && styles.closed)}>
      <h3 className={styles.title}>
        {`${icon} ${title}`}
        {badge && <span className={styles.badge}>{badge}</span>}
      </h3>
      <p className={styles.text}>{children}</p>
      <TeamButton
        look={main ? 'banner' : 'bannerQuiet'}
        disabled={disabled}
        {...(tip && { title: tip })}
        onClick={onStart}
      >
        {button}
      </TeamButton>
    </div>
  )
}
