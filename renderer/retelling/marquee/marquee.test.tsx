// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it, vi } from 'vitest'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { applyPickSelection, autoScrollStep, isScrollbarPointer, marqueeRect } from './marquee-rules.ts'
import { type OnPick, useMarqueeSelection } from './use-marquee-selection.ts'

/** Tiles of 100 pixels in two rows: clips above, pictures below. */
const places = { a: [0, 0], b: [100, 0], c: [0, 100], d: [100, 100] } as const

/**
 * The hook's root sits in a main element with overflowY auto, so scrollerOf, which starts at the
 * root's parent, finds that element and the mousedown listener lands there. Each tile shows a tick
 * while it is in hover, which lets a test count the tiles under the rectangle from the text alone.
 */
function Board({ onPick }: { readonly onPick: OnPick }) {
  const { rootRef, hover } = useMarqueeSelection(onPick)
  const tile = (id: keyof typeof places) => (
    <li key={id} id={id} data-pick={id}>
      {hover.has(id) && '✓'}
      <button type="button">빼기</button>
    </li>
  )
  return (
    <main style={{ overflowY: 'auto' }}>
      <div ref={rootRef}>
        <ul data-pick-zone="clips">{(['a', 'b'] as const).map(tile)}</ul>
        <ul data-pick-zone="photos">{(['c', 'd'] as const).map(tile)}</ul>
        <input />
      </div>
    </main>
  )
}

/**
 * Each pick is kept as one string of zone, mode and ids run together, such as "clips replace ab".
 * Trimming drops the last space when no ids came, so a cleared zone reads "photos replace".
 */
async function openBoard() {
  const picks: string[] = []
  const { container, unmount } = await mountForTest(
    <Board onPick={(zone, ids, mode) => picks.push(`${zone} ${mode} ${ids.join('')}`.trim())} />,
  )
  for (const [id, [x, y]] of Object.entries(places)) {
    const tile = container.querySelector(`#${id}`)
    // The test page has no layout, so each tile gets its place by hand. At 99 pixels wide a ends
    // at 99 and b starts at 100; since touching counts, tiles of a full 100 would share an edge
    // and be picked together there.
    if (tile) tile.getBoundingClientRect = () => new DOMRect(x, y, 99, 99)
  }
  const dispatch = (target: string | Window, type: string, x: number, y: number, keys: MouseEventInit = {}) => {
    const on = typeof target === 'string' ? container.querySelector(target) : target
    on?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, ...keys }))
  }
  const mouse = (...event: Parameters<typeof dispatch>) => act(async () => dispatch(...event))
  return {
    container,
    unmount,
    /** What is picked by a press there and a release elsewhere. */
    draw: async (target: string, from: readonly [number, number], to: readonly [number, number], keys = {}) => {
      // The array is emptied in place because the onPick closure above and the returned object
      // both hold this same one.
      picks.length = 0
      await mouse(target, 'mousedown', ...from, keys)
      await mouse(window, 'mousemove', ...to, keys)
      // The ticks must be counted before the mouse goes up, as the release clears hover.
      const seen = container.textContent?.match(/✓/g)?.length ?? 0
      await mouse(window, 'mouseup', ...to, keys)
      return [...picks, seen]
    },
    dispatch,
    mouse,
    picks,
  }
}

it('picks a tile with a click, several with a rectangle, and leaves buttons and fields alone', async () => {
  const { draw, unmount } = await openBoard()
  const [ctrl, shift] = [{ ctrlKey: true }, { shiftKey: true }]
  // The pointer moves 2.8 pixels here, less than the 6 that begin a rectangle, so this is a click
  // on a.
  expect(await draw('#a', [10, 10], [12, 12])).toEqual(['clips replace a', 0])
  expect(await draw('#a', [10, 10], [12, 12], ctrl)).toEqual(['clips toggle a', 0])
  expect(await draw('#a', [10, 10], [12, 12], shift)).toEqual(['clips add a', 0])
  expect(await draw('[data-pick-zone="photos"]', [250, 150], [250, 150])).toEqual(['photos replace', 0])
  // With ctrl a click on the empty part of a zone reports nothing; without a key, as above, it
  // clears that zone.
  expect(await draw('[data-pick-zone="photos"]', [250, 150], [250, 150], ctrl)).toEqual([0])
  // Zones outside the rectangle are cleared, unless a key adds to what is picked.
  expect(await draw('#a', [10, 10], [150, 20])).toEqual(['clips replace ab', 'photos replace', 2])
  expect(await draw('#a', [10, 10], [20, 150], ctrl)).toEqual(['clips add a', 'photos add c', 2])
  expect(await draw('main', [300, 300], [300, 300])).toEqual([0])
  // A rectangle may begin outside the zones and be drawn backwards. It spans 150 to 300 both ways
  // and meets d alone, which ends at 199.
  expect(await draw('main', [300, 300], [150, 150])).toEqual(['clips replace', 'photos replace d', 1])
  expect(await draw('#a button', [10, 10], [12, 12])).toEqual([0])
  // A button inside a zone blocks the click but not the drag, so the same press that picked
  // nothing above picks a once the pointer goes far enough.
  expect(await draw('#a button', [10, 10], [50, 50])).toEqual(['clips replace a', 'photos replace', 1])
  expect(await draw('input', [10, 10], [150, 150])).toEqual([0])
  await unmount()
})

it('ends with the window’s focus, and never presses what lies where the rectangle ends', async () => {
  const { container, dispatch, mouse, picks, unmount } = await openBoard()
  const pressed = vi.fn()
  container.addEventListener('click', pressed)
  await mouse('#a', 'mousedown', 10, 10)
  await mouse(window, 'mousemove', 150, 150)
  // Losing focus drops the drag, so the mouseup that follows finds none and reports nothing; the
  // text shows that no tick is left either.
  await act(async () => window.dispatchEvent(new Event('blur')))
  await mouse(window, 'mouseup', 150, 150)
  expect([picks, container.textContent]).toEqual([[], '빼기'.repeat(4)])
  await mouse('#a', 'mousedown', 10, 10)
  await mouse(window, 'mousemove', 150, 150)
  // The browser clicks at once.
  await act(async () => {
    // Both events go out in one task, as in a browser. Were the click sent later, the zero timer
    // could have taken the swallowing listener away first.
    dispatch(window, 'mouseup', 150, 150)
    dispatch('#d button', 'click', 150, 150)
  })
  expect(pressed).not.toHaveBeenCalled()
  // The swallowing listener works once, so the next click gets through.
  await mouse('#d button', 'click', 150, 150)
  expect(pressed).toHaveBeenCalledOnce()
  await unmount()
})

it('scrolls along near the edge, and the rectangle grows with the content', () => {
  const band = { top: 100, bottom: 500 }
  // At 139 the pointer is 1 pixel deep in the upper edge: 24 × 1/40 rounds up to 1, upwards. At 90
  // it is 50 deep, which is capped at the full 24, and 140 and 460 lie just outside the edges.
  expect([90, 100, 139, 140, 300, 460, 461, 500, 700].map((y) => autoScrollStep(y, band))).toEqual([
    -24, -24, -1, 0, 0, 0, 1, 24, 24,
  ])
  // A band of 80 pixels is all edge, with no resting place between the two, so it doesn't scroll.
  expect(autoScrollStep(100, { top: 100, bottom: 180 })).toBe(0)
  const press = { point: { x: 50, y: 50 }, scrolled: { x: 0, y: 10 } }
  // The page went 100 pixels further since the press, so the start moves from 50 to -50, and from
  // there to the pointer at 80 is a height of 130.
  expect(marqueeRect(press, { x: 0, y: 110 }, { x: 20, y: 80 })).toEqual({ left: 20, top: -50, width: 30, height: 130 })
})

it('adds, exchanges or takes away what is picked', () => {
  const picked = new Set(['a', 'b'])
  expect([...applyPickSelection(picked, ['b', 'c'], 'toggle')]).toEqual(['a', 'c'])
  expect([...applyPickSelection(picked, ['b', 'c'], 'add')]).toEqual(['a', 'b', 'c'])
  expect([...applyPickSelection(picked, ['c'], 'replace')]).toEqual(['c'])
  // The set that was passed in stays as it was; stores and React tell a change by a new set.
  expect([...picked]).toEqual(['a', 'b'])
})

it('tells a press on a scroll bar', () => {
  const box = document.createElement('div')
  box.style.overflowY = 'auto'
  // These sizes are read-only and come from layout, so they are defined on the element itself.
  const size = { scrollHeight: 900, clientHeight: 300, clientWidth: 200 }
  for (const [name, value] of Object.entries(size)) Object.defineProperty(box, name, { value })
  document.body.append(box)
  const press = (offsetX: number) => ({ target: box, offsetX, offsetY: 5 }) as unknown as MouseEvent
  // clientWidth leaves the scroll bar out, so with 200 pixels of content 199 is the last one on it
  // and 200 the first on the bar.
  expect([199, 200].map((x) => isScrollbarPointer(press(x)))).toEqual([false, true])
  box.remove()
})
