import styles from './explained-steps.module.css'

/** Something that happens or can be done: a sign, its name, and what it means. */
export type ExplainedStep = readonly [icon: string, title: string, text: string]

interface ExplainedStepsProps {
  /** What the member says to it. */
  readonly lead: string
  readonly steps: readonly ExplainedStep[]
}

export function ExplainedSteps({ lead, steps }: ExplainedStepsProps) {
  return (
    <>
      <p className={styles.lead}>{lead}</p>
      <ul className={styles.steps}>
        {steps.map(([icon, title, text]) => (
          <li key={title} className={styles.step}>
            <span className={styles.icon} aria-hidden="true">
              {icon}
            </span>
            <div>
              <h3 className={styles.title}>{title}</h3>
              <p className={styles.text}>{text}</p>
            </div>
          </li>
        ))}
      </ul>
    </>
  )
}
