/*
 * Shows a short as a read-only table with a row for each cut and free narration. The rows come
 * ready sorted from storyboardRows and are worked out anew at each render, so the table holds no
 * state. Empty fields get a placeholder, and a short without rows gets one line across the full
 * width.
 */
import type { CSSProperties } from 'react'
import type { CutRecord } from '../../../../common/production/cut-analysis.ts'
import type { EditedShort } from './cut-editor.ts'
import { formatMmSsMs, storyboardRows } from './storyboard-rows.ts'
import styles from './storyboard-table.module.css'

/**
 * The order must match the cells of a row below. The length also sets how far the empty line
 * spans.
 */
const columns = ['#', '모드', '내레이션', '효과자막', '예상 시간', '비디오 화면 지시', '타임코드']

/**
 * Keyed by the mode type, so a new mode won't compile until it has a badge. Free narrations carry
 * N and share its colours.
 */
const cutModeBadge: Readonly<Record<CutRecord['mode'], CSSProperties>> = {
  N: { background: '#5b6bff22', color: '#a8b1ff' },
  A: { background: '#f59e0b22', color: '#f5b948' },
  S: { background: '#22c1c322', color: '#7adcde' },
}

/** The whole short as a list. */
export function StoryboardTable({ short, title }: { readonly short: EditedShort; readonly title: string }) {
  // Numbers in the first column follow this sorted list and count free narrations too, so they can
  // differ from the numbers on the timeline's cuts, which count cuts alone.
  const rows = storyboardRows(short)
  return (
    <section className={styles.board}>
      {title && <h2>{title}</h2>}
      <table>
        <thead>
          <tr>
            {columns.map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.length === 0 && (
            <tr>
              <td colSpan={columns.length} className={styles.empty}>
                컷이 없습니다.
              </td>
            </tr>
          )}
          {rows.map((row, index) => (
            <tr key={row.id}>
              <td className={row.isFree ? styles.free : undefined}>{index + 1}</td>
              <td>
                <span className={styles.mode} style={cutModeBadge[row.mode]}>{`[${row.mode}]`}</span>
              </td>
              <td className={styles.narration}>{row.narration || <span className={styles.muted}>(비어있음)</span>}</td>
              <td>{row.effect ? <span className={styles.effect}>{row.effect}</span> : '—'}</td>
              <td>{`${row.seconds.toFixed(1)}초`}</td>
              <td>{row.direction || '—'}</td>
              <td className={styles.code}>
                {formatMmSsMs(row.start)}
                <br />
                {`~${formatMmSsMs(row.end)}`}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  )
}
