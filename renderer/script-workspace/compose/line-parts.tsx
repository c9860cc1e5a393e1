import { type LineKind, lineKindNames } from '../../production/script-lines.ts'
import { RowButton, ScriptRow } from '../columns/script-columns.tsx'
import { takeProposedTopText } from '../script-actions.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './line-parts.module.css'

/** Pieces that lines have in common, whichever column they stand in. */

export function KindBadge({ kind }: { readonly kind: LineKind }) {
  return (
    <span className={styles.kind} data-kind={kind}>
      {lineKindNames[kind]}
    </span>
  )
}

interface KindToggleProps {
  readonly row: number
  readonly kind: LineKind
  readonly title: string
  readonly onClick: () => void
}

export function KindToggle({ kind, ...rest }: KindToggleProps) {
  return (
    <RowButton {...rest} className={styles.kind} data-kind={kind}>
      {lineKindNames[kind]}
    </RowButton>
  )
}

interface TopTextRowProps {
  readonly text: string
  /** Still being written, so it can't be taken yet. */
  readonly live?: boolean
}

/** The first row of a proposed script. It keeps its room without a text, so that the lines stay side by side. */
export function TopTextRow({ text, live = false }: TopTextRowProps) {
  const session = useScriptSession()
  return (
    <ScriptRow row="top" className={styles.topText}>
      {text.trim() && (
        <button
          type="button"
          className={styles.line}
          disabled={live}
          title={live ? undefined : '클릭하면 최종 대본 상단문구로 선택돼요'}
          onClick={() => takeProposedTopText(session, text)}
        >
          <span className={styles.stamp}>상단문구</span>
          <span className={styles.text}>{text}</span>
        </button>
      )}
    </ScriptRow>
  )
}
