import { useContext } from 'react'
import { ApiKeyInput } from '../../api-keys/api-key-input.tsx'
import type { KeyIssuer } from '../../api-keys/key-issuers.ts'
import { keyStatusColor } from '../../api-keys/key-status-color.ts'
import { type StoredKey, useStoredKey } from '../../api-keys/use-stored-key.ts'
import { Button } from '../../kit/classic/button.tsx'
import { UnderlineButton } from '../../kit/classic/notes.tsx'
import { ThemeContext } from '../../kit/classic/theme.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { openLink } from '../../kit/service/open-link.ts'
import styles from './settings-sections.module.css'

interface StoredKeyFieldProps {
  readonly label: string
  /** For assistive technology. */
  readonly name: string
  readonly stored: StoredKey
  readonly issuer: KeyIssuer
  /** Why a typed key can't be used any more. */
  readonly problemOf?: (typed: string) => string | null
  /** False where saving an empty field is the way to clear the key. */
  readonly canClear?: boolean
}

/** One key in the settings dialog. */
export function StoredKeyField({ label, name, stored, issuer, problemOf, canClear = true }: StoredKeyFieldProps) {
  const desktop = useDesktop()
  const theme = useContext(ThemeContext)
  const key = useStoredKey(stored)
  const { result } = key
  const outdated = problemOf?.(key.typed) ?? null
  const problem = outdated ?? key.problem
  return (
    <div className={styles.field}>
      <div className={styles.line}>
        <span className={styles.label}>{label}</span>
        <UnderlineButton onClick={() => openLink(desktop, issuer.issueUrl)}>발급 방법 보기 ↗</UnderlineButton>
      </div>
      <div className={styles.line}>
        <ApiKeyInput value={key.typed} onChange={key.edit} placeholder={issuer.placeholder} label={name} height={40} />
      </div>
      <div className={styles.line}>
        <Button kind="secondary" size="sm" disabled={!key.changed || outdated !== null} onClick={() => void key.save()}>
          저장
        </Button>
        {stored.checkedAs && (
          <Button
            kind="ghost"
            size="sm"
            disabled={key.checking || key.typed.trim() === '' || outdated !== null}
            onClick={() => void key.check()}
          >
            {key.checking ? '확인 중…' : '확인'}
          </Button>
        )}
        {canClear && key.saved !== '' && (
          <Button kind="ghost" size="sm" onClick={() => void key.clear()}>
            지우기
          </Button>
        )}
        <span className={styles.flash} role="status">
          {key.flash}
        </span>
      </div>
      {problem !== null ? (
        <p className={styles.result} style={{ color: theme.err }} role="alert">
          {`✗ ${problem}`}
        </p>
      ) : (
        result && (
          <p className={styles.result} style={{ color: keyStatusColor(result, theme) }} role="status">
            {`${result.ok ? '✓' : '✗'} ${result.message}`}
          </p>
        )
      )}
    </div>
  )
}
