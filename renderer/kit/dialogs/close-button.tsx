import styles from './close-button.module.css'

interface CloseButtonProps {
  /** Name for assistive technology. */
  readonly label?: string
  readonly title?: string
  readonly onClick: () => void
}

/** At the end of a dialog's head. */
export function CloseButton({ label = '닫기', title, onClick }: CloseButtonProps) {
  return (
    <button type="button" className={styles.close} aria-label={label} title={title} onClick={onClick}>
      ✕
    </button>
  )
}
