import { type ReactNode, useId } from 'react'
import styles from './rack.module.css'

interface RackProps {
  readonly title: string
  /** Follows the title. */
  readonly head?: ReactNode
  readonly foot?: string
  readonly children: ReactNode
}

/** One raised panel of the sound desk. */
export function Rack({ title, head, foot, children }: RackProps) {
  const id = useId()
  return (
    <section className={styles.rack} aria-labelledby={id}>
      <header className={styles.head}>
        <h2 id={id} className={styles.title}>
          {title}
        </h2>
        {head}
      </header>
      {children}
      {foot && <p className={styles.foot}>{foot}</p>}
    </section>
  )
}
