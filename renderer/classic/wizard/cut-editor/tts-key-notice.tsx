/*
 * Tells the user whether the key of the chosen speech service is stored, with a button that opens
 * the settings. The key itself is not shown, only whether there is one.
 */
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import type { TtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { useWizardRoom } from '../wizard-room.ts'
import styles from './voice-card.module.css'

const ttsKeyLabels: Readonly<Record<string, string>> = {
  google: 'Gemini API 키',
  typecast: 'Typecast API 키',
  fishaudio: 'Fish Audio API 키',
}

/**
 * A provider without a label of its own is shown by its identifier.
 */
const ttsKeyLabel = (provider: string): string => ttsKeyLabels[provider] ?? `${provider} API 키`

/** Whether the chosen service can be used; nothing where it needs no key. */
export function TtsKeyNotice({ voice }: { readonly voice: Pick<TtsChoice, 'provider' | 'apiKey' | 'needsKey'> }) {
  // Called before the early return, since React hooks have to run in the same order at each
  // render.
  const { openSettings } = useWizardRoom()
  if (!voice.needsKey) return null
  const label = ttsKeyLabel(voice.provider)
  return (
    <p className={classNames(styles.key, !voice.apiKey && styles.missing)}>
      <span>
        <b>{label}</b>
        {voice.apiKey ? ' 저장됨 — 변경은 설정에서' : '가 없어요. 설정에서 등록하세요.'}
      </span>
      <Button kind="secondary" size="sm" onClick={openSettings}>
        설정 열기
      </Button>
    </p>
  )
}
