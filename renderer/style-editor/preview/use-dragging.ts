/*
 * Turns pointer and key events on a part into changes of the desk's style. A press records where
 * pointer and part were, moves are measured against that record, and a release or a cancel clears
 * it.
 */
import { type KeyboardEvent, type PointerEvent, type RefObject, useRef, useState } from 'react'
import type { StyleDesk } from '../style-desk.ts'
import { type MovableId, moveBy, moveByKey, placeOf } from './movable-parts.ts'

interface Drag {
  readonly id: MovableId
  readonly pointer: readonly [x: number, y: number]
  /**
   * The place at the press. Counting from here rather than from the last move keeps rounding and
   * snapping from adding up.
   */
  readonly place: readonly [x: number, y: number]
}

/** Moves parts of the preview by pointer and by arrow keys. */
export function useDragging({ style, change }: StyleDesk, frame: RefObject<HTMLElement | null>) {
  const drag = useRef<Drag | null>(null)
  // State beside the ref, because the preview has to render again when a drag begins or ends.
  const [dragged, setDragged] = useState<MovableId | null>(null)

  const end = () => {
    drag.current = null
    setDragged(null)
  }
  const handlersOf = (id: MovableId) => ({
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0) return
      event.preventDefault()
      // Lets the arrow keys act on the part right after a press.
      event.currentTarget.focus()
      // Keeps the moves coming when the pointer leaves the button.
      event.currentTarget.setPointerCapture(event.pointerId)
      drag.current = { id, pointer: [event.clientX, event.clientY], place: placeOf(id, style) }
      setDragged(id)
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const box = frame.current?.getBoundingClientRect()
      // Skips mere hovering, and a frame without size, which would mean dividing by zero.
      if (drag.current?.id !== id || !box?.width || !box.height) return
      const { pointer, place } = drag.current
      // 54 pixels in a frame 540 wide make 10 per cent.
      const right = ((event.clientX - pointer[0]) / box.width) * 100
      const down = ((event.clientY - pointer[1]) / box.height) * 100
      change(moveBy(id, place, right, down))
    },
    onPointerUp: end,
    onPointerCancel: end,
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const moved = moveByKey(id, style, event.key, event.shiftKey)
      // Other keys, such as Tab, keep their usual effect.
      if (!moved) return
      event.preventDefault()
      change(moved)
    },
  })
  return { dragged, handlersOf }
}
