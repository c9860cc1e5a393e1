import { type DragEvent, useEffect, useRef, useState } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { AutoGrowTextarea } from '../../../kit/fields/auto-grow-textarea.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { trimZeroHour } from '../../../production/timecodes.ts'
import {
  clearScreenTexts,
  editScreenText,
  editTopText,
  removeScreenText,
} from '../../../script-workspace/draft/text-edits.ts'
import { composerDragPayload } from './composer-drag.ts'
import { type Composition, dropAt, dropOn, edit, putElsewhere } from './composition.ts'
import { FinalLineRow } from './final-line-row.tsx'
import styles from './final-script-column.module.css'
import { LiftGhost } from './lift-ghost.tsx'
import { LineLift, measureRows } from './line-lift.ts'
import parts from './line-parts.module.css'
import { type DropPlace, dropPlace, rowShift } from './row-places.ts'

interface FinalScriptColumnProps {
  readonly composition: Composition
}

/** The script that the video will have: filled from the left, put in order by its handles. */
export function FinalScriptColumn({ composition }: FinalScriptColumnProps) {
  const lines = useStore(composition.script, (current) => current.lines)
  const armed = useStore(composition.view, (current) => current.armed)
  const justAdded = useStore(composition.view, (current) => current.justAdded)
  const list = useRef<HTMLOListElement>(null)
  const [over, setOver] = useState<DropPlace | null>(null)
  const [lift] = useState(() => new LineLift((from, place) => putElsewhere(composition, from, place)))
  const lifted = useStore(lift.lifted)
  const place = useStore(lift.place)
  useEffect(() => {
    const end = () => setOver(null)
    window.addEventListener('dragend', end)
    return () => window.removeEventListener('dragend', end)
  }, [])

  const placeOf = ({ clientY }: DragEvent): DropPlace | null => {
    if (!composerDragPayload.get() || !list.current) return null
    const { rows, toRows } = measureRows(list.current)
    return dropPlace(rows, toRows(clientY))
  }
  const hover = (event: DragEvent) => {
    const place = placeOf(event)
    // Files and texts from elsewhere are nobody's here.
    if (!place) return
    event.preventDefault()
    setOver((known) => (known?.kind === place.kind && known.index === place.index ? known : place))
  }
  const drop = (event: DragEvent) => {
    const place = placeOf(event)
    setOver(null)
    if (!place) return
    event.preventDefault()
    const replaced = place.kind === 'replace' ? lines[place.index] : undefined
    if (replaced) dropOn(composition, replaced.id)
    else dropAt(composition, place.index)
  }
  const leave = ({ currentTarget, relatedTarget }: DragEvent) => {
    if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(null)
  }
  const insertAt = over?.kind === 'insert' ? over.index : null
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: lines can be added and moved by keyboard as well
    <div className={classNames(styles.column, over && styles.over)} onDragLeave={leave}>
      <ScriptHead composition={composition} />
      <ol ref={list} className={styles.list} onDragOver={hover} onDrop={drop}>
        {lines.map((line, index) => (
          <FinalLineRow
            key={line.id}
            composition={composition}
            line={line}
            index={index}
            isArmed={line.id === armed}
            isNew={line.id === justAdded}
            isReplaced={over?.kind === 'replace' && over.index === index}
            isLifted={lifted?.from === index}
            shift={lifted && place !== null ? rowShift(index, lifted.from, place) * lifted.height : 0}
            hasDropBefore={insertAt === index}
            hasDropAfter={insertAt === lines.length && index === lines.length - 1}
            lift={lift}
          />
        ))}
      </ol>
      {lines.length === 0 && over && <p className={styles.hint}>여기에 놓으면 담겨요</p>}
      <ScreenTexts composition={composition} />
      <LiftGhost lift={lift} />
    </div>
  )
}

function ScriptHead({ composition }: FinalScriptColumnProps) {
  const { title } = composition.remake.extract
  const topText = useStore(composition.script, (current) => current.topText)
  return (
    <header className={styles.head}>
      <p title={title}>
        <small>제목 </small>
        {title}
      </p>
      <label>
        <small>상단문구</small>
        <input
          value={topText}
          spellCheck={false}
          onChange={(event) => edit(composition, editTopText(event.target.value))}
        />
        {topText && (
          <button
            type="button"
            className={parts.remove}
            title="비우기"
            onClick={() => edit(composition, editTopText(''))}
          >
            ×
          </button>
        )}
      </label>
    </header>
  )
}

function ScreenTexts({ composition }: FinalScriptColumnProps) {
  const texts = useStore(composition.script, (current) => current.screenTexts)
  if (texts.length === 0) return null
  return (
    <section className={styles.screen}>
      <header>
        <h3>화면 텍스트</h3>
        <span>{`${texts.length}개 · 타임코드 위치`}</span>
        <button type="button" onClick={() => edit(composition, clearScreenTexts)}>
          비우기
        </button>
      </header>
      {texts.map(({ timecode, kind, text }) => (
        <div key={timecode} className={styles.entry}>
          <span className={parts.stamp}>{trimZeroHour(timecode)}</span>
          {kind && <b className={parts.screenKind}>{`[${kind}]`}</b>}
          <AutoGrowTextarea
            label={`${trimZeroHour(timecode)} 화면 텍스트`}
            value={text}
            onChange={(typed) => edit(composition, editScreenText(timecode, typed))}
          />
          <button
            type="button"
            className={parts.remove}
            title="삭제"
            onClick={() => edit(composition, removeScreenText(timecode))}
          >
            ×
          </button>
        </div>
      ))}
    </section>
  )
}
