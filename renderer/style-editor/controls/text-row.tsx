/*
 * Renders a labelled text field whose text is owned by the caller, with every edit reported at
 * once and unaltered.
 */
import { classNames } from '../../kit/class-names.ts'
import styles from './text-row.module.css'

interface TextRowProps {
  readonly label: string
  readonly value: string
  readonly placeholder: string
  /**
   * Receives the raw text; trimming or checking is up to the caller.
   */
  readonly onChange: (text: string) => void
  /** Something is wrong with the text; what it is stands beside the row. */
  readonly warning?: boolean
}

/**
 * The label element encloses the input, which names it and lets a click on the words focus it. A
 * warning changes only the look.
 */
export function TextRow({ label, value, placeholder, onChange, warning = false }: TextRowProps) {
  return (
    <label className={styles.row}>
      <span className={styles.label}>{label}</span>
      <input
        className={classNames(styles.field, warning && styles.warning)}
        value={value}
        placeholder={placeholder}
        spellCheck={false}
        onChange={(event) => onChange(event.target.value)}
      />
    </label>
  )
}
