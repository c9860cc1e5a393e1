import type { PointerEvent } from 'react'
import { createStore, type Store } from '../../../../common/store.ts'
import { insertionIndex, type RowBox } from './row-places.ts'

interface GrabbedLine {
  readonly from: number
  readonly text: string
  readonly stamp: string
}

/** A line that hangs on the pointer. */
export interface LiftedLine extends GrabbedLine {
  readonly width: number
  readonly height: number
  /** Where in the row it was grabbed. */
  readonly grabX: number
  readonly grabY: number
}

export interface Point {
  readonly x: number
  readonly y: number
}

/** Less than that is a click. */
const liftAfterPx = 4
const scrollEdgePx = 32
const scrollStepPx = 12

/** The rows of a list, and the way from a place in the window to one among them. Rows that make room count where they belong. */
export function measureRows(list: HTMLElement): {
  readonly rows: readonly RowBox[]
  readonly toRows: (clientY: number) => number
} {
  const rows = [...list.children].flatMap((row) =>
    row instanceof HTMLElement ? [{ top: row.offsetTop, height: row.offsetHeight }] : [],
  )
  const above = list.getBoundingClientRect().top + list.clientTop - list.scrollTop
  return { rows, toRows: (clientY) => clientY - above }
}

/** Moves a line by its handle. The script only hears of it once the line is let go somewhere else. */
export class LineLift {
  readonly lifted = createStore<LiftedLine | null>(null)
  /** Before which row the line would come. */
  readonly place = createStore<number | null>(null)
  readonly pointer: Store<Point> = createStore({ x: 0, y: 0 })
  readonly #onMove: (from: number, place: number) => void
  #grabbed: { readonly line: LiftedLine; readonly at: Point } | null = null

  constructor(onMove: (from: number, place: number) => void) {
    this.#onMove = onMove
  }

  take({ button, currentTarget, pointerId, clientX, clientY }: PointerEvent<HTMLElement>, line: GrabbedLine): void {
    const row = currentTarget.closest('li')
    if (button !== 0 || !row) return
    currentTarget.setPointerCapture(pointerId)
    const { left, top, width, height } = row.getBoundingClientRect()
    this.#grabbed = {
      line: { ...line, width, height, grabX: clientX - left, grabY: clientY - top },
      at: { x: clientX, y: clientY },
    }
  }

  readonly move = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>): void => {
    const list = currentTarget.closest('ol')
    if (!this.#grabbed || !list) return
    const { line, at } = this.#grabbed
    if (!this.lifted.get() && Math.hypot(clientX - at.x, clientY - at.y) < liftAfterPx) return
    this.pointer.set({ x: clientX, y: clientY })
    this.lifted.set(line)
    const { top, bottom } = list.getBoundingClientRect()
    if (clientY < top + scrollEdgePx) list.scrollTop -= scrollStepPx
    else if (clientY > bottom - scrollEdgePx) list.scrollTop += scrollStepPx
    const { rows, toRows } = measureRows(list)
    this.place.set(insertionIndex(rows, toRows(clientY)))
  }

  readonly end = (): void => {
    const [line, place] = [this.lifted.get(), this.place.get()]
    this.#grabbed = null
    this.lifted.reset()
    this.place.reset()
    if (line && place !== null && place !== line.from && place !== line.from + 1) this.#onMove(line.from, place)
  }
}
