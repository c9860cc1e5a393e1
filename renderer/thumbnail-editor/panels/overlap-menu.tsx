/*
 * Shows a menu of the layers that overlap at one point, with commands to move the selected one
 * forward or back. It keeps no state: hovering, picking and ordering go straight to the callbacks,
 * and the parent decides what is marked and which moves are possible. Picking or ordering doesn't
 * close the menu from here; Escape and a press outside ask for that through onClose.
 */
import { useEffect, useRef } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { focusableIn } from '../../kit/fields/focusable.ts'
import type { LayerMove } from '../document/layer-order.ts'
import type { LayerRow } from './layer-rows.ts'
import { LayerThumb } from './layer-thumb.tsx'
import styles from './overlap-menu.module.css'

interface OverlapMenuProps {
  /**
   * Set directly as the menu's CSS position, so the caller chooses the point and keeps the menu
   * within view.
   */
  readonly left: number
  readonly top: number
  /** Front-most first. */
  readonly rows: readonly LayerRow[]
  readonly selected: string | null
  /** Which ways the selected element can go; null when it can't be moved at all. */
  readonly order: { readonly forward: boolean; readonly backward: boolean } | null
  /**
   * Name of the modifier key, put in front of the shortcuts: "Ctrl" and "+Shift+]" are shown as
   * "Ctrl+Shift+]".
   */
  readonly mod: string
  readonly onPick: (id: string) => void
  readonly onHover: (id: string | null) => void
  readonly onOrder: (move: LayerMove) => void
  readonly onClose: () => void
}

/**
 * The way names the flag in order that enables a move, so both forward moves are disabled together
 * for the front-most element. The keys are just shown; the menu doesn't act on them itself.
 */
const moves = [
  { move: 'front', icon: '⤒', label: '맨 앞으로', keys: '+Shift+]', way: 'forward' },
  { move: 1, icon: '↑', label: '앞으로', keys: '+]', way: 'forward' },
  { move: -1, icon: '↓', label: '뒤로', keys: '+[', way: 'backward' },
  { move: 'back', icon: '⤓', label: '맨 뒤로', keys: '+Shift+[', way: 'backward' },
] as const

/** Everything that lies under the pointer, to choose from and to put in order. */
export function OverlapMenu(props: OverlapMenuProps) {
  const { left, top, rows, selected, order, mod, onPick, onHover, onOrder, onClose } = props
  const menu = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Puts the focus inside, so that Escape reaches the menu's own key handler. The effect runs
    // again for a new onClose, which takes the focus back to the first entry, so the caller should
    // keep that function stable.
    if (menu.current) focusableIn(menu.current)[0]?.focus()
    const close = (event: Event) => {
      // A press on an entry lies inside the menu and leaves it open for the click that follows.
      if (!(event.target instanceof Node && menu.current?.contains(event.target))) onClose()
    }
    document.addEventListener('pointerdown', close)
    return () => document.removeEventListener('pointerdown', close)
  }, [onClose])
  return (
    <div
      ref={menu}
      role="menu"
      aria-label="겹친 것"
      tabIndex={-1}
      className={styles.menu}
      style={{ left, top }}
      onContextMenu={(event) => event.preventDefault()}
      onPointerLeave={() => onHover(null)}
      onKeyDown={(event) => {
        // The canvas below keeps its selection.
        event.stopPropagation()
        // Other keys go no further than the menu either, since the event has already been stopped.
        if (event.key === 'Escape') onClose()
      }}
    >
      <h4 className={styles.title}>여기 겹친 것 · 위가 앞</h4>
      {rows.map((row) => (
        <button
          key={row.id}
          type="button"
          role="menuitemradio"
          aria-checked={row.id === selected}
          className={classNames(styles.row, row.id === selected && styles.selected)}
          onPointerEnter={() => onHover(row.id)}
          onClick={() => onPick(row.id)}
        >
          <LayerThumb row={row} />
          <span className={styles.words}>
            <b>{row.name}</b>
            <span>{row.locked ? `🔒 ${row.detail ?? '잠김'}` : row.detail}</span>
          </span>
          {row.id === selected && '✓'}
        </button>
      ))}
      <hr className={styles.rule} />
      {order ? (
        <>
          <h4 className={styles.title}>고른 것의 순서</h4>
          {moves.map(({ move, icon, label, keys, way }) => (
            <button
              key={label}
              type="button"
              role="menuitem"
              className={styles.row}
              disabled={!order[way]}
              onClick={() => onOrder(move)}
            >
              <span aria-hidden="true">{icon}</span>
              <span className={styles.words}>{label}</span>
              <span className={styles.keys}>{mod + keys}</span>
            </button>
          ))}
        </>
      ) : (
        <p className={styles.hint}>위에서 하나를 고르면 순서를 바꿀 수 있어요</p>
      )}
    </div>
  )
}
