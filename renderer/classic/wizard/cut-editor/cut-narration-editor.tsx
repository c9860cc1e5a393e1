/*
 * Draws the editor for an analysed work and ties its lifetime to the page: opening it creates the
 * editor state and the player, starts saving and asks for proposals, and leaving it ends both. The
 * parts below share that one editor object and follow its store, so an edit in one shows in the
 * others. Voice settings live here and not in the editor, and join the edits only when the files
 * are made.
 */
import { useEffect, useState } from 'react'
import { Button } from '../../../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { type ChosenVoice, useTtsChoice } from '../../../voice/choice/use-tts-choice.ts'
import { finalizeCuts } from '../engine/cut-run.ts'
import { showWork } from '../engine/wizard-context.ts'
import type { ProduceState } from '../engine/wizard-record.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { WorkSaveMark } from '../work-save-mark.tsx'
import styles from './cut-editor.module.css'
import {
  type CutEditor,
  clearAllCuts,
  currentShort,
  fillAllCuts,
  keepSaving,
  openCutEditor,
  proposeLines,
  showShort,
} from './cut-editor.ts'
import { CutPlayer } from './cut-player.ts'
import { PreviewCard } from './preview-card.tsx'
import { SelectionPanel } from './selection-panel.tsx'
import { StoryboardTable } from './storyboard-table.tsx'
import { TimelineCard } from './timeline-card.tsx'
import { VoiceCard } from './voice-card.tsx'

/** Where the user goes through the proposed cuts and adds what a voice says between them. */
export default function CutNarrationEditor() {
  const produce = useWizardRecord((record) => record.produce)
  // The key mounts a fresh editor for another analysis. With the same analysis the open one stays,
  // and a later change of produce doesn't overwrite what the user is editing.
  return produce.kind === 'analyzed' && <OpenEditor key={produce.analysis.analysis_id} produce={produce} />
}

/**
 * Shown while no provider is listed and the user hasn't chosen yet.
 */
const firstVoice: ChosenVoice = { provider: 'google', voice: 'Kore' }

function OpenEditor({ produce }: { readonly produce: Extract<ProduceState, { kind: 'analyzed' }> }) {
  const { wizard, settingsOpen } = useWizardRoom()
  // Trimmed here, so a key of spaces counts as none and spaces around a key don't start the
  // proposals again.
  const geminiKey = useWizardRecord((record) => record.geminiKey).trim()
  // The initial function runs once per mount, so the edits are read from produce at that time
  // only.
  const [editor] = useState(() => openCutEditor(wizard, produce))
  const [player] = useState(() => new CutPlayer())
  const [showsStoryboard, setShowsStoryboard] = useState(false)
  const [chosen, setChosen] = useState<ChosenVoice | null>(null)
  const [isVoiced, setIsVoiced] = useState(true)
  const listed = useTtsChoice({ chosen, geminiKey, settingsOpen })
  // Without providers the listed choice can't stand for a voice, so the user's or the first one is
  // laid over it. Whether it is ready still comes from the list.
  const voice = listed.providers.length > 0 ? listed : { ...listed, ...(chosen ?? firstVoice) }
  // The returned function is the effect's cleanup, so leaving the page writes the last change.
  useEffect(() => keepSaving(editor), [editor])
  // Another key ends the running round and begins a new one, which passes over shorts that already
  // have all their proposals.
  useEffect(() => proposeLines(editor, geminiKey), [editor, geminiKey])

  // Reads the shorts at the moment of the click and not from a render. Speech is made only when it
  // is switched on and the voice is ready; a switch left on without a ready voice gives files
  // without speech.
  const finish = () =>
    finalizeCuts(
      wizard,
      { shorts: editor.store.get().shorts },
      {
        generateTts: isVoiced && voice.ready,
        ttsProvider: voice.provider,
        ttsVoice: voice.voice,
        ttsApiKey: voice.apiKey,
      },
    )

  return (
    <section className={styles.editor}>
      <WorkSaveMark />
      <div className={styles.tabs}>
        <button type="button" aria-pressed={!showsStoryboard} onClick={() => setShowsStoryboard(false)}>
          편집
        </button>
        <button type="button" aria-pressed={showsStoryboard} onClick={() => setShowsStoryboard(true)}>
          스토리보드
        </button>
      </div>
      <ShortTabs editor={editor} />
      {showsStoryboard ? (
        <Storyboard editor={editor} />
      ) : (
        <>
          <Introduction editor={editor} />
          <div className={styles.desk}>
            <PreviewCard editor={editor} player={player} />
            <div className={styles.tools}>
              <TimelineCard editor={editor} />
              <SelectionPanel editor={editor} player={player} voice={voice} />
              <p className={styles.bulk}>
                일괄 적용:
                <Button kind="secondary" size="sm" onClick={() => void fillAllCuts(editor)}>
                  모든 컷에 AI 추천 내레이션
                </Button>
                <Button kind="ghost" size="sm" onClick={() => void clearAllCuts(editor)}>
                  모두 비우기 (원본만)
                </Button>
              </p>
              <VoiceCard
                voice={voice}
                isOn={isVoiced && voice.ready}
                onSwitch={setIsVoiced}
                onChoose={(next) => setChosen(next)}
              />
            </div>
          </div>
        </>
      )}
      <footer className={styles.footer}>
        <Button kind="secondary" onClick={() => showWork(wizard, wizard.store.get().produce, { step: 1 })}>
          취소
        </Button>
        <Button kind="accent" onClick={() => void finish()}>
          CapCut 파일 만들기
        </Button>
      </footer>
    </section>
  )
}

/**
 * Follows the current short, so the tabs above switch the table as well. Without a short it draws
 * nothing.
 */
function Storyboard({ editor }: { readonly editor: CutEditor }) {
  const short = useStore(editor.store, currentShort)
  return short && <StoryboardTable short={short} title={titleOf(editor, short.shortIndex)} />
}

/**
 * Only mode B looks for a title. In mode A, and where the short has none, the result is an empty
 * string.
 */
const titleOf = ({ analysis }: CutEditor, shortIndex: number): string =>
  (analysis.mode === 'B' && analysis.shorts.find(({ short_index }) => short_index === shortIndex)?.title) || ''

/**
 * Tabs come from the analysis, whose shorts the editor's list was built from; a click passes the
 * place in the row and not the short_index. A single short needs no tabs.
 */
function ShortTabs({ editor }: { readonly editor: CutEditor }) {
  const current = useStore(editor.store, (record) => record.current)
  const { shorts } = editor.analysis
  if (shorts.length < 2) return null
  return (
    <div className={styles.shorts}>
      {shorts.map(({ short_index, title }, place) => (
        <button
          key={short_index}
          type="button"
          aria-pressed={place === current}
          onClick={() => showShort(editor, place)}
        >
          {`#${place + 1} ${title || '쇼츠'}`}
        </button>
      ))}
    </div>
  )
}

/**
 * The counts cover all shorts, not just the one on screen, while the mark for running proposals
 * appears only when they are for the short being looked at.
 */
function Introduction({ editor }: { readonly editor: CutEditor }) {
  const { shorts, proposing, current, notice } = useStore(editor.store)
  const cuts = shorts.flatMap(({ subtitles }) => subtitles)
  // Text of only spaces doesn't count as narration, just as in the panel where it is typed.
  const narrated = cuts.filter(({ user_text }) => user_text.trim() !== '').length
  // Free narrations are counted even while their text is still empty, since each one was put there
  // on purpose.
  const free = shorts.reduce((count, { freeNarrations }) => count + freeNarrations.length, 0)
  return (
    <header className={styles.introduction}>
      <PageTitle>내레이션 추가하기</PageTitle>
      <Paragraph>
        모든 컷은 기본적으로 <b>원본 영상 그대로</b> 재생돼요. 컷과 컷 사이에 AI 음성 해설(내레이션)을 끼워 넣고 싶은
        곳만 골라서 입력하세요. 입력한 컷은 시작 직전에 무음 영상 위로 내레이션이 깔립니다.
      </Paragraph>
      <p className={styles.count}>
        <span>
          {`전체 ${cuts.length}개 컷 중 ${narrated}개에 내레이션 추가됨`}
          {free > 0 && ` · 자유 내레이션 ${free}개`}
          {narrated + free === 0 && <small> · 추가 안 해도 OK (원본 그대로 나가요)</small>}
        </span>
        {proposing === current && <em>AI 추천 중…</em>}
      </p>
      {notice && (
        <p className={styles.notice} role="alert">
          {notice}
        </p>
      )}
    </header>
  )
}
