/** Choosing tiles with the mouse: what a click or a drawn rectangle means for what is chosen already. */

/** Marks in the page: where tiles can be chosen, each tile with its name, and where the mouse does something else. */
export const pickMarks = { zone: 'data-pick-zone', item: 'data-pick', noPick: 'data-no-pick', off: 'data-no-marquee' }

export type PickMode = 'replace' | 'toggle' | 'add'

export function applyPickSelection(
  selection: ReadonlySet<string>,
  ids: readonly string[],
  mode: PickMode,
): ReadonlySet<string> {
  if (mode === 'replace') return new Set(ids)
  const next = new Set(selection)
  for (const id of ids) {
    if (mode === 'toggle' && next.has(id)) next.delete(id)
    else next.add(id)
  }
  return next
}

type Keys = Pick<MouseEvent, 'ctrlKey' | 'metaKey' | 'shiftKey'>

export function pickModeOf({ ctrlKey, metaKey, shiftKey }: Keys, endsDrag: boolean): PickMode {
  if (ctrlKey || metaKey) return endsDrag ? 'add' : 'toggle'
  return shiftKey ? 'add' : 'replace'
}

export interface Point {
  readonly x: number
  readonly y: number
}

export interface Rectangle {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** Where the mouse went down, and how far the page was scrolled then. */
export interface Press {
  readonly point: Point
  readonly scrolled: Point
}

/** From the press, which moves with the content, to the pointer. */
export function marqueeRect({ point, scrolled }: Press, scrolledNow: Point, pointer: Point): Rectangle {
  const start = { x: point.x - (scrolledNow.x - scrolled.x), y: point.y - (scrolledNow.y - scrolled.y) }
  return {
    left: Math.min(start.x, pointer.x),
    top: Math.min(start.y, pointer.y),
    width: Math.abs(start.x - pointer.x),
    height: Math.abs(start.y - pointer.y),
  }
}

/** What lies under the rectangle in each zone, in the page's order. Touching counts. */
export function picksUnderRect(root: Element, rect: Rectangle): ReadonlyMap<string, readonly string[]> {
  const picks = new Map<string, string[]>()
  for (const zone of root.querySelectorAll(`[${pickMarks.zone}]`)) {
    const name = zone.getAttribute(pickMarks.zone)
    if (!name) continue
    const found = picks.get(name) ?? []
    picks.set(name, found)
    for (const item of zone.querySelectorAll(`[${pickMarks.item}]`)) {
      const id = item.getAttribute(pickMarks.item)
      if (id && meets(item.getBoundingClientRect(), rect)) found.push(id)
    }
  }
  return picks
}

const meets = (box: DOMRect, { left, top, width, height }: Rectangle) =>
  box.right >= left && box.left <= left + width && box.bottom >= top && box.top <= top + height

const scrolling = ['auto', 'scroll', 'overlay']

/** The nearest element around it that scrolls, else the page. */
export function scrollerOf(element: Element): Element {
  for (let around = element.parentElement; around; around = around.parentElement) {
    if (scrolling.includes(getComputedStyle(around).overflowY)) return around
  }
  return document.scrollingElement ?? document.documentElement
}

/** Whether the mouse went down on a scroll bar. */
export function isScrollbarPointer({ target, offsetX, offsetY }: MouseEvent): boolean {
  if (!(target instanceof Element)) return false
  const { overflowX, overflowY } = getComputedStyle(target)
  const upright = scrolling.includes(overflowY) && target.scrollHeight > target.clientHeight
  const level = scrolling.includes(overflowX) && target.scrollWidth > target.clientWidth
  return (upright && offsetX >= target.clientWidth) || (level && offsetY >= target.clientHeight)
}

const edgePx = 40
const fastestPx = 24

/** How far the page scrolls by itself in one picture while the pointer rests near the edge of what is seen of it. */
export function autoScrollStep(y: number, { top, bottom }: { readonly top: number; readonly bottom: number }): number {
  if (bottom - top <= 2 * edgePx) return 0
  const speed = (depth: number) => Math.ceil(fastestPx * Math.min(1, depth / edgePx))
  if (y < top + edgePx) return -speed(top + edgePx - y)
  return y > bottom - edgePx ? speed(y - (bottom - edgePx)) : 0
}
