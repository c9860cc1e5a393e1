import { CopyButton } from '../../../kit/copy-button.tsx'
import styles from './review-desk.module.css'

/** Titles to choose from and the description, each to be copied. */
export function UploadKit({ titles, lead }: { readonly titles: readonly string[]; readonly lead: readonly string[] }) {
  if (titles.length === 0 && lead.length === 0) return null
  const description = lead.join('\n')
  return (
    <section className={styles.kit}>
      <h3 className={styles.title}>
        📦 업로드 준비물 — 제목·설명 <span className={styles.quiet}>(복사해서 붙여넣으세요)</span>
      </h3>
      {titles.length > 0 && (
        <>
          <h4>🏷 제목 — 마음에 드는 걸 골라 복사하세요</h4>
          <ul>
            {titles.map((title) => (
              <li key={title} className={styles.copied}>
                <span>{title}</span>
                <CopyButton text={title} name={`${title} 복사`} />
              </li>
            ))}
          </ul>
        </>
      )}
      {lead.length > 0 && (
        <>
          <h4>📝 설명글 — 업로드 설명란에 그대로 붙여넣으세요</h4>
          <p className={styles.copied}>
            <span className={styles.lines}>{description}</span>
            <CopyButton text={description} name="설명글 복사" />
          </p>
        </>
      )}
    </section>
  )
}
