/*
 * Renders a search field whose text lives in the parent, which hears of typing and of the clear
 * button through onChange.
 */
import styles from './market-list.module.css'

interface ListSearchProps {
  readonly value: string
  readonly placeholder: string
  /**
   * Gets typed text composed to NFC, so Hangul entered as separate jamo becomes whole syllables
   * before it is compared with titles.
   */
  readonly onChange: (text: string) => void
}

/** Narrows a list by what its videos and channels are called. */
export function ListSearch({ value, placeholder, onChange }: ListSearchProps) {
  return (
    <span className={styles.search}>
      <input
        value={value}
        placeholder={placeholder}
        aria-label={placeholder}
        spellCheck={false}
        onChange={(event) => onChange(event.target.value.normalize('NFC'))}
      />
      {value.trim() && (
        <button type="button" title="검색어 지우기" aria-label="검색어 지우기" onClick={() => onChange('')}>
          ✕
        </button>
      )}
    </span>
  )
}
