/*
 * Turns an analysis status into a short coloured label with a dot, which gets an extra style while
 * indexing.
 */
import { classNames } from '../../kit/class-names.ts'
import styles from './library-status-pill.module.css'
import { searchTheme } from './search-theme.ts'

/**
 * Queued and pending share one text and differ only in colour.
 */
const statuses: ReadonlyMap<string, readonly [text: string, color: string]> = new Map([
  ['indexing', ['분석 중', searchTheme.own]],
  ['completed', ['완료', searchTheme.success]],
  ['queued', ['대기', searchTheme.warning]],
  ['failed', ['실패', '#b23a2c']],
  ['pending', ['대기', searchTheme.muted]],
])

/** How far the analysis of a film or a channel's video is. */
export function LibraryStatusPill({ status }: { readonly status: string }) {
  // A status without an entry shows its raw name in the muted colour.
  const [text, color] = statuses.get(status) ?? [status, searchTheme.muted]
  return (
    <span className={styles.pill} style={{ color }}>
      <span className={classNames(styles.dot, status === 'indexing' && styles.working)} />
      {text}
    </span>
  )
}
