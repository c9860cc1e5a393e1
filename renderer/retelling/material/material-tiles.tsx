/*
 * Lays out the clips and photos zones and ties them to one selection, kept in the desk's side
 * store. The marquee hook reports picks, which go to that store, while its rectangle and hover
 * come back for drawing; a right-click opens a menu for what is picked in one zone. Listeners on
 * the window end the selection on Escape or a press elsewhere, and take in pasted pictures. The
 * menu is the only state kept here.
 */
import { type MouseEvent as ReactMouseEvent, useEffect, useEffectEvent, useState } from 'react'
import { createPortal } from 'react-dom'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { pickNothing, pickTiles } from '../making/choose-tiles.ts'
import { pasteClipboardImage } from '../making/photo-work.ts'
import { isScrollbarPointer, type Point, pickMarks } from '../marquee/marquee-rules.ts'
import { useMarqueeSelection } from '../marquee/use-marquee-selection.ts'
import type { ShortDesk, Zone } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import { ClipsZone } from './clips-zone.tsx'
import styles from './material-tiles.module.css'
import { PhotosZone } from './photos-zone.tsx'
import { isInSelectionZone } from './selection-marks.ts'
import { SelectionMenu } from './selection-menu.tsx'

interface OpenMenu {
  /**
   * The menu works on one zone at a time, even where both have picks.
   */
  readonly zone: Zone
  /**
   * In window coordinates, as the mouse event gives them.
   */
  readonly at: Point
}

/**
 * Also the list against which a zone name read from the page is checked, which narrows it from a
 * plain string to a Zone.
 */
const zones = ['clips', 'photos'] as const

/** Clips and pictures for the short, which are chosen like files on a desktop. */
export function MaterialTiles({ kind }: { readonly kind: ShortKind }) {
  const { desk } = kind
  const [menu, setMenu] = useState<OpenMenu | null>(null)
  const { rootRef, rect, hover } = useMarqueeSelection((zone, marks, mode) => pickTiles(desk, zone, marks, mode))
  const closeMenu = () => setMenu(null)
  const { accent } = activeStaff(desk.member)
  usePastedPictures(desk)
  useEndOfSelection(desk, menu !== null, closeMenu)
  const openMenu = (event: ReactMouseEvent) => {
    const target = event.target instanceof Element ? event.target : null
    const name = target?.closest(`[${pickMarks.zone}]`)?.getAttribute(pickMarks.zone)
    const zone = zones.find((one) => one === name)
    // Outside the zones the browser's own menu is left to open.
    if (!zone) return
    event.preventDefault()
    const mark = target?.closest(`[${pickMarks.item}]`)?.getAttribute(pickMarks.item)
    // As on a desktop, a right-click on a tile that isn't picked picks it alone, and one on a
    // picked tile keeps the whole group for the menu.
    if (mark && !desk.side.get().picked[zone].has(mark)) pickTiles(desk, zone, [mark], 'replace')
    // The position is also the menu's key, so a right-click at another point mounts a fresh menu
    // instead of moving the open one.
    const at = { x: event.clientX, y: event.clientY }
    // Read from the store again, as the line above may just have changed it. With nothing picked
    // in the zone there is nothing to act on, and an open menu closes.
    setMenu(desk.side.get().picked[zone].size > 0 ? { zone, at } : null)
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: each tile and each zone has buttons for the same
    <div ref={rootRef} className={styles.tiles} onContextMenu={openMenu}>
      <ClipsZone desk={desk} hover={hover} />
      <PhotosZone kind={kind} hover={hover} />
      {menu && <SelectionMenu key={`${menu.at.x} ${menu.at.y}`} desk={desk} {...menu} onClose={closeMenu} />}
      {rect && createPortal(<div className={styles.marquee} style={{ ...rect, '--acc': accent }} />, document.body)}
    </div>
  )
}

/** Escape ends the selection, and so does a press elsewhere. */
function useEndOfSelection(desk: ShortDesk, hasMenu: boolean, closeMenu: () => void): void {
  const hasPicked = useStore(desk.side, ({ picked }) => zones.some((zone) => picked[zone].size > 0))
  // Runs before the marquee sees the same press. It clears the zones that were not pressed in; the
  // pressed zone is left alone, so that the release or the menu can still work with its picks.
  const pressed = useEffectEvent((event: MouseEvent) => {
    // Scrolling to see more tiles must not cost the selection.
    if (isScrollbarPointer(event)) return
    const { target } = event
    // A press inside the menu leaves it open, or it would be gone before the click reached its
    // entry.
    if (!(target instanceof Element && target.closest('[role="menu"]'))) closeMenu()
    // With a key held, a left press adds to or takes from the picks, so none are dropped in the
    // other zone either.
    if (event.button === 0 && (event.ctrlKey || event.metaKey || event.shiftKey)) return
    pickNothing(
      desk,
      zones.filter((zone) => !isInSelectionZone(target, zone)),
    )
  })
  // Without a list of zones, unlike the press above.
  const escaped = useEffectEvent(() => {
    pickNothing(desk)
    closeMenu()
  })
  // The listeners are on the window only while there is something to end.
  const isOn = hasPicked || hasMenu
  useEffect(() => {
    if (!isOn) return undefined
    const press = (event: MouseEvent) => pressed(event)
    const key = (event: KeyboardEvent) => {
      if (event.key === 'Escape') escaped()
    }
    // Capturing lets this run even where a handler further down stops the event. The removal has
    // to name the same phase, or the listener would stay.
    window.addEventListener('mousedown', press, true)
    window.addEventListener('keydown', key)
    return () => {
      window.removeEventListener('mousedown', press, true)
      window.removeEventListener('keydown', key)
    }
  }, [isOn])
}

/** A picture that is pasted anywhere but into a text lies down with the others. */
function usePastedPictures(desk: ShortDesk): void {
  const { context } = useOfficeRoom()
  useEffect(() => {
    const paste = (event: ClipboardEvent) => {
      const { target } = event
      // Fields keep their own paste.
      if (target instanceof Element && target.closest('input, textarea, [contenteditable="true"]')) return
      // Text on the clipboard wins over a picture, and the paste is left to the page. Blank text,
      // such as a lone line break, counts as none.
      if (event.clipboardData?.getData('text').trim()) return
      event.preventDefault()
      void pasteClipboardImage(context, desk)
    }
    window.addEventListener('paste', paste)
    return () => window.removeEventListener('paste', paste)
  }, [context, desk])
}
