import { type ReactNode, useEffect, useMemo } from 'react'
import { GreenButton } from '../../../kit/classic/green-button.tsx'
import { copyText } from '../../../kit/clipboard.ts'
import { iconPaths } from '../../../kit/icon.tsx'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { Spinner } from '../../../kit/progress.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { indexTimecode } from '../../../production/timecodes.ts'
import { ErrorNote } from '../error-note.tsx'
import { WizardNarrationPanel } from '../narration/wizard-narration-panel.tsx'
import { changeNarration, toggleSourceKind } from './composed-script.ts'
import { arm, type Composition, clearLines, confirmScript, edit, keepVoice, writeScripts } from './composition.ts'
import { FinalScriptColumn } from './final-script-column.tsx'
import { FoundOriginalList } from './found-original-list.tsx'
import styles from './script-composer.module.css'
import { AddAllButton, SourceBox } from './source-box.tsx'
import { referenceBox, variantBox } from './source-boxes.ts'
import { VariantScroller } from './variant-scroller.tsx'

const copiedMark = '복사됨 ✓'
const copiedMs = 1_500

interface ComposerPartProps {
  readonly composition: Composition
}

/** The reference, proposed scripts and the final one beside each other; lines go from left to right. */
export function ScriptComposer({ composition }: ComposerPartProps) {
  const { original, record, script } = composition
  const error = useStore(record.proposals, (current) => current.error)
  const scripts = useStore(script, (current) => current.scripts)
  return (
    <div className={styles.composer}>
      <FoundOriginalList original={original} />
      {error && <ErrorNote>{error}</ErrorNote>}
      {scripts?.variants.length === 0 && <RawScriptNotice raw={scripts.raw} />}
      <ReplaceBanner composition={composition} />
      <div className={styles.scroller}>
        <div className={styles.columns}>
          <ReferenceColumn composition={composition} />
          <VariantsColumn composition={composition} />
          <FinalColumn composition={composition} />
        </div>
      </div>
      {scripts && scripts.titles.length > 0 && <TitleSuggestions titles={scripts.titles} />}
      <Narration composition={composition} />
      <ConfirmButton composition={composition} />
    </div>
  )
}

function Narration({ composition }: ComposerPartProps) {
  const lines = useStore(composition.script, (current) => current.lines)
  const settings = useStore(composition.script, ({ narration }) => narration)
  return (
    <WizardNarrationPanel
      naLines={lines.filter(({ kind }) => kind === 'na')}
      settings={settings}
      samples={composition.samples}
      onChange={(changes) => edit(composition, changeNarration(changes))}
      onVoice={(voice) => keepVoice(composition, voice)}
    />
  )
}

function ConfirmButton({ composition }: ComposerPartProps) {
  const isEmpty = useStore(composition.script, ({ lines }) => lines.length === 0)
  return (
    <GreenButton
      kind="accent"
      size="lg"
      style={{ justifySelf: 'end', width: 380, maxWidth: '100%' }}
      disabled={isEmpty}
      {...(isEmpty && { title: '왼쪽에서 줄을 클릭해 담은 뒤 눌러 주세요' })}
      onClick={() => confirmScript(composition)}
    >
      확정
    </GreenButton>
  )
}

interface ColumnHeadProps {
  readonly number: number
  readonly title?: string
  readonly children?: ReactNode
}

function ColumnHead({ number, title, children }: ColumnHeadProps) {
  return (
    <header className={styles.head}>
      <ColumnNumber>{number}</ColumnNumber>
      {title && <h2>{title}</h2>}
      {children}
    </header>
  )
}

const ColumnNumber = ({ children }: { readonly children: number }) => <span className={styles.number}>{children}</span>

function ReferenceColumn({ composition }: ComposerPartProps) {
  const { remake, script } = composition
  const sourceKinds = useStore(script, (current) => current.sourceKinds)
  const box = useMemo(() => referenceBox(remake.extract, sourceKinds), [remake, sourceKinds])
  return (
    <section className={styles.column}>
      <ColumnHead number={1} title="레퍼런스 대본" />
      <AddAllButton box={box} composition={composition} />
      <SourceBox
        box={box}
        composition={composition}
        accent
        {...(sourceKinds.length > 0 && {
          onToggleKind: (index: number) => edit(composition, toggleSourceKind(index)),
        })}
      />
    </section>
  )
}

function VariantsColumn({ composition }: ComposerPartProps) {
  const { remake, script, record } = composition
  const scripts = useStore(script, (current) => current.scripts)
  const isWriting = useStore(record.proposals, (current) => current.isWriting)
  const boxes = useMemo(
    () => scripts?.variants.map((variant) => variantBox(remake.extract.title, variant)) ?? [],
    [remake, scripts],
  )
  return (
    <section className={styles.column}>
      <ColumnHead number={2}>
        <GreenButton kind="accent" size="sm" disabled={isWriting} onClick={() => void writeScripts(composition)}>
          {isWriting ? (
            <>
              <Spinner small /> 대본 생성 중… (조금 걸려요)
            </>
          ) : (
            '나레이션 대사 선택 후 대본 생성하기'
          )}
        </GreenButton>
      </ColumnHead>
      {boxes.length > 0 ? (
        <VariantScroller>
          {boxes.map((box, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a proposed script is its place among them
            <div key={index} className={styles.variant}>
              <AddAllButton box={box} composition={composition} />
              <SourceBox box={box} composition={composition} />
            </div>
          ))}
        </VariantScroller>
      ) : (
        <p className={styles.placeholder}>
          {isWriting ? (
            '추천 대본을 생성하는 중이에요…'
          ) : (
            <>
              ‘나레이션 대사 선택 후 대본 생성하기’를 누르면
              <br />
              추천 대본 5개가 여기에 나타나요
            </>
          )}
        </p>
      )}
    </section>
  )
}

function FinalColumn({ composition }: ComposerPartProps) {
  const lines = useStore(composition.script, (current) => current.lines)
  const [copied, mark] = useFlashText()
  const copy = async () => {
    const rows = lines.map(({ text }, index) => `[${indexTimecode(index)}] ${text}`)
    if (await copyText(rows.join('\n'))) mark.flash(copiedMark, copiedMs)
  }
  return (
    <section className={styles.column}>
      <ColumnHead number={3} title="최종 대본">
        {lines.length > 0 && (
          <>
            <GreenButton kind="ghost" size="sm" onClick={() => void copy()}>
              {copied ?? '복사'}
            </GreenButton>
            <GreenButton kind="ghost" size="sm" onClick={() => void clearLines(composition)}>
              비우기
            </GreenButton>
          </>
        )}
      </ColumnHead>
      <FinalScriptColumn composition={composition} />
    </section>
  )
}

/** The next line that is clicked takes the armed one's place. */
function ReplaceBanner({ composition }: ComposerPartProps) {
  const isArmed = useStore(composition.view, ({ armed }) => armed !== null)
  useEffect(() => {
    if (!isArmed) return undefined
    const onKey = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') arm(composition, null)
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [isArmed, composition])
  if (!isArmed) return null
  return (
    <p className={styles.banner} role="status">
      <span>🔁 교체 모드 — 왼쪽·가운데에서 줄을 클릭하면 선택한 줄이 교체돼요.</span>
      <GreenButton kind="secondary" size="sm" onClick={() => arm(composition, null)}>
        취소 (Esc)
      </GreenButton>
    </p>
  )
}

function RawScriptNotice({ raw }: { readonly raw: string }) {
  return (
    <section className={styles.notice}>
      <header className={styles.head}>
        <p>추천 대본 자동 분리에 실패했어요 — 모델 원문 (이 내용을 개발자에게 전달해주세요)</p>
        <GreenButton kind="secondary" size="sm" icon={iconPaths.copy} onClick={() => void copyText(raw)}>
          복사
        </GreenButton>
      </header>
      <pre className={styles.raw}>{raw}</pre>
    </section>
  )
}

function TitleSuggestions({ titles }: { readonly titles: readonly string[] }) {
  const [copied, mark] = useFlashText()
  const copy = async (title: string) => {
    if (await copyText(title)) mark.flash(title, copiedMs)
  }
  return (
    <section className={styles.titles}>
      <h2>제목 추천 (클릭하면 복사)</h2>
      {titles.map((title, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two proposals may be alike
        <button key={index} type="button" onClick={() => void copy(title)}>
          {`• ${title}`}
          {copied === title && <small>{copiedMark}</small>}
        </button>
      ))}
    </section>
  )
}
