import styles from './market-list.module.css'

interface FloatingNoticeProps {
  readonly text: string | null
  readonly onClose: () => void
}

/** What went wrong while the list stays as it is. */
export function FloatingNotice({ text, onClose }: FloatingNoticeProps) {
  return (
    <div role="status">
      {text && (
        <p className={styles.notice}>
          {text}
          <button type="button" aria-label="닫기" onClick={onClose}>
            ✕
          </button>
        </p>
      )}
    </div>
  )
}
