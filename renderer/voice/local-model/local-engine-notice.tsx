/*
 * Tells the user why the local voice can't speak yet and offers the download where that helps.
 */
import { Button } from '../../kit/button.tsx'
import styles from './local-engine-notice.module.css'
import { localVoiceStatusLine } from './local-model-texts.ts'
import { useLocalVoiceModel } from './use-local-voice-model.ts'

/**
 * A download can't replace the engine, so there is no button here.
 */
const engineMissing = {
  message: '무료 목소리 엔진이 설치되어 있지 않아요. 앱을 다시 설치하면 함께 들어옵니다.',
  action: null,
}

/** Stands beside a voice of the local engine as long as that can't speak yet. */
export function LocalEngineNotice() {
  const { status, startDownload } = useLocalVoiceModel()
  // Before the first answer nothing is drawn, so that no warning flashes up where the model is
  // ready.
  if (!status || status.state === 'ready') return null
  const { message, action } = status.engine ? localVoiceStatusLine(status) : engineMissing
  return (
    <div className={styles.notice}>
      <p className={styles.message} aria-live="polite">
        {message}
      </p>
      {action && (
        <Button look="tiny" onClick={startDownload}>
          {action}
        </Button>
      )}
    </div>
  )
}
