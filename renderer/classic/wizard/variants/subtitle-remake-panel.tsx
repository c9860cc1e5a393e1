/*
 * Sets a script beside its rewritten and translated forms, with buttons to generate and copy them.
 * The texts live in a store looked up by analysis, outside the component, so they outlast it.
 * Typing in the middle column patches that store, and the generate buttons start an order whose
 * answer lands in the same place, from which all three columns are redrawn. Translation becomes
 * available once some rewritten text exists.
 */
import { type ReactNode, useState } from 'react'
import type { RemakeSegment, RetellingRequest } from '../../../../common/production/remake-variants.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { copyText } from '../../../kit/clipboard.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { useStore } from '../../../kit/use-store.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { retellSubtitles, subtitleRemakeOf } from './subtitle-remake.ts'
import styles from './subtitle-remake-panel.module.css'

/**
 * Names one of a segment's texts, so that the same helpers can serve all three columns.
 */
type Field = keyof RemakeSegment

/**
 * How long the note about a finished copy is asked to stay, in milliseconds.
 */
const copiedMs = 1_100
const isPresent = (text: string) => text.trim() !== ''

interface SubtitleRemakePanelProps {
  readonly analysisId: string
  readonly segments: readonly RemakeSegment[]
}

/** The short's script, told anew and in Japanese. What is made here is only to be copied. */
export function SubtitleRemakePanel({ analysisId, segments: given }: SubtitleRemakePanelProps) {
  const { wizard } = useWizardRoom()
  // Trimmed, so a key made of spaces disables the generate buttons just as an empty one does.
  const geminiKey = useWizardRecord((record) => record.geminiKey).trim()
  // Looked up once per mount and held from then on. The given segments matter only if nothing is
  // known or kept for this analysis.
  const [remake] = useState(() => subtitleRemakeOf(analysisId, given))
  const { segments, running, problem } = useStore(remake)
  const [copied, flash] = useFlashText()
  // One filled segment is enough: '', ' ' and 'a' count as having the field. This opens the
  // translation and turns the wording of a generate button from first to again.
  const has = (field: Field) => segments.some((segment) => isPresent(segment[field]))
  // Either stage under way disables both generate buttons, since they work on the same texts, but
  // only the one that is running says so.
  const generateButton = (stage: RetellingRequest['stage'], field: Field, first: string, isReady: boolean) => (
    <Button
      kind="secondary"
      size="sm"
      disabled={running !== null || !geminiKey || !isReady}
      onClick={() => void retellSubtitles(wizard, analysisId, remake, stage)}
    >
      {running === stage ? '생성 중…' : has(field) ? '다시생성' : first}
    </Button>
  )
  const copyButton = (field: Field, word: string) => (
    <Button
      kind="ghost"
      size="sm"
      label={`${word} 복사`}
      onClick={async () => {
        // Blank texts are dropped, so there may be fewer lines than segments: 'a', '' and 'b' are
        // copied as two lines.
        const texts = segments.map((segment) => segment[field]).filter(isPresent)
        // The note appears only after copyText has reported success.
        if (await copyText(texts.join('\n'))) flash.flash(`✓ ${word} 복사됨`, copiedMs)
      }}
    >
      복사
    </Button>
  )
  // While no segment has the field, the hint fills the whole column. From the first text on, each
  // segment keeps its own row and a blank one shows a dash, so the places still match those of the
  // script.
  const readOnly = (field: Field, hint: string) =>
    has(field) ? (
      segments.map((segment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a segment is its place in the script
        <p key={index}>{isPresent(segment[field]) ? segment[field] : <span className={styles.muted}>—</span>}</p>
      ))
    ) : (
      <p className={styles.muted}>{hint}</p>
    )

  // Editing goes through with(), which copies the array and leaves the old one as it was. Both
  // sides of the store rely on this: saving notices a new array by identity, and a running order
  // compares against the texts it was sent with.
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <h2>
          {`자막 리메이크 · 구간 ${segments.length}개`} <small>(원본 → 변형 → 일본어 번역)</small>
        </h2>
        <span role="status">{copied}</span>
        {problem && <span className={styles.problem} role="alert">{`⚠ ${problem}`}</span>}
      </header>
      <div className={styles.columns}>
        <Column title="레퍼런스 대본" buttons={copyButton('original', '원본')}>
          {readOnly('original', '—')}
        </Column>
        <span aria-hidden="true">→</span>
        <Column
          title="변형 대본"
          buttons={
            <>
              {generateButton('rewrite', 'rewritten', '변형 생성', true)}
              {copyButton('rewritten', '변형')}
            </>
          }
        >
          {segments.map((segment, index) => (
            <input
              // biome-ignore lint/suspicious/noArrayIndexKey: a segment is its place in the script
              key={index}
              value={segment.rewritten}
              placeholder="—"
              aria-label={`변형 대본 ${index + 1}`}
              spellCheck={false}
              onChange={(event) =>
                patchStore(remake, { segments: segments.with(index, { ...segment, rewritten: event.target.value }) })
              }
            />
          ))}
        </Column>
        <span aria-hidden="true">→</span>
        <Column
          title="번역 (일본어)"
          buttons={
            <>
              {generateButton('translate', 'translated', '일본어 번역 생성', has('rewritten'))}
              {copyButton('translated', '번역')}
            </>
          }
        >
          {readOnly('translated', '‘일본어 번역 생성’을 누르면 변형 대본을 일본어로 번역합니다.')}
        </Column>
      </div>
    </section>
  )
}

interface ColumnProps {
  readonly title: string
  readonly buttons: ReactNode
  readonly children: ReactNode
}

function Column({ title, buttons, children }: ColumnProps) {
  return (
    <section className={styles.column}>
      <header>
        <h3>{title}</h3>
        {buttons}
      </header>
      <div className={styles.body}>{children}</div>
    </section>
  )
}
