/*
 * Turns mouse presses around a root element into picks per zone, and hands React the rectangle and
 * the tiles under it to draw. A press makes a drag record, moving past a threshold makes it a
 * rectangle, and the release reports either a click or what the rectangle meets. The record lives
 * in a closure outside React, so only what is drawn goes through state. The view is cleared before
 * picks are reported, and the geometry and the meaning of the keys come from the rules module.
 */
import { useCallback, useEffectEvent, useState } from 'react'
import { pageTimers } from '../../kit/page-timers.ts'
import {
  autoScrollStep,
  isScrollbarPointer,
  marqueeRect,
  type PickMode,
  type Point,
  type Press,
  pickMarks,
  pickModeOf,
  picksUnderRect,
  type Rectangle,
  scrollerOf,
} from './marquee-rules.ts'

/**
 * Called once for a click and once per zone for a rectangle. Empty ids with the mode replace mean
 * that the zone is to be cleared.
 */
export type OnPick = (zone: string, ids: readonly string[], mode: PickMode) => void

interface MarqueeView {
  /** As it is drawn now, within the window. */
  readonly rect: Rectangle | null
  /** What lies under it. */
  readonly hover: ReadonlySet<string>
}

/**
 * One shared object, so that ending a press that never became a rectangle sets the state it
 * already has and draws nothing new.
 */
const nothing: MarqueeView = { rect: null, hover: new Set() }

/** Tiles are chosen by a click, or with a rectangle like files on a desktop; the page scrolls along. */
export function useMarqueeSelection(onPick: OnPick) {
  const [view, setView] = useState(nothing)
  // The listeners are attached once, yet a pick must reach the onPick of the latest render.
  const picked = useEffectEvent(onPick)
  // The empty dependencies keep this ref the same between renders; a new one would detach the
  // listeners in the middle of a drag. React runs the returned cleanup when the element goes.
  const rootRef = useCallback((root: HTMLElement | null) => {
    if (!root) return undefined
    return followMarquee(root, {
      onPick: (...pick) => picked(...pick),
      // The rectangle changes with each move, the tiles under it seldom. Keeping the former set
      // while its ids are equal spares memoized zones a render.
      onView: (next) =>
        setView((before) => (next.rect && isSame(before.hover, next.hover) ? { ...next, hover: before.hover } : next)),
    })
  }, [])
  return { rootRef, ...view }
}

const isSame = (one: ReadonlySet<string>, other: ReadonlySet<string>) =>
  one.size === other.size && [...one].every((id) => other.has(id))

interface Drag extends Press {
  pointer: Point
  /** The pointer has moved far enough. */
  active: boolean
  /**
   * Null where the press was outside the zones: a rectangle can start there, but a click does
   * nothing.
   */
  readonly zone: string | null
  readonly item: string | null
  /** A click there does something else. */
  readonly skip: boolean
}

/**
 * A move of 4 by 4 pixels (5.7) is still a click, 5 by 5 (7.1) is a rectangle.
 */
const dragFromPx = 6
const typing = 'input, textarea, select, [contenteditable="true"]'
/**
 * These block a press only outside the zones. Inside one, a rectangle may start on a button.
 */
const acting =
  'button, a, label, [role="button"], [role="menu"], [role="menuitem"], [role="dialog"], [role="alertdialog"], video, audio, canvas, iframe'

interface MarqueeListeners {
  readonly onPick: OnPick
  readonly onView: (view: MarqueeView) => void
}

function followMarquee(root: HTMLElement, { onPick, onView }: MarqueeListeners): () => void {
  const scroller = scrollerOf(root)
  const isPage = scroller === document.scrollingElement
  const scrolled = (): Point => ({ x: scroller.scrollLeft, y: scroller.scrollTop })
  let drag: Drag | null = null
  let frame = 0

  // The scroll position is read anew each time, as the start of the rectangle moves with the
  // content.
  const rectTo = (dragged: Drag, pointer: Point) => marqueeRect(dragged, scrolled(), pointer)
  const show = (dragged: Drag) => {
    const rect = rectTo(dragged, dragged.pointer)
    onView({ rect, hover: new Set([...picksUnderRect(root, rect).values()].flat()) })
  }
  const end = () => {
    drag = null
    cancelAnimationFrame(frame)
    onView(nothing)
  }
  // The page's own box moves as it scrolls, so the window's height stands for it. Another scroller
  // is cut to the part within the window, or its edge could lie where no pointer gets.
  const visibleBand = () => {
    if (isPage) return { top: 0, bottom: window.innerHeight }
    const { top, bottom } = scroller.getBoundingClientRect()
    return { top: Math.max(top, 0), bottom: Math.min(bottom, window.innerHeight) }
  }
  // Runs once per frame while the rectangle is drawn, also when the mouse rests, since no mouse
  // event would come then. At the end of the content scrollTop stays put and nothing is redrawn.
  const scrollAlong = () => {
    if (!drag?.active) return
    const step = autoScrollStep(drag.pointer.y, visibleBand())
    const before = scroller.scrollTop
    if (step !== 0) scroller.scrollTop += step
    if (scroller.scrollTop !== before) show(drag)
    frame = requestAnimationFrame(scrollAlong)
  }

  const press = (event: Event) => {
    if (!(event instanceof MouseEvent) || event.button !== 0 || !(event.target instanceof Element)) return
    const { target } = event
    if (target.closest(`${typing}, [${pickMarks.off}]`)) return
    const zone = target.closest(`[${pickMarks.zone}]`)?.getAttribute(pickMarks.zone) || null
    if (!zone && target.closest(acting)) return
    if (isScrollbarPointer(event) || !root.querySelector(`[${pickMarks.zone}]`)) return
    // Preventing the default below stops text selection and dragging, but also the change of
    // focus, so a field in use has to be left by hand.
    const focused = document.activeElement
    if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur()
    event.preventDefault()
    const point = { x: event.clientX, y: event.clientY }
    drag = {
      point,
      scrolled: scrolled(),
      pointer: point,
      active: false,
      zone,
      item: (zone && target.closest(`[${pickMarks.item}]`)?.getAttribute(pickMarks.item)) || null,
      skip: target.closest(`button, a, [${pickMarks.noPick}]`) !== null,
    }
  }
  const move = ({ clientX: x, clientY: y }: MouseEvent) => {
    if (!drag) return
    drag.pointer = { x, y }
    if (!drag.active) {
      if (Math.hypot(x - drag.point.x, y - drag.point.y) < dragFromPx) return
      drag.active = true
      frame = requestAnimationFrame(scrollAlong)
    }
    show(drag)
  }
  const release = (event: MouseEvent) => {
    const released = drag
    if (!released) return
    // The pointer never went far enough, so this is a click: a tile is reported with its mode, and
    // the empty part of a zone clears it only without a key.
    if (!released.active) {
      end()
      const { zone, item, skip } = released
      if (skip || !zone) return
      const mode = pickModeOf(event, false)
      if (item) onPick(zone, [item], mode)
      else if (mode === 'replace') onPick(zone, [], mode)
      return
    }
    // Measured before the drag ends, from where the mouse was released, which may be past the last
    // move.
    const picks = picksUnderRect(root, rectTo(released, { x: event.clientX, y: event.clientY }))
    end()
    swallowClick()
    const mode = pickModeOf(event, true)
    // Without a key each zone is reported, even an empty one, so that picks outside the rectangle
    // are dropped. With a key only zones that gain something are.
    for (const [zone, ids] of picks) if (mode === 'replace' || ids.length > 0) onPick(zone, ids, mode)
  }
  // The wheel moves the content under a resting pointer, so what lies under the rectangle changes
  // without a mouse move.
  const scroll = () => {
    if (drag?.active) show(drag)
  }
  const leave = () => {
    if (drag) end()
  }

  const scrollSource = isPage ? window : scroller
  // Presses are heard on the whole scroller, so a rectangle can start beside the root; moves and
  // releases are heard on the window, so it goes on beyond the scroller.
  scroller.addEventListener('mousedown', press)
  window.addEventListener('mousemove', move)
  window.addEventListener('mouseup', release)
  window.addEventListener('blur', leave)
  scrollSource.addEventListener('scroll', scroll, { passive: true })
  return () => {
    scroller.removeEventListener('mousedown', press)
    window.removeEventListener('mousemove', move)
    window.removeEventListener('mouseup', release)
    window.removeEventListener('blur', leave)
    scrollSource.removeEventListener('scroll', scroll)
    // Also cancels the next frame, which would otherwise go on scrolling after the root is gone.
    leave()
  }
}

/** What lies where the rectangle ends was not clicked. */
function swallowClick(): void {
  const swallow = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  // Capturing on the window comes before the handlers of whatever was clicked. If no click
  // follows, the timer takes the listener away, so that it can't eat a later, real one.
  window.addEventListener('click', swallow, { capture: true, once: true })
  pageTimers.after(0, () => window.removeEventListener('click', swallow, { capture: true }))
}
