import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { VoiceGroup } from '../catalogue/voice-groups.ts'
import type { VoiceRow } from '../catalogue/voice-rows.ts'
import type { VoiceFocus } from './voice-focus.ts'
import { starredVoiceOf } from './voice-list-content.ts'
import styles from './voice-sections.module.css'

interface VoiceSectionsProps {
  readonly groups: readonly VoiceGroup[]
  readonly drawRow: (row: VoiceRow) => ReactNode
  /** A voice that is to be in view. */
  readonly focus: VoiceFocus | undefined
  /** Null where the height is given from outside. */
  readonly maxHeight: number | null
  /** Stands there when there are no groups. */
  readonly children: ReactNode
}

/** In pixels, as the style sheets have them. */
const headingHeight = 30
const rowHeight = 40
const groupGap = 8

/** Rows beyond the edges that are drawn too, so that Tab finds them. */
const rowsAhead = 4

const rowsIn = (pixels: number) => Math.floor(pixels / rowHeight)

const heightOf = ({ rows }: VoiceGroup) => headingHeight + rows.length * rowHeight + groupGap

/** The groups of a voice list. There may be thousands of voices; only those in sight are drawn. */
export function VoiceSections({ groups, drawRow, focus, maxHeight, children }: VoiceSectionsProps) {
  const frame = useRef<HTMLDivElement>(null)
  const [scrolledRows, setScrolledRows] = useState(0)
  const shown = useRef(focus)
  useLayoutEffect(() => {
    const { current: list } = frame
    if (!focus || shown.current === focus || !list) return
    shown.current = focus
    const place = placeOf(groups, focus.key)
    if (place === null) return
    list.scrollTo({ top: place - (list.clientHeight - rowHeight) / 2, behavior: 'instant' })
    setScrolledRows(rowsIn(list.scrollTop))
  }, [focus, groups])

  let top = 0
  return (
    <div
      ref={frame}
      className={styles.sections}
      style={maxHeight === null ? undefined : { maxHeight }}
      onScroll={(event) => setScrolledRows(rowsIn(event.currentTarget.scrollTop))}
    >
      {groups.map((group) => {
        const { name, heading, note, rows } = group
        const from = Math.max(0, scrolledRows - Math.ceil((top + headingHeight) / rowHeight) - rowsAhead)
        const to = scrolledRows + Math.ceil((window.innerHeight - top) / rowHeight) + rowsAhead
        top += heightOf(group)
        return (
          <section key={name}>
            <h3 className={styles.heading}>
              {heading}
              <span className={styles.count}>{rows.length}</span>
              {note && <span className={styles.note}>{note}</span>}
            </h3>
            <ul
              className={styles.rows}
              style={{
                height: rows.length * rowHeight + groupGap,
                paddingTop: Math.min(from, rows.length) * rowHeight,
              }}
            >
              {rows.slice(from, Math.max(from, to)).map(drawRow)}
            </ul>
          </section>
        )
      })}
      {children}
    </div>
  )
}

/** How far down the list a voice stands. */
function placeOf(groups: readonly VoiceGroup[], key: string): number | null {
  let top = 0
  for (const group of groups) {
    const index = group.rows.findIndex((row) => starredVoiceOf(row).key === key)
    if (index >= 0) return top + headingHeight + index * rowHeight
    top += heightOf(group)
  }
  return null
}
