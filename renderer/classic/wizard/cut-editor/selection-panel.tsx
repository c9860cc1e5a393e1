/*
 * Lets the user write, fill, hear and remove the narration that is selected. Both panels are
 * always mounted and each asks the store for its own kind of selection, so at most one of them
 * draws something. Text goes straight to the editor's store with every key and comes back as the
 * field's value. Sound is shared: one player and one set of samples serve both panels, and its
 * errors appear above them.
 */
import { useState } from 'react'
import { Button } from '../../../kit/classic/button.tsx'
import { Badge } from '../../../kit/classic/surface.tsx'
import { lightTheme } from '../../../kit/classic/theme.ts'
import { iconPaths } from '../../../kit/icon.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { speakSample } from '../../../voice/choice/speak-sample.ts'
import { SpokenSamples } from '../../../voice/choice/spoken-samples.ts'
import type { TtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { useVoicePreview } from '../../../voice/preview/use-voice-preview.ts'
import type { VoicePlayer } from '../../../voice/preview/voice-player.ts'
import {
  type CutEditor,
  changeNarration,
  fillCut,
  removeNarration,
  selectedCut,
  selectedNarration,
  selectNeighbour,
  writeCut,
} from './cut-editor.ts'
import type { CutPlayer } from './cut-player.ts'
import styles from './selection-panel.module.css'

interface SelectionPanelProps {
  readonly editor: CutEditor
  readonly player: CutPlayer
  readonly voice: TtsChoice
}

/** What is said before the selected cut, or at the selected moment. */
export function SelectionPanel({ editor, player, voice }: SelectionPanelProps) {
  const desktop = useDesktop()
  const sound = useVoicePreview()
  const problem = useStore(sound.error)
  // Kept for as long as the panel is mounted, so samples outlast a change of selection.
  const [samples] = useState(() => new SpokenSamples(desktop))
  // The id of the cut or narration is the key of the sound, by which the button below knows that
  // it is its own text being played. The speech is asked for inside the function handed to the
  // player, so its failure can show up as the player's error.
  const listen = (id: string, text: string) => sound.playSound(id, () => speakSample(samples, text, voice))
  const listening = { sound, canSpeak: voice.ready, onListen: listen }
  return (
    <>
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      <CutPanel editor={editor} player={player} {...listening} />
      <FreeNarrationPanel editor={editor} {...listening} />
    </>
  )
}

/**
 * What both panels pass on unchanged to their listen button.
 */
interface Listening {
  readonly sound: VoicePlayer
  readonly canSpeak: boolean
  readonly onListen: (id: string, text: string) => Promise<void>
}

function CutPanel({ editor, player, ...listening }: Listening & Pick<SelectionPanelProps, 'editor' | 'player'>) {
  // Null while a free narration or nothing is selected, and the panel then disappears.
  const cut = useStore(editor.store, selectedCut)
  if (!cut) return null
  const { cut_id, user_text, suggested_text, original_text } = cut
  // Decides the badge, the button and whether the proposal shows. Spaces alone count as no
  // narration, so the offer to fill the cut stays.
  const isNarrated = user_text.trim() !== ''
  // Moving on also plays the new cut from its start. At the first or last cut there is no
  // neighbour, and both selection and playback stay as they are.
  const go = (step: -1 | 1) => {
    const next = selectNeighbour(editor, step)
    if (next) player.playFromStart(next)
  }
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <Badge color={isNarrated ? lightTheme.ok : lightTheme.muted}>
          {isNarrated ? '내레이션 추가됨' : '원본만 (내레이션 없음)'}
        </Badge>
        <span>{`${cut.proxy_start_sec.toFixed(1)}s → ${cut.proxy_end_sec.toFixed(1)}s`}</span>
        <ListenButton id={cut_id} text={user_text} {...listening} />
      </header>
      {/* Beside each other: a proposal that comes late doesn't push the field away from under the user's hand. */}
      <div className={styles.lines}>
        <p className={styles.heard}>
          <small>컷에서 들리는 말</small>
          {original_text || '(자막 없음)'}
        </p>
        {suggested_text && !isNarrated && (
          <p className={styles.proposal}>
            <small>AI 추천 한 줄</small>
            {suggested_text}
          </p>
        )}
      </div>
      <label className={styles.field}>
        이 컷 직전에 들어갈 내레이션 텍스트
        <textarea
          rows={2}
          value={user_text}
          placeholder="비워두면 이 컷은 원본 그대로 나가요. 한 줄만 적어도 OK."
          spellCheck={false}
          onChange={(event) => writeCut(editor, cut_id, event.target.value)}
        />
      </label>
      <div className={styles.buttons}>
        {isNarrated ? (
          <Button kind="secondary" size="sm" onClick={() => writeCut(editor, cut_id, '')}>
            내레이션 빼기 (원본만)
          </Button>
        ) : (
          <Button kind="secondary" size="sm" icon={iconPaths.spark} onClick={() => fillCut(editor, cut_id)}>
            AI 추천으로 채우기
          </Button>
        )}
        <span className={styles.space} />
        <Button kind="ghost" size="sm" icon={iconPaths.back} onClick={() => go(-1)}>
          이전 컷
        </Button>
        <Button kind="ghost" size="sm" iconRight={iconPaths.fwd} onClick={() => go(1)}>
          다음 컷
        </Button>
      </div>
    </section>
  )
}

/**
 * The keys on the time field and the text field tie them to one narration. Selecting another
 * mounts them again, which drops a half-typed time and puts the focus into the text; without the
 * key React would reuse the fields and takeFocus, being the same function on each render, would
 * not run again.
 */
function FreeNarrationPanel({ editor, ...listening }: Listening & Pick<SelectionPanelProps, 'editor'>) {
  const narration = useStore(editor.store, selectedNarration)
  if (!narration) return null
  // The duration may be missing or 0, and both are shown as not yet known.
  const { id, user_text, proxy_time_sec, tts_duration_sec } = narration
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <Badge color={lightTheme.accent}>자유 내레이션</Badge>
        <TimeField
          key={id}
          seconds={proxy_time_sec}
          onChange={(at) => changeNarration(editor, id, { proxy_time_sec: at })}
        />
        <span>{tts_duration_sec ? `· 길이 ${tts_duration_sec.toFixed(1)}s` : '· 길이 미정 (생성 시 결정)'}</span>
        <ListenButton id={id} text={user_text} {...listening} />
      </header>
      <label className={styles.field}>
        이 시점에 들어갈 내레이션 텍스트
        <textarea
          key={id}
          rows={2}
          ref={takeFocus}
          value={user_text}
          placeholder="예: 다음 장면이 결정적이에요"
          spellCheck={false}
          onChange={(event) => changeNarration(editor, id, { user_text: event.target.value })}
        />
      </label>
      <div className={styles.buttons}>
        <Button kind="secondary" size="sm" icon={iconPaths.trash} onClick={() => removeNarration(editor, id)}>
          이 내레이션 삭제
        </Button>
        <span className={styles.note}>겹치는 컷의 원본 음성은 자동으로 일시 음소거 됩니다</span>
      </div>
    </section>
  )
}

/** Whoever has just put a narration somewhere wants to write it. */
const takeFocus = (field: HTMLTextAreaElement | null) => field?.focus()

/**
 * The time is in seconds. Changes are reported while typing, not only when the field is left.
 */
interface TimeFieldProps {
  readonly seconds: number
  readonly onChange: (seconds: number) => void
}

/** What is typed stays as it is until the field is left. */
function TimeField({ seconds, onChange }: TimeFieldProps) {
  // Null means that the field shows the stored time. While typing, the raw text wins, as rounding
  // to one decimal with every key would rewrite it under the cursor.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <label className={styles.time}>
      시각
      <input
        type="number"
        min={0}
        step={0.1}
        value={typed ?? seconds.toFixed(1)}
        onBlur={() => setTyped(null)}
        onChange={(event) => {
          const { value, valueAsNumber } = event.target
          setTyped(value)
          // An emptied field gives NaN and changes nothing, so leaving it brings the last time
          // back. Typing -2 stores 0 while the field still shows -2, and 12.34 is stored in full
          // but shown as 12.3 once the field is left.
          if (Number.isFinite(valueAsNumber)) onChange(Math.max(0, valueAsNumber))
        }}
      />
      s
    </label>
  )
}

/**
 * Needs a ready voice and some text other than spaces. It stays enabled while its own sound plays.
 */
function ListenButton({
  id,
  text,
  sound,
  canSpeak,
  onListen,
}: Listening & { readonly id: string; readonly text: string }) {
  // Narrowed to a yes or no for this id, so a button turns to playing only for its own text.
  const isPlaying = useStore(sound.activity, (activity) => activity?.key === id)
  return (
    <Button
      kind="ghost"
      size="sm"
      icon={iconPaths.play}
      disabled={!canSpeak || text.trim() === ''}
      onClick={() => void onListen(id, text)}
    >
      {isPlaying ? '재생 중…' : '들어보기'}
    </Button>
  )
}
