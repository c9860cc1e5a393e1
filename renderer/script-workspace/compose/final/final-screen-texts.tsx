/*
 * Lists the draft's screen texts below the slots and lets them be edited, removed singly or
 * cleared together. The timecode is the identity of an entry throughout: it is the React key, the
 * argument of the edits and the data-st value by which ColumnScrolling finds the entry to show.
 * Two entries with the same timecode would therefore collide. The entries carry no data-zr, so
 * they take no part in the row alignment between the columns.
 */
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { AutoGrowTextarea } from '../../../kit/fields/auto-grow-textarea.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { trimZeroHour } from '../../../production/timecodes.ts'
import { clearScreenTexts, editScreenText, removeScreenText } from '../../draft/text-edits.ts'
import { useScriptSession } from '../../script-session.ts'
import parts from '../line-parts.module.css'
import styles from '../screen-texts.module.css'

/** The texts that will stand in the picture, one for each time. */
export function FinalScreenTexts() {
  const { draft, view } = useScriptSession()
  const texts = useStore(draft, ({ screenTexts }) => screenTexts)
  // Holds the timecodes that have just landed, so several entries can be marked at the same time.
  const landed = useStore(view, (current) => current.landed?.screenTexts)
  // Must stay below the hooks, which have to run in the same order on each render, with or without
  // texts.
  if (texts.length === 0) return null
  return (
    <section className={styles.section}>
      <header className={styles.head}>
        <h4 className={styles.title}>{`화면 텍스트 ${texts.length}개 · 타임코드 위치`}</h4>
        <Button look="tiny" onClick={() => draft.edit(clearScreenTexts)}>
          비우기
        </Button>
      </header>
      {texts.map(({ timecode, text }) => (
        <div
          key={timecode}
          data-st={timecode}
          className={classNames(styles.entry, landed?.includes(timecode) && parts.landed)}
        >
          <span className={parts.stamp}>{trimZeroHour(timecode)}</span>
          <AutoGrowTextarea
            label={`${trimZeroHour(timecode)} 화면 텍스트`}
            value={text}
            onChange={(typed) => draft.type(editScreenText(timecode, typed))}
          />
          <button
            type="button"
            className={parts.remove}
            title="빼기"
            onClick={() => draft.edit(removeScreenText(timecode))}
          >
            ✕
          </button>
        </div>
      ))}
    </section>
  )
}
