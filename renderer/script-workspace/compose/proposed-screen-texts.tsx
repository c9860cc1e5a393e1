/*
 * Lists the screen texts of a script as buttons and hands the clicked one to takeScreenText. Both
 * the reference column and the variant lines use it, the latter also while a script is still being
 * written, when the buttons are disabled and lose their hint.
 */
import type { ScreenText } from '../../../common/production/remake-script.ts'
import { trimZeroHour } from '../../production/timecodes.ts'
import { takeScreenText } from '../script-actions.ts'
import { useScriptSession } from '../script-session.ts'
import parts from './line-parts.module.css'
import styles from './screen-texts.module.css'

interface ProposedScreenTextsProps {
  readonly texts: readonly ScreenText[]
  /**
   * Adds the kind of the text in front of it, where it has one; ReferenceColumn asks for this,
   * VariantLines does not.
   */
  readonly showKind?: boolean
  /** Still being written, so nothing can be taken yet. */
  readonly live?: boolean
}

/** Texts that stand in the picture; a click takes one over. */
export function ProposedScreenTexts({ texts, showKind = false, live = false }: ProposedScreenTextsProps) {
  const session = useScriptSession()
  // Without texts the whole section goes, so that no heading stands over an empty list.
  if (texts.length === 0) return null
  return (
    <section className={styles.section}>
      <h4 className={styles.title}>화면 텍스트</h4>
      {texts.map((text, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: several may have the same time
          key={index}
          type="button"
          className={parts.line}
          disabled={live}
          title={live ? undefined : '클릭하면 최종 대본의 화면 텍스트에 담겨요(같은 시각이면 덮어씀)'}
          onClick={() => takeScreenText(session, text)}
        >
          <span className={parts.stamp}>{trimZeroHour(text.timecode)}</span>
          <span className={parts.text}>
            {showKind && text.kind && <span className={styles.kind}>{text.kind}</span>}
            {text.text}
          </span>
        </button>
      ))}
    </section>
  )
}
