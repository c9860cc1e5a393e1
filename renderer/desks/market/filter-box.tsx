import type { ReactNode } from 'react'
import styles from './filter-box.module.css'

interface FilterBoxProps {
  readonly isOpen: boolean
  readonly onToggle: () => void
  /** How many conditions narrow the list. */
  readonly active: number
  /** What is chosen, while the box is closed. */
  readonly summary: string
  readonly onReset: () => void
  readonly children: ReactNode
}

/** The conditions of a list, which fold away into one line. */
export function FilterBox({ isOpen, onToggle, active, summary, onReset, children }: FilterBoxProps) {
  return (
    <section className={styles.box} aria-label="필터">
      <div className={styles.head}>
        <button type="button" className={styles.toggle} aria-expanded={isOpen} onClick={onToggle}>
          <span className={isOpen ? styles.open : undefined}>필터</span>
          {active > 0 && <b className={styles.count}>{active}</b>}
          {!isOpen && <span className={styles.summary}>{summary}</span>}
        </button>
        {active > 0 && (
          <button type="button" className={styles.reset} onClick={onReset}>
            초기화
          </button>
        )}
        <span className={styles.arrow} aria-hidden="true">
          {isOpen ? '▲' : '▼'}
        </span>
      </div>
      {isOpen && <div className={styles.choices}>{children}</div>}
    </section>
  )
}

interface FilterChoiceProps<Value extends string | number> {
  readonly label: string
  readonly value: Value
  readonly options: readonly (readonly [value: Value, label: string])[]
  readonly onChange: (value: Value) => void
  readonly title?: string | undefined
}

export function FilterChoice<Value extends string | number>(props: FilterChoiceProps<Value>) {
  const { label, value, options, onChange, title } = props
  return (
    <label className={styles.choice} title={title}>
      {label}
      <select
        value={value}
        onChange={(event) => {
          const chosen = options[event.target.selectedIndex]
          if (chosen) onChange(chosen[0])
        }}
      >
        {options.map(([key, text]) => (
          <option key={key} value={key}>
            {text}
          </option>
        ))}
      </select>
    </label>
  )
}

/** The label of what is chosen. */
export function chosenLabel<Value>(options: readonly (readonly [value: Value, label: string])[], value: Value): string {
  return options.find(([key]) => key === value)?.[1] ?? ''
}
