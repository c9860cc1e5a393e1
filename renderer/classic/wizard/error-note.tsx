import styles from './error-note.module.css'

/** What went wrong, in words that can be copied. */
export function ErrorNote({ children }: { readonly children: string }) {
  return (
    <p className={styles.note} role="alert">
      {children}
    </p>
  )
}
