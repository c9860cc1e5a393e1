import styles from './bracket-link.module.css'

/** A way out inside a line of text: "[폴더에서 열기]". */
export function BracketLink({ label, onClick }: { readonly label: string; readonly onClick: () => void }) {
  return (
    <button type="button" className={styles.link} onClick={onClick}>
      {`[${label}]`}
    </button>
  )
}
