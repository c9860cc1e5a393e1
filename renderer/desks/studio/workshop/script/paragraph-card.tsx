import { classNames } from '../../../../kit/class-names.ts'
import { useFlashText } from '../../../../kit/notices/flash-text.ts'
import { ignoreFailure, useDesktop } from '../../../../kit/service/desktop-context.ts'
import { FailureLine } from '../recording/failure-line.tsx'
import { openRecording } from '../recording/open-recording.ts'
import { editScript, renderStudioLines, type StudioRenderDone } from '../recording/recordings.ts'
import { renderOrder } from '../recording/render-order.ts'
import type { Workshop } from '../use-workshop.ts'
import styles from './paragraph-card.module.css'
import { changeParagraph, type StudioParagraph } from './script.ts'
import type { useParagraphSound } from './use-paragraph-sound.ts'
import type { StarDesk } from './use-star-desk.ts'
import { VoiceSlot } from './voice-slot.tsx'

export interface ParagraphCardProps {
  readonly workshop: Workshop
  readonly paragraph: StudioParagraph
  readonly number: number
  readonly stars: StarDesk
  readonly sound: ReturnType<typeof useParagraphSound>
  readonly onPickVoice: () => void
  /** Absent for the last paragraph that is left. */
  readonly onRemove: (() => void) | null
  readonly onManageKey: (() => void) | null
}

/** For so long what was thrown away can be had back. */
export const undoMs = 8_000

export function ParagraphCard(props: ParagraphCardProps) {
  const { workshop, paragraph, number } = props
  const desktop = useDesktop()
  /** What was cleared a moment ago; belongs to this paragraph, wherever it moves. */
  const [cleared, undo] = useFlashText()
  const { tab, entry, render, done, failed, isEngineMissing } = workshop
  const { id, text } = paragraph
  const length = text.trim().length
  const limit = entry?.chunk_chars ?? null
  const isOver = limit !== null && length > limit
  const isRendering = render?.tab.id === tab.id && render.paragraph === id
  const setText = (changed: string) => editScript(tab.id, changeParagraph(id, { text: changed }))
  return (
    <li className={styles.card}>
      <VoiceSlot {...props} />
      <div className={styles.writing}>
        <textarea
          className={classNames(styles.text, isOver && styles.over)}
          rows={3}
          value={text}
          aria-label={`단락 ${number} 대본`}
          aria-invalid={isOver}
          placeholder="대본을 입력하세요. 단락마다 성우를 다르게 정할 수 있어요."
          spellCheck={false}
          onChange={(event) => {
            // What is typed now must not be replaced by what was there before.
            undo.clear()
            setText(event.target.value)
          }}
        />
        <span
          className={classNames(
            styles.count,
            limit !== null && length > limit * 0.9 && styles.near,
            isOver && styles.beyond,
          )}
          title={limit === null ? undefined : `${tab.label}는 한 번에 ${limit}자까지 읽어요`}
        >
          {limit === null ? `${length}자` : `${length} / ${limit}자`}
        </span>
      </div>
      <div className={styles.actions}>
        {cleared === null ? (
          <button
            type="button"
            className={styles.quiet}
            disabled={text === ''}
            title={text === '' ? '지울 글이 없어요' : '이 칸의 대본을 지워요 — 몇 초 안에 되돌릴 수 있어요'}
            onClick={() => {
              undo.flash(text, undoMs)
              setText('')
            }}
          >
            🧹 글 지우기
          </button>
        ) : (
          <button
            type="button"
            className={styles.quiet}
            title="방금 지운 대본을 되살려요"
            onClick={() => {
              undo.clear()
              setText(cleared)
            }}
          >
            ↩ 되돌리기
          </button>
        )}
        {done?.paragraph === id && (
          <span className={styles.result} role="status" title={resultDetails(done)}>
            {resultText(done)}
            <button
              type="button"
              className={styles.quiet}
              title={done.first ?? done.dir}
              onClick={() => ignoreFailure(openRecording(desktop, done))}
            >
              📂 폴더 열기
            </button>
          </span>
        )}
        <button
          type="button"
          className={styles.make}
          disabled={render !== null || length === 0 || isEngineMissing || workshop.awaitsVoice(paragraph)}
          title={
            length === 0
              ? '이 단락에 대본을 넣어 주세요'
              : '이 단락 하나만 음성 파일로 만들어요 — 자막은 아래 「만들어서 받기」로'
          }
          onClick={() =>
            void renderStudioLines(
              desktop,
              renderOrder(workshop, { paragraph: id, label: `단락${number}`, audio: true, srt: false }),
            )
          }
        >
          {isRendering ? '녹음 중…' : '음성 만들기'}
        </button>
      </div>
      {isOver && <p className={styles.tooLong}>{`${limit}자를 넘었어요 — 단락을 나눠 주세요.`}</p>}
      {failed?.paragraph === id && <FailureLine error={failed.error} onManageKey={props.onManageKey} />}
    </li>
  )
}

function resultText({ audio, srt, srtError }: StudioRenderDone): string {
  if (srtError) return audio ? '⚠ 음성만 저장(자막 실패)' : '⚠ 자막을 못 만들었어요'
  if (srt) return audio ? '✓ 자막까지 저장' : '✓ 자막 저장'
  return '✓ 저장했어요'
}

function resultDetails({ srtError, usage, cached }: StudioRenderDone): string {
  return [srtError, usage, cached > 0 && '저장해 둔 걸 다시 썼어요 — 돈이 다시 나가지 않았어요']
    .filter(Boolean)
    .join('\n')
}
