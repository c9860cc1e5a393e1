/*
 * Lists the layers as rows that can be selected, hidden, locked and dragged into another order. A
 * press on a row measures all rows and starts a drag that isn't live yet; moving far enough makes
 * it live and gives it a gap, and letting go either selects the row or reports its new place. The
 * only state here is that drag. Selection, order and flags come in through the props, and changes
 * go out through the callbacks, so the list looks different once the parent passes new rows.
 */
import { type PointerEvent, useRef, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { dropLine, gapAt, placeAfterDrop } from './layer-drag.ts'
import styles from './layer-panel.module.css'
import type { LayerRow } from './layer-rows.ts'
import { LayerThumb } from './layer-thumb.tsx'

interface LayerPanelProps {
  /** Front-most first. */
  readonly rows: readonly LayerRow[]
  readonly selected: string | null
  readonly onSelect: (id: string) => void
  readonly onHover: (id: string | null) => void
  readonly onToggleHidden: (id: string) => void
  readonly onToggleLocked: (id: string) => void
  /**
   * The place is an index from the front, counted as if the row had already been taken out of the
   * list.
   */
  readonly onPlace: (id: string, place: number) => void
}

/**
 * Lives from the press to the release. The place it started from and the rows' bounds are fixed at
 * the press; just the gap changes after that.
 */
interface RowDrag {
  readonly id: string
  readonly from: number
  readonly y: number
  readonly places: readonly { readonly top: number; readonly bottom: number }[]
  /**
   * Null while the press may still turn out to be a click.
   */
  readonly gap: number | null
}

/**
 * Smaller movements count as a click, so an unsteady hand still selects.
 */
const liveAfterPx = 4

export function LayerPanel(props: LayerPanelProps) {
  const { rows, selected, onSelect, onHover, onToggleHidden, onToggleLocked, onPlace } = props
  const list = useRef<HTMLUListElement>(null)
  const [drag, setDrag] = useState<RowDrag | null>(null)

  const press = (event: PointerEvent<HTMLElement>, id: string, from: number) => {
    // The hide and lock buttons lie inside the row. Capturing their press would take the click
    // away from them.
    if (event.button !== 0 || (event.target instanceof Element && event.target.closest('button'))) return
    // Move and release keep arriving at this row even when the pointer is over another one or
    // outside the list.
    event.currentTarget.setPointerCapture(event.pointerId)
    // The list has one child per row in the same order, so the index given as from fits these
    // bounds as well.
    const places = [...(list.current?.children ?? [])].map((row) => row.getBoundingClientRect())
    setDrag({ id, from, y: event.clientY, places, gap: null })
  }
  const move = (event: PointerEvent<HTMLElement>) => {
    // The threshold counts until the drag is live. After that, going back near the start still
    // moves the gap.
    if (!drag || (drag.gap === null && Math.abs(event.clientY - drag.y) < liveAfterPx)) return
    // Done once, as the drag becomes live, so that no element stays highlighted during it.
    if (drag.gap === null) onHover(null)
    // With rows of height 40 from y = 0, the middles are 20, 60 and 100. A pointer at 70 has
    // passed two of them: the gap is 2, and row 0 would come to lie at place 1.
    setDrag({ ...drag, gap: gapAt(drag.places, event.clientY) })
  }
  const drop = () => {
    if (!drag) return
    setDrag(null)
    // Null also for the gaps on either side of the row itself: from place 1, gaps 1 and 2 change
    // nothing. Such a drag neither moves nor selects.
    const place = drag.gap === null ? null : placeAfterDrop(drag.from, drag.gap)
    if (drag.gap === null) onSelect(drag.id)
    else if (place !== null) onPlace(drag.id, place)
  }
  const line = drag && drag.gap !== null ? dropLine(drag.places, drag.from, drag.gap) : null
  // The line is computed in window coordinates, like the measured rows. Subtracting the list's top
  // makes it an offset within the area.
  const listTop = list.current?.getBoundingClientRect().top ?? 0
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <h3>{`레이어 ${rows.length}`}</h3>
        <span>위가 앞 · 끌어서 순서 바꾸기 · 우클릭 메뉴도 돼요</span>
      </header>
      <div className={styles.area}>
        <ul ref={list} className={styles.rows} onPointerLeave={() => onHover(null)}>
          {rows.map((row, index) => (
            <li key={row.id}>
              {/* biome-ignore lint/a11y/useSemanticElements: the row holds buttons of its own */}
              <div
                role="button"
                tabIndex={0}
                aria-label={`${row.name}${row.hidden ? ' (숨김)' : ''}${row.locked ? ' (잠김)' : ''}`}
                aria-pressed={row.id === selected}
                className={classNames(
                  styles.row,
                  row.id === selected && styles.selected,
                  row.hidden && styles.hidden,
                  drag?.gap !== null && drag?.id === row.id && styles.dragged,
                )}
                onPointerEnter={() => {
                  // A row entered while a press is held isn't highlighted.
                  if (!drag) onHover(row.id)
                }}
                onPointerDown={(event) => press(event, row.id, index)}
                onPointerMove={move}
                onPointerUp={drop}
                onPointerCancel={drop}
                onKeyDown={(event) => {
                  // Keys pressed on the inner buttons bubble up to here. Without the target check,
                  // Enter on the lock button would select the row, and its own click would be
                  // prevented.
                  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
                  // Space would scroll the page otherwise.
                  event.preventDefault()
                  onSelect(row.id)
                }}
              >
                <span className={styles.grip} aria-hidden="true">
                  ⠿
                </span>
                <LayerThumb row={row} />
                <span className={styles.words}>
                  <b>{row.name}</b>
                  <span>{row.detail}</span>
                </span>
                <button
                  type="button"
                  className={classNames(styles.toggle, row.hidden && styles.on)}
                  title={row.hidden ? '다시 보이기' : '숨기기 — 안 그려지고 저장본에도 안 들어가요'}
                  aria-label={`${row.name} ${row.hidden ? '보이기' : '숨기기'}`}
                  onClick={() => onToggleHidden(row.id)}
                >
                  {row.hidden ? '🙈' : '👁'}
                </button>
                <button
                  type="button"
                  className={classNames(styles.toggle, row.locked && styles.on)}
                  title={row.locked ? '잠금 풀기' : '잠그기 — 캔버스에서 안 잡혀요(눌러도 뒤의 것이 잡혀요)'}
                  aria-label={`${row.name} ${row.locked ? '잠금 풀기' : '잠그기'}`}
                  onClick={() => onToggleLocked(row.id)}
                >
                  {row.locked ? '🔒' : '🔓'}
                </button>
              </div>
            </li>
          ))}
        </ul>
        {line !== null && <span className={styles.line} style={{ top: line - listTop }} />}
      </div>
    </section>
  )
}
