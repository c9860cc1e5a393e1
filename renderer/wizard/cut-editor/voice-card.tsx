/*
 * Draws the card that switches AI narration on or off and offers a provider and a voice for it. It
 * keeps no state: what it shows comes from its props, and each change goes up through a callback.
 * Until the catalogue has entries, both selects fall back to a single option made from the current
 * value, so a controlled select still has an option that matches.
 */
import { Switch } from '../../kit/classic/form.tsx'
import type { ChosenVoice, TtsChoice } from '../../voice/choice/use-tts-choice.ts'
import { TtsKeyNotice } from './tts-key-notice.tsx'
import styles from './voice-card.module.css'

interface VoiceCardProps {
  readonly voice: TtsChoice
  readonly isOn: boolean
  readonly onSwitch: (on: boolean) => void
  /**
   * A new provider is handed over with an empty voice, because the old voice id belongs to the
   * service before it. A new voice is handed over together with the current provider.
   */
  readonly onChoose: (chosen: ChosenVoice) => void
}

/** Whether narrations are spoken, and by whom. */
export function VoiceCard({ voice, isOn, onSwitch, onChoose }: VoiceCardProps) {
  const { providers, entry, provider } = voice
  // With an empty list the current provider's name serves as its own label.
  const services = providers.length > 0 ? providers : [{ name: provider, label: provider }]
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <div>
          <h2>내레이션을 AI 음성으로 만들기</h2>
          <p>
            내레이션이 입력된 컷에만 음성이 생성돼요. 컷 직전에 무음 영상이 깔리고 그 위에 내레이션이 재생되어 원본
            음성과 겹치지 않아요.
          </p>
        </div>
        <Switch on={isOn} label="TTS 생성 토글" disabled={!voice.ready} onChange={onSwitch} />
      </header>
      <div className={styles.choice}>
        <label>
          제공자
          <select value={provider} onChange={(event) => onChoose({ provider: event.target.value, voice: '' })}>
            {services.map(({ name, label }) => (
              <option key={name} value={name}>
                {label}
              </option>
            ))}
          </select>
        </label>
        <label>
          음성
          <select
            value={voice.voice}
            disabled={!entry}
            onChange={(event) => onChoose({ provider, voice: event.target.value })}
          >
            {(entry?.voices ?? [{ id: voice.voice, label: voice.voice }]).map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </select>
        </label>
      </div>
      <TtsKeyNotice voice={voice} />
    </section>
  )
}
