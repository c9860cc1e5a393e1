import styles from './archive-brand.module.css'

/** The archive's own sign: a vault door that opens on a play mark. */
export function ArchiveBrand() {
  return (
    <header className={styles.brand}>
      <svg viewBox="0 0 76 76" width="76" height="76" role="img" aria-label="Vaultimo logo" className={styles.logo}>
        <rect width="76" height="76" fill="#1f5a4e" />
        <circle cx="38" cy="38" r="25" fill="none" stroke="#8fe7d9" strokeWidth="4" />
        <path d="M38 6v7M38 63v7M6 38h7M63 38h7" stroke="#8fe7d9" strokeWidth="5" strokeLinecap="round" />
        <path d="M32 27.5v21L50 38z" fill="#f2b24b" />
      </svg>
      <div>
        <h2 className={styles.title}>Vaultimo v4</h2>
        <p className={styles.caption}>레퍼런스 아카이브</p>
      </div>
    </header>
  )
}
