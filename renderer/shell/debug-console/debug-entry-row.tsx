import { memo, useState } from 'react'
import type { LogEntry } from '../../../common/app/log-entry.ts'
import styles from './debug-console.module.css'
import { debugLevelColors, logClockTime, sourceLabel } from './log-text.ts'

export const DebugEntryRow = memo(function DebugEntryRow({ entry }: { readonly entry: LogEntry }) {
  const [open, setOpen] = useState(false)
  const { data } = entry
  const cells = (
    <>
      <span className={styles.time}>{logClockTime(new Date(entry.ts))}</span>
      <span className={styles.source}>{sourceLabel(entry.source).toLowerCase()}</span>
      <span className={styles.message}>
        {entry.message}
        {data !== undefined && (open ? ' ▾' : ' ▸')}
      </span>
    </>
  )
  return (
    <li className={styles.entry} style={{ color: debugLevelColors[entry.level] }}>
      {data === undefined ? (
        <div className={styles.row}>{cells}</div>
      ) : (
        <button type="button" className={styles.row} aria-expanded={open} onClick={() => setOpen(!open)}>
          {cells}
        </button>
      )}
      {open && <pre className={styles.data}>{typeof data === 'string' ? data : JSON.stringify(data, null, 2)}</pre>}
    </li>
  )
})
