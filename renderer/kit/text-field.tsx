import type { HTMLInputTypeAttribute, Ref } from 'react'
import styles from './text-field.module.css'

interface TextFieldProps {
  readonly value: string
  readonly onChange: (text: string) => void
  /** Enter, but not the one that ends a Korean syllable. */
  readonly onEnter?: () => void
  readonly label: string
  readonly placeholder?: string
  readonly type?: HTMLInputTypeAttribute
  readonly disabled?: boolean
  readonly invalid?: boolean
  /** What stands there has been answered: whoever comes back types or pastes the next over it. */
  readonly answered?: boolean
  readonly ref?: Ref<HTMLInputElement>
}

/** The single-line field of the desks. */
export function TextField(props: TextFieldProps) {
  const {
    value,
    onChange,
    onEnter,
    label,
    placeholder,
    type = 'text',
    disabled,
    invalid = false,
    answered = false,
  } = props
  const selectAnswered = ({ currentTarget: field }: { readonly currentTarget: HTMLInputElement }) => {
    if (answered && field.selectionStart === field.selectionEnd) field.select()
  }
  return (
    <input
      ref={props.ref}
      className={styles.input}
      type={type}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onFocus={selectAnswered}
      onClick={selectAnswered}
      onKeyDown={(event) => {
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) onEnter?.()
      }}
      aria-label={label}
      placeholder={placeholder}
      disabled={disabled}
      aria-invalid={invalid}
      spellCheck={false}
    />
  )
}
