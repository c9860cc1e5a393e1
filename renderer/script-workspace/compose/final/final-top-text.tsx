/*
 * Shows the top text of the final script as an editable row and writes changes back to the draft.
 * The field holds no state of its own: it displays the draft's topText, typing goes through
 * draft.type, and the clear button goes through draft.edit with an empty text.
 */
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import { ScriptRow } from '../../columns/script-columns.tsx'
import { editTopText } from '../../draft/text-edits.ts'
import { useScriptSession } from '../../script-session.ts'
import parts from '../line-parts.module.css'
import styles from './final-top-text.module.css'

export function FinalTopText() {
  const { draft, view } = useScriptSession()
  const text = useStore(draft, ({ topText }) => topText)
  // landed may be unset, and then the row goes without the extra class.
  const hasLanded = useStore(view, ({ landed }) => landed?.topText)
  return (
    <ScriptRow row="top" className={classNames(parts.topText, hasLanded && parts.landed)}>
      <div className={styles.parts}>
        <span className={parts.stamp}>상단문구</span>
        <input
          className={styles.input}
          value={text}
          onChange={(event) => draft.type(editTopText(event.target.value))}
          placeholder="레퍼런스·추천 대본의 상단문구를 클릭해 선택"
          aria-label="최종 상단문구"
          spellCheck={false}
        />
        {text && (
          <button type="button" className={parts.remove} title="비우기" onClick={() => draft.edit(editTopText(''))}>
            ✕
          </button>
        )}
      </div>
    </ScriptRow>
  )
}
