/*
 * Lets the user switch narration on, choose a voice and a speed, and listen to the script's lines.
 * The settings belong to the owner: changes go up through onChange and come back as props. The
 * stored choice is first resolved to a voice, which is reported through onVoice and also used for
 * listening. Sounds are asked of the samples that the owner hands in, so they can outlast this
 * panel. One player serves the whole list, and each row reads from it whether it is the active
 * one.
 */
import { useEffect, useEffectEvent } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { SpokenSamples } from '../../../voice/choice/spoken-samples.ts'
import { type TtsChoice, useTtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { VoiceSelects } from '../../../voice/choice/voice-selects.tsx'
import { useVoicePreview } from '../../../voice/preview/use-voice-preview.ts'
import type { VoicePlayer } from '../../../voice/preview/voice-player.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import type { NarrationSettings, SpeakingVoice } from './narration-settings.ts'
import styles from './wizard-narration-panel.module.css'

/**
 * Matched by a service's name, to mark it as paid both in the list and beside the selection.
 */
const paidTtsProviders: ReadonlySet<string> = new Set(['typecast', 'fishaudio'])

interface NaLine {
  /**
   * Tells the player which line sounds, so it has to be unique within the list.
   */
  readonly id: number
  readonly text: string
}

interface WizardNarrationPanelProps {
  readonly naLines: readonly NaLine[]
  readonly settings: NarrationSettings
  /** What was heard before, so that it isn't paid for again. */
  readonly samples: SpokenSamples
  /**
   * Gets just the fields that change; the owner merges them into the rest.
   */
  readonly onChange: (changes: Partial<NarrationSettings>) => void
  /**
   * Told of the voice even while narration is off, as the effect below doesn't look at include.
   */
  readonly onVoice: (voice: SpeakingVoice) => void
}

/** Whether a voice speaks the script's narration, which one, and how it sounds. */
export function WizardNarrationPanel({ naLines, settings, samples, onChange, onVoice }: WizardNarrationPanelProps) {
  const { settingsOpen } = useWizardRoom()
  const geminiKey = useWizardRecord((record) => record.geminiKey)
  const choice = useTtsChoice({ chosen: settings.chosen, geminiKey, settingsOpen })
  const { provider, voice, apiKey, entry } = choice
  const isKnown = entry !== null
  // Calls the newest onVoice without being a dependency of the effect, so an owner that passes a
  // new function on each render isn't told the same voice again.
  const tellVoice = useEffectEvent(onVoice)
  useEffect(() => {
    // Before the list is there the choice is only a guess.
    if (isKnown) tellVoice({ provider, voice, apiKey })
  }, [isKnown, provider, voice, apiKey])
  const { include, speed } = settings
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <div>
          <h2>내레이션 음성 (TTS)</h2>
          <p>
            최종 대본의 <b>NA(나레이션)</b> 줄을 음성으로 만들어 깔 수 있어요.
          </p>
        </div>
        <button
          type="button"
          className={styles.toggle}
          aria-pressed={include}
          onClick={() => onChange({ include: !include })}
        >
          {include ? '✓ 나레이션 TTS 사용 중' : '나레이션 TTS 사용하기'}
        </button>
      </header>
      {include && (
        <>
          <div className={styles.choice}>
            <VoiceSelects
              choice={choice}
              nameOf={({ name, label }) => (entry && paidTtsProviders.has(name) ? `${label} (유료)` : label)}
              remark={paidTtsProviders.has(provider) && <em className={styles.paid}>유료</em>}
              onChoose={(chosen) => onChange({ chosen })}
            />
          </div>
          <SpeedControls isCoarse={provider === 'google'} speed={speed} onSpeed={(next) => onChange({ speed: next })} />
          {choice.needsKey && (
            <p className={classNames(styles.note, !apiKey && styles.missing)}>
              {apiKey
                ? '미리듣기·내보내기가 API 호출당 과금돼요(제공자 계정 기준).'
                : 'API 키가 필요해요 — 설정에서 등록하면 쓸 수 있어요. 미리듣기·내보내기는 호출당 과금돼요.'}
            </p>
          )}
          <NaLines naLines={naLines} choice={choice} speed={speed} samples={samples} />
        </>
      )}
    </section>
  )
}

/** What Gemini can do, each up to a speed that another service may have been set to. */
const coarseSpeeds = [
  { label: '느리게', speed: 0.8, holds: (speed: number) => speed <= 0.9 },
  { label: '보통', speed: 1, holds: (speed: number) => speed > 0.9 && speed < 1.1 },
  { label: '빠르게', speed: 1.3, holds: (speed: number) => speed >= 1.1 },
]

interface SpeedControlsProps {
  readonly isCoarse: boolean
  readonly speed: number
  readonly onSpeed: (speed: number) => void
}

/**
 * The coarse steps don't alter a speed by being shown: 1.5 from the slider marks the fast step as
 * pressed and stays 1.5 until a step is clicked, which then sets 1.3 or another step's speed.
 * Their bounds meet without gap or overlap, 0.9 being slow and 1.1 fast, so one step is pressed
 * for any number.
 */
function SpeedControls({ isCoarse, speed, onSpeed }: SpeedControlsProps) {
  if (isCoarse) {
    return (
      <fieldset className={styles.speed}>
        <legend>음성 속도</legend>
        <div className={styles.steps}>
          {coarseSpeeds.map((step) => (
            <button key={step.label} type="button" aria-pressed={step.holds(speed)} onClick={() => onSpeed(step.speed)}>
              {step.label}
            </button>
          ))}
        </div>
        <p className={styles.note}>Gemini는 정밀 배속이 없어 느리게/보통/빠르게로만 조절돼요.</p>
      </fieldset>
    )
  }
  // The slider moves in steps of 0.05, hence the two decimals in the label.
  return (
    <div className={styles.speed}>
      <label>
        <span>
          음성 속도 <b>{`${speed.toFixed(2)}×`}</b>
        </span>
        <input
          type="range"
          min={0.5}
          max={2}
          step={0.05}
          value={speed}
          onChange={(event) => onSpeed(event.target.valueAsNumber)}
        />
      </label>
      <p className={styles.ends}>
        <span>느리게 0.5×</span>
        <button type="button" onClick={() => onSpeed(1)}>
          기본 1.0×
        </button>
        <span>빠르게 2.0×</span>
      </p>
    </div>
  )
}

interface NaLinesProps {
  readonly naLines: readonly NaLine[]
  readonly choice: TtsChoice
  readonly speed: number
  readonly samples: SpokenSamples
}

function NaLines({ naLines, choice, speed, samples }: NaLinesProps) {
  // Shared by all rows, and its error is shown once above the list instead of in a row.
  const sound = useVoicePreview()
  const problem = useStore(sound.error)
  const isOutOfSight = useWizardRecord(({ produce }) => produce.kind === 'modeCRemakeConfirmed')
  useEffect(() => {
    // While the frame is decorated there is no button to end it.
    if (isOutOfSight) sound.stop()
  }, [isOutOfSight, sound])
  const { provider, voice, apiKey: api_key, ready } = choice
  // The id as a string is the key by which a row finds its own sound again. The stop button of an
  // active row makes this same call, so telling start from stop is left to the player. Voice and
  // speed are those of the current render, and the address is passed as a function for the player
  // to call.
  const previewLine = ({ id, text }: NaLine) =>
    sound.playSound(String(id), () => samples.address({ text, provider, voice, api_key, speed }))
  return (
    <>
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      {naLines.length === 0 ? (
        <p className={styles.note}>
          아직 <b>NA(나레이션)</b>로 지정한 줄이 없어요. 위 최종 대본에서 줄의 타입을 NA로 바꾸면 여기에 떠요.
        </p>
      ) : (
        <ul className={styles.lines}>
          {naLines.map((line) => (
            <NaLineRow key={line.id} line={line} sound={sound} isReady={ready} onPreview={previewLine} />
          ))}
        </ul>
      )}
    </>
  )
}

interface NaLineRowProps {
  readonly line: NaLine
  readonly sound: VoicePlayer
  readonly isReady: boolean
  readonly onPreview: (line: NaLine) => Promise<void>
}

function NaLineRow({ line, sound, isReady, onPreview }: NaLineRowProps) {
  // Null unless the player's activity bears this line's key: for the line with id 3, that is '3'.
  const phase = useStore(sound.activity, (activity) => (activity?.key === String(line.id) ? activity.phase : null))
  const isActive = phase !== null
  // A line of nothing but spaces can't be spoken. This holds back a start only: the button of an
  // active line stays enabled, so it can be stopped even if its text is emptied or the service is
  // no longer ready.
  const canSpeak = isReady && line.text.trim() !== ''
  // Being active goes before being ready. An empty line keeps the preview label, though its button
  // is disabled.
  const name = isActive ? '정지' : isReady ? '미리듣기' : '제공자 키/모델 준비가 필요해요'
  return (
    <li>
      <button
        type="button"
        aria-pressed={isActive}
        aria-label={`${name}: ${line.text}`}
        title={name}
        disabled={!isActive && !canSpeak}
        onClick={() => void onPreview(line)}
      >
        {isActive ? '■' : '▶'}
      </button>
      {phase === 'generating' && <small>생성 중…</small>}
      <span>{line.text}</span>
    </li>
  )
}
