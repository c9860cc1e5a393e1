import { memo } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { GreenButton } from '../../../kit/classic/green-button.tsx'
import { iconPaths } from '../../../kit/icon.tsx'
import { lineKindNames } from '../../../production/script-lines.ts'
import { trimZeroHour } from '../../../production/timecodes.ts'
import { addScreenTexts, takeTopText } from '../../../script-workspace/draft/text-edits.ts'
import { composerDragPayload } from './composer-drag.ts'
import { addAll, addLine, type Composition, edit } from './composition.ts'
import parts from './line-parts.module.css'
import styles from './source-box.module.css'
import type { SourceBoxContent } from './source-boxes.ts'

interface SourceBoxProps {
  readonly box: SourceBoxContent
  readonly composition: Composition
  readonly accent?: boolean
  /** Where the user says which lines are narration. */
  readonly onToggleKind?: (index: number) => void
}

/** A script whose lines, top text and screen texts can be taken into the final one. */
export const SourceBox = memo(function SourceBox({ box, composition, accent, onToggleKind }: SourceBoxProps) {
  const { title, topText, lines, screenTexts } = box
  return (
    <div className={classNames(styles.box, accent && styles.accent)}>
      <header className={styles.head}>
        <p className={styles.title} title={title}>
          <small>제목 </small>
          {title}
        </p>
        {topText && (
          <button
            type="button"
            title="클릭하면 최종 대본 상단문구로 선택돼요"
            onClick={() => edit(composition, takeTopText(topText))}
          >
            <small>상단문구 </small>
            {topText}
          </button>
        )}
      </header>
      {lines.length === 0 && <p className={styles.empty}>(내용 없음)</p>}
      <ol>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines stay where they are
          <li key={index}>
            <button
              type="button"
              draggable
              className={styles.line}
              title="클릭하면 최종 대본에 담겨요"
              onClick={() => addLine(composition, line)}
              onDragStart={() => composerDragPayload.set(line)}
              onDragEnd={composerDragPayload.reset}
            >
              <span className={parts.stamp}>{trimZeroHour(line.timecode)}</span>
              {line.text}
            </button>
            {line.kind &&
              (onToggleKind ? (
                <button
                  type="button"
                  className={parts.kind}
                  data-kind={line.kind}
                  title="클릭하면 자막 ↔ 나레이션(NA) 전환"
                  onClick={() => onToggleKind(index)}
                >
                  {lineKindNames[line.kind]}
                </button>
              ) : (
                <span className={parts.kind} data-kind={line.kind}>
                  {lineKindNames[line.kind]}
                </span>
              ))}
          </li>
        ))}
      </ol>
      {screenTexts.length > 0 && (
        <section className={styles.screen}>
          <h3>화면 텍스트</h3>
          {screenTexts.map((entry, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the texts stay where they are
              key={index}
              type="button"
              className={styles.line}
              title="클릭하면 최종 대본의 화면 텍스트에 담겨요(같은 시각이면 덮어씀)"
              onClick={() => edit(composition, addScreenTexts([entry]))}
            >
              <span className={parts.stamp}>{trimZeroHour(entry.timecode)}</span>
              {entry.kind && <b className={parts.screenKind}>{`[${entry.kind}] `}</b>}
              {entry.text}
            </button>
          ))}
        </section>
      )}
    </div>
  )
})

export function AddAllButton({ box, composition }: Pick<SourceBoxProps, 'box' | 'composition'>) {
  return (
    <GreenButton
      kind="secondary"
      size="sm"
      icon={iconPaths.add}
      disabled={box.lines.length === 0}
      title="이 박스 전체(대본·화면텍스트·상단문구)를 최종 대본에 한 번에 담기"
      onClick={() => addAll(composition, box)}
    >
      전부 담기
    </GreenButton>
  )
}
