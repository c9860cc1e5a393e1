/*
 * Lets the user put one voice over all lines of a variant, choose that voice and hear it first.
 * The switch and the choice belong to the owner and come in as props, with changes reported
 * through callbacks; only the preview lives here. The voice controls are mounted only while
 * forcing is on, so the preview's samples object goes when it is switched off and is made anew
 * when it is switched on again.
 */
import { useState } from 'react'
import type { VariantCut } from '../../../../common/production/remake-variants.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { speakSample } from '../../../voice/choice/speak-sample.ts'
import { SpokenSamples } from '../../../voice/choice/spoken-samples.ts'
import type { ChosenVoice, TtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { VoiceSelects } from '../../../voice/choice/voice-selects.tsx'
import { useVoicePreview } from '../../../voice/preview/use-voice-preview.ts'
import styles from './forced-voice-box.module.css'

export const missingKeyText = 'TTS 키를 설정에서 등록해주세요'
/**
 * Spoken in the preview when no cut has narration text.
 */
const previewText = '안녕하세요, 이 보이스로 TTS 가 만들어집니다.'

const legacyTtsProviderLabels: Readonly<Record<string, string>> = {
  google: 'Google (Gemini 키 재사용)',
  typecast: 'Typecast',
  fishaudio: 'Fish Audio',
}
/**
 * A provider without a label is shown under its own id, so a new one still has a name.
 */
const legacyTtsProviderLabel = (provider: string): string => legacyTtsProviderLabels[provider] ?? provider

interface ForcedVoiceBoxProps {
  readonly cuts: readonly VariantCut[]
  readonly voice: TtsChoice
  readonly isForced: boolean
  readonly isBusy: boolean
  readonly onForce: (forced: boolean) => void
  readonly onChoose: (chosen: ChosenVoice) => void
}

/** Has a voice say every line of a variant, also those that would keep their own sound. */
export function ForcedVoiceBox({ cuts, voice, isForced, isBusy, onForce, onChoose }: ForcedVoiceBoxProps) {
  // The checkbox is controlled: it reports the wish through onForce and moves only when the owner
  // changes isForced.
  return (
    <section className={classNames(styles.box, isForced && styles.forced)}>
      <label className={styles.switch}>
        <input
          type="checkbox"
          checked={isForced}
          disabled={isBusy}
          onChange={(event) => onForce(event.target.checked)}
        />
        <b>모든 대사 TTS 로</b>
        <small>
          {isForced
            ? '내보낼 때 모든 컷을 N(TTS)으로 강제, narration_text 발화'
            : '컷별 mode 그대로 (S=원본 / N=TTS / A=무음)'}
        </small>
      </label>
      {isForced && <VoiceRow cuts={cuts} voice={voice} isBusy={isBusy} onChoose={onChoose} />}
    </section>
  )
}

/**
 * A component of its own, so that the preview hooks run only while the voice controls are on show.
 */
function VoiceRow({
  cuts,
  voice,
  isBusy,
  onChoose,
}: Pick<ForcedVoiceBoxProps, 'cuts' | 'voice' | 'isBusy' | 'onChoose'>) {
  const desktop = useDesktop()
  const sound = useVoicePreview()
  // The activity is null while nothing plays; any other value blocks the button, so two previews
  // cannot be started on top of each other.
  const isPlaying = useStore(sound.activity) !== null
  const problem = useStore(sound.error)
  // The initializer runs once per mount, so successive clicks share one samples object. Built in
  // the body, there would be a new one on each render.
  const [samples] = useState(() => new SpokenSamples(desktop))
  const listen = () => {
    // Takes the first narration that is not blank after trimming: of '', '  ' and ' 안녕 ' it is the
    // third, spoken as '안녕'. If all are blank, find gives undefined and the fixed sentence steps
    // in.
    const text = cuts.map(({ narration_text }) => narration_text.trim()).find(Boolean) ?? previewText
    void sound.playSound('variant', () => speakSample(samples, text, voice))
  }
  return (
    <div className={styles.voice}>
      <VoiceSelects
        choice={voice}
        disabled={isBusy}
        nameOf={({ name }) => legacyTtsProviderLabel(name)}
        onChoose={onChoose}
      />
      <Button
        kind="secondary"
        size="sm"
        disabled={isPlaying || isBusy || !voice.ready}
        title={voice.ready ? '미리 듣기' : missingKeyText}
        onClick={listen}
      >
        {isPlaying ? '재생 중…' : '미리 듣기'}
      </Button>
      {problem && (
        <span className={styles.warning} role="alert">
          {problem}
        </span>
      )}
      <KeyNote voice={voice} />
    </div>
  )
}

/**
 * The order of the tests matters. A voice that needs no key is settled first, so its missing key
 * is not reported as a lack.
 */
function KeyNote({ voice: { provider, entry, needsKey, apiKey } }: { readonly voice: TtsChoice }) {
  if (!needsKey) {
    return (
      <p className={styles.ok}>
        <b>로컬 무료</b> — API 키 없이 기기에서 합성합니다 (첫 실행시 모델 다운로드 ~200MB)
      </p>
    )
  }
  // Google gets no note whether or not apiKey is set; its label already says that the Gemini key
  // is reused. Without an entry there is nothing to report on either.
  if (provider === 'google' || !entry) return null
  if (apiKey) return <p className={styles.ok}>키 등록됨 ✓</p>
  return (
    <p className={styles.warning}>
      <b>키 필요</b>
      {` — 설정에서 ${legacyTtsProviderLabel(provider)} API 키를 등록해주세요`}
    </p>
  )
}
