import { Button } from '../kit/button.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { openLink } from '../kit/service/open-link.ts'
import { ApiKeyInput } from './api-key-input.tsx'
import styles from './key-form.module.css'

interface KeyFormProps {
  readonly label: string
  readonly typed: string
  readonly onType: (key: string) => void
  /** Gets the key without blanks around it, and only when there is one. */
  readonly save: (key: string) => void
  readonly placeholder?: string | undefined
  /** Where such a key is issued. */
  readonly issueUrl?: string | undefined
}

export function KeyForm({ label, typed, onType, save, placeholder, issueUrl }: KeyFormProps) {
  const desktop = useDesktop()
  const saveTyped = () => {
    const key = typed.trim()
    if (key) save(key)
  }
  return (
    <div className={styles.form}>
      <ApiKeyInput
        value={typed}
        onChange={onType}
        onEnter={saveTyped}
        placeholder={placeholder}
        label={label}
        height={32}
      />
      <Button look="tiny" onClick={saveTyped}>
        저장
      </Button>
      {issueUrl && (
        <button type="button" className={styles.issue} onClick={() => openLink(desktop, issueUrl)}>
          발급 ↗
        </button>
      )}
    </div>
  )
}
