import type { TtsStudioError } from '../../../../../common/speech/narration.ts'
import { Button } from '../../../../kit/button.tsx'
import { HelpButton } from '../../help-button.tsx'
import { speechFailureText } from '../../speech-texts.ts'
import styles from '../lines.module.css'

interface FailureLineProps {
  readonly error: TtsStudioError
  /** Opens the panel of the service's key, where there is one. */
  readonly onManageKey: (() => void) | null
}

/** Why a recording or a sample failed, and what the user can do about it. */
export function FailureLine({ error, onManageKey }: FailureLineProps) {
  return (
    <div className={styles.failure} role="alert">
      <span title={error.message}>{speechFailureText(error)}</span>
      <HelpButton error={error} />
      {error.kind === 'invalid_key' && onManageKey && (
        <Button look="tiny" onClick={onManageKey}>
          키 관리
        </Button>
      )}
    </div>
  )
}
