import { useRef } from 'react'
import { useFlashText } from '../kit/notices/flash-text.ts'
import styles from './api-key-input.module.css'

interface ApiKeyInputProps {
  readonly value: string
  readonly onChange: (key: string) => void
  readonly onEnter?: () => void
  /** What such a key looks like. */
  readonly placeholder?: string | undefined
  readonly label?: string
  readonly height?: number
}

const noteMs = 3_500

/** A masked field for a key, made for keys that were copied somewhere else. */
export function ApiKeyInput({
  value,
  onChange,
  onEnter,
  placeholder,
  label = 'API 키',
  height = 34,
}: ApiKeyInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const [note, notes] = useFlashText()

  const pasteFromClipboard = async () => {
    const copied = await navigator.clipboard.readText().catch(() => null)
    const key = copied?.trim()
    if (key === '') {
      notes.flash('복사해 둔 글이 없어요 — 키를 복사한 뒤 다시 눌러 주세요', noteMs)
      return
    }
    if (key) onChange(key)
    notes.flash(
      key ? '붙여넣었어요 — 저장을 눌러 주세요' : '클립보드를 읽지 못했어요 — 칸을 누르고 Ctrl+V 로 붙여넣어 주세요',
      noteMs,
    )
    field.current?.focus()
  }

  return (
    <div className={styles.field}>
      <div className={styles.box} style={{ height }}>
        <span aria-hidden="true">🔑</span>
        <input
          ref={field}
          type="password"
          className={styles.input}
          value={value}
          aria-label={label}
          placeholder={`여기에 API 키를 붙여넣으세요${sampleHint(placeholder)}`}
          autoComplete="off"
          spellCheck={false}
          onChange={(event) => onChange(event.target.value)}
          onPaste={(event) => {
            const key = event.clipboardData.getData('text').trim()
            if (!key) return
            event.preventDefault()
            onChange(key)
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !onEnter) return
            event.preventDefault()
            event.stopPropagation()
            onEnter()
          }}
        />
        <button
          type="button"
          className={styles.paste}
          style={{ height: Math.max(22, height - 10) }}
          title="복사해 둔 키를 이 칸에 붙여넣어요 — 오른쪽 클릭 → 붙여넣기, Ctrl+V 도 돼요"
          onClick={() => void pasteFromClipboard()}
        >
          📋 붙여넣기
        </button>
      </div>
      {note && (
        <p className={styles.note} role="status">
          {note}
        </p>
      )}
    </div>
  )
}

/** Only a sample that looks like a key says more than the hint itself. */
function sampleHint(sample: string | undefined): string {
  return sample && /^[\w.…-]+$/.test(sample) ? ` · 예 ${sample}` : ''
}
