/*
 * Lays out the switch for spoken narrations, the choice of voice and the notice about its key. It
 * keeps no state: changes go up through the two callbacks and come back as props.
 */
import { Switch } from '../../../kit/classic/form.tsx'
import type { ChosenVoice, TtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { VoiceSelects } from '../../../voice/choice/voice-selects.tsx'
import { TtsKeyNotice } from './tts-key-notice.tsx'
import styles from './voice-card.module.css'

interface VoiceCardProps {
  readonly voice: TtsChoice
  /**
   * Affects the switch alone; the voice and its key can be set up while speaking is off.
   */
  readonly isOn: boolean
  readonly onSwitch: (on: boolean) => void
  readonly onChoose: (chosen: ChosenVoice) => void
}

/** Whether narrations are spoken, and by whom. */
export function VoiceCard({ voice, isOn, onSwitch, onChoose }: VoiceCardProps) {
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
        <VoiceSelects choice={voice} onChoose={onChoose} />
      </div>
      <TtsKeyNotice voice={voice} />
    </section>
  )
}
