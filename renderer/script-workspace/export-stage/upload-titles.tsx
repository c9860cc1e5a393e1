import { classNames } from '../../kit/class-names.ts'
import { copyText } from '../../kit/clipboard.ts'
import { useFlashText } from '../../kit/notices/flash-text.ts'
import { useStore } from '../../kit/use-store.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './upload-titles.module.css'

const copiedMs = 1_500
const none: readonly string[] = []

/** Titles for the upload, as the script's writer proposed them. */
export function UploadTitles() {
  const { draft } = useScriptSession()
  const titles = useStore(draft, ({ scripts }) => scripts?.titles ?? none)
  const [copied, flash] = useFlashText()
  if (titles.length === 0) return null
  const copy = async (title: string) => {
    if (await copyText(title)) flash.flash(title, copiedMs)
  }
  return (
    <details className={styles.fold}>
      <summary className={styles.summary}>
        {`✎ 업로드 제목 ${titles.length}개 — 펼쳐서 클릭하면 복사돼요 `}
        <span className={styles.caret}>⌄</span>
      </summary>
      <ul className={styles.titles}>
        {titles.map((title) => (
          <li key={title}>
            <button
              type="button"
              className={classNames(styles.title, title === copied && styles.copied)}
              onClick={() => void copy(title)}
            >
              <span aria-hidden="true">▸</span>
              <span className={styles.text}>{title}</span>
              <span className={styles.mark}>{title === copied ? '✓ 복사됨' : '복사'}</span>
            </button>
          </li>
        ))}
      </ul>
    </details>
  )
}
