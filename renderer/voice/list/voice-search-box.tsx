/*
 * Draws a search field that keeps no text of its own: the parent holds the value and must pass
 * each change back in, or typing shows nothing.
 */
import { classNames } from '../../kit/class-names.ts'
import styles from './voice-search-box.module.css'

interface VoiceSearchBoxProps {
  readonly value: string
  /**
   * Gets the whole new text, not the keystroke; the clear button, there only while there is text,
   * sends an empty string.
   */
  readonly onChange: (text: string) => void
  /** How many voices there are to find; left out where it stands beside the box. */
  readonly total?: number
  readonly className?: string | undefined
}

export function VoiceSearchBox({ value, onChange, total, className }: VoiceSearchBoxProps) {
  return (
    <div className={classNames(styles.box, className)}>
      <span className={styles.mark} aria-hidden="true">
        🔍
      </span>
      <input
        className={styles.input}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={total === undefined ? '이름으로 찾기' : `이름으로 찾기 — ${total}개 중에서`}
        aria-label="목소리 이름으로 찾기"
        spellCheck={false}
      />
      {value && (
        <button
          type="button"
          className={styles.clear}
          title="검색어 지우기"
          aria-label="검색어 지우기"
          onClick={() => onChange('')}
        >
          ✕
        </button>
      )}
    </div>
  )
}
