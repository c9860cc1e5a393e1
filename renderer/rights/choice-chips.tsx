/*
 * Draws a group of buttons of which the one matching the chosen key is marked as pressed. It keeps
 * no state: a click reports the option's key, and the mark moves once the caller passes that key
 * back.
 */
import { classNames } from '../kit/class-names.ts'
import styles from './choice-chips.module.css'

interface ChoiceChipsProps<Key extends string | number> {
  /** Name of the group for assistive technology. */
  readonly label: string
  readonly options: readonly { readonly key: Key; readonly label: string }[]
  /**
   * Wider than the keys, so a value that matches no option is allowed and leaves all chips
   * unpressed.
   */
  readonly chosen: string | number
  readonly tone?: 'accent' | 'warm'
  readonly onChoose: (key: Key) => void
}

/** A few choices, one of which holds. */
export function ChoiceChips<Key extends string | number>(props: ChoiceChipsProps<Key>) {
  const { label, options, chosen, tone = 'accent', onChoose } = props
  return (
    <fieldset className={styles.chips} aria-label={label}>
      {options.map((option) => (
        <button
          key={option.key}
          type="button"
          aria-pressed={option.key === chosen}
          className={classNames(styles.chip, option.key === chosen && styles[tone])}
          onClick={() => onChoose(option.key)}
        >
          {option.label}
        </button>
      ))}
    </fieldset>
  )
}
