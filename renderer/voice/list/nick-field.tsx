import styles from './nick-field.module.css'

interface NickFieldProps {
  readonly nick: string
  /** Takes the focus on. */
  readonly onEnter: () => void
  readonly onLeave: (nick: string) => void
}

/** Where the user names a star: leaving the field saves. */
export function NickField({ nick, onEnter, onLeave }: NickFieldProps) {
  return (
    <input
      ref={beginTyping}
      className={styles.nick}
      defaultValue={nick}
      aria-label="별명"
      spellCheck={false}
      onBlur={(event) => onLeave(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
        // The key belongs to the field, not to the button that has the focus next.
        event.preventDefault()
        onEnter()
      }}
    />
  )
}

/** Once, and not again when something else in the list changes while the user types. */
function beginTyping(field: HTMLInputElement | null): void {
  field?.focus()
  field?.select()
}
