import { type HTMLInputTypeAttribute, type Ref, useRef } from 'react'
import { isWebLink } from '../../../common/search/web-link.ts'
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
  /** A link is selected by the first click, as in a browser: the next one is pasted over it, not into it. */
  readonly isLink?: boolean
  readonly ref?: Ref<HTMLInputElement>
}

/** The single-line field of the desks. */
export function TextField(props: TextFieldProps) {
  const { value, onChange, onEnter, label, placeholder, type = 'text', disabled, invalid = false } = props
  const isEditing = useRef(false)
  const selectLink = (field: HTMLInputElement) => {
    const isMarked = field.selectionStart !== field.selectionEnd
    if (props.isLink && !isEditing.current && !isMarked && isWebLink(value)) field.select()
  }
  return (
    <input
      ref={props.ref}
      className={styles.input}
      type={type}
      value={value}
      onChange={(event) => {
        isEditing.current = true
        onChange(event.target.value)
      }}
      onFocus={(event) => {
        isEditing.current = false
        selectLink(event.target)
      }}
      onClick={(event) => {
        selectLink(event.currentTarget)
        isEditing.current = true
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
        isEditing.current = false
        onEnter?.()
      }}
      aria-label={label}
      placeholder={placeholder}
      disabled={disabled}
      aria-invalid={invalid}
      spellCheck={false}
    />
  )
}
