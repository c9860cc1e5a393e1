import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { MenuEntry } from '../../kit/dialogs/pop-up-menu.tsx'
import { moveFocusWithArrows } from '../../kit/fields/arrow-focus.ts'
import { focusableIn } from '../../kit/fields/focusable.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { applyToPicked, pickNothing } from '../making/choose-tiles.ts'
import type { Point } from '../marquee/marquee-rules.ts'
import type { ShortDesk, Zone } from '../short-desk.ts'
import { selectionZone } from './selection-marks.ts'
import styles from './selection-menu.module.css'

interface SelectionMenuProps {
  readonly desk: ShortDesk
  readonly zone: Zone
  /** Where the right button was pressed. */
  readonly at: Point
  readonly onClose: () => void
}

const room = { width: 184, height: 124 }
const units = { clips: '편', photos: '장' } as const

/** What the right button offers for the chosen tiles. A press elsewhere closes it, and scrolling does. */
export function SelectionMenu({ desk, zone, at, onClose }: SelectionMenuProps) {
  const { context } = useOfficeRoom()
  const menu = useRef<HTMLDivElement>(null)
  const close = useEffectEvent(onClose)
  const count = desk.side.get().picked[zone].size
  useLayoutEffect(() => {
    if (menu.current) focusableIn(menu.current)[0]?.focus({ preventScroll: true })
  }, [])
  useEffect(() => {
    const end = () => close()
    window.addEventListener('scroll', end, { capture: true, passive: true })
    window.addEventListener('resize', end)
    return () => {
      window.removeEventListener('scroll', end, { capture: true })
      window.removeEventListener('resize', end)
    }
  }, [])
  const entry = (text: string, run: () => void) => (
    <MenuEntry
      onClick={() => {
        run()
        onClose()
      }}
    >
      {text}
    </MenuEntry>
  )
  return createPortal(
    <div
      ref={menu}
      role="menu"
      aria-label="고른 것"
      tabIndex={-1}
      className={styles.menu}
      style={{
        left: Math.min(at.x, window.innerWidth - room.width),
        top: Math.min(at.y, window.innerHeight - room.height),
      }}
      onKeyDown={moveFocusWithArrows}
      {...selectionZone(zone)}
    >
      {entry(`넣기 (${count}${units[zone]})`, () => applyToPicked(context, desk, zone, true))}
      {entry(`빼기 (${count}${units[zone]})`, () => applyToPicked(context, desk, zone, false))}
      <hr className={styles.rule} />
      {entry('고르기 풀기', () => pickNothing(desk, [zone]))}
    </div>,
    document.body,
  )
}
