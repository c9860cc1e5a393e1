/*
 * Controls for the classic forms: a labelled field, a text box and an on/off switch. None keeps a
 * value of its own: the parent passes the current one, receives the next through `onChange` and
 * has to render again with it. The field and the text box take their colours from the theme
 * context, while the switch uses the light theme's directly.
 */
import { type HTMLInputAutoCompleteAttribute, type HTMLInputTypeAttribute, type ReactNode, useContext } from 'react'
import { classNames } from '../class-names.ts'
import styles from './form.module.css'
import { lightTheme, ThemeContext } from './theme.ts'

interface FieldProps {
  readonly label: string
  readonly hint?: string
  readonly required?: boolean
  /** One control; a click on the label's text moves the focus there. */
  readonly children: ReactNode
}

/**
 * Wrapping the control in the label ties the two together without an id. `required` only draws the
 * asterisk; the control itself isn't told.
 */
export function Field({ label, hint, required, children }: FieldProps) {
  const theme = useContext(ThemeContext)
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control comes as the child
    <label className={styles.field}>
      <span className={styles.label} style={{ color: theme.textSoft }}>
        {label}
        {required && <span style={{ color: theme.accent }}> *</span>}
        {hint && (
          <span className={styles.hint} style={{ color: theme.muted }}>
            {` · ${hint}`}
          </span>
        )}
      </span>
      {children}
    </label>
  )
}

interface TextInputProps {
  readonly value: string
  readonly onChange: (text: string) => void
  readonly placeholder?: string
  readonly type?: HTMLInputTypeAttribute
  readonly monospace?: boolean
  /** Read-only rather than out of reach, so that the text can still be selected and copied. */
  readonly disabled?: boolean
  readonly prefix?: ReactNode
  readonly min?: number
  readonly max?: number
  readonly autoComplete?: HTMLInputAutoCompleteAttribute
  /**
   * Becomes `aria-label`, which takes precedence over the text of a surrounding label, so it suits
   * an input that stands outside a field.
   */
  readonly label?: string
}

/**
 * `onChange` passes on the raw string even for a number input, and `min` and `max` don't clamp
 * what is typed, so parsing and range checks fall to the caller. The placeholder's colour goes
 * through a custom property because inline styles can't reach a pseudo-element.
 */
export function TextInput(props: TextInputProps) {
  const theme = useContext(ThemeContext)
  return (
    <span
      className={classNames(styles.box, props.disabled && styles.readOnly, props.monospace && styles.monospace)}
      style={{
        background: theme.surface,
        borderColor: theme.borderStrong,
        color: theme.text,
        '--placeholder': theme.muted,
      }}
    >
      {props.prefix && <span style={{ color: theme.muted }}>{props.prefix}</span>}
      <input
        className={styles.input}
        value={props.value}
        onChange={(event) => props.onChange(event.target.value)}
        placeholder={props.placeholder}
        type={props.type ?? 'text'}
        readOnly={props.disabled}
        min={props.min}
        max={props.max}
        autoComplete={props.autoComplete}
        aria-label={props.label}
        spellCheck={false}
      />
    </span>
  )
}

interface SwitchProps {
  readonly on: boolean
  readonly onChange: (on: boolean) => void
  readonly disabled?: boolean
  readonly label?: string
}

/**
 * A click reports the opposite of the `on` it was drawn with: at false it calls `onChange(true)`
 * and stays off until the parent passes true.
 */
export function Switch({ on, onChange, disabled, label }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      aria-label={label}
      className={styles.switch}
      style={{ background: on ? lightTheme.accent : lightTheme.borderStrong }}
      disabled={disabled}
      onClick={() => onChange(!on)}
    >
      <span className={styles.knob} />
    </button>
  )
}
