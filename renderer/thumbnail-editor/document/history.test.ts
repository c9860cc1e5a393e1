/*
 * Checks two pure parts of the thumbnail editor: where layers land in the stacking order, and how
 * the undo history records and applies changes. Entries are built by hand and pushed or applied
 * directly, so no editor or canvas is needed.
 */
import { expect, it } from 'vitest'
import { applyHistoryEntry, type HistoryEntry, pushThumbHistory } from './history.ts'
import { layerPositionText, moveLayer, normalizeLayerOrder } from './layer-order.ts'
import { backgroundOf, pictureOf, untouchedEdit } from './thumb-edit.ts'

const picture = { dataUrl: 'd', path: 'p', rel: null }

it('puts new elements where their kind belongs, whatever the user has arranged', () => {
  const elements = [
    { id: 'base', kind: 'picture' },
    { id: 'new', kind: 'picture' },
    { id: 'ring', kind: 'ring' },
    { id: 'top', kind: 'text' },
    { id: 'bottom', kind: 'text' },
    { id: 'line', kind: 'text' },
    { id: 'logo', kind: 'logo' },
  ] as const
  expect(normalizeLayerOrder([], elements)).toEqual(elements.map(({ id }) => id))
  // The second "top" and the unknown "gone" fall away, leaving top, base, bottom. Then "new" goes
  // above the last picture, "ring" above "new", "line" above the last text and "logo" at the very
  // front.
  expect(normalizeLayerOrder(['top', 'base', 'gone', 'bottom', 'top'], elements)).toEqual([
    'top',
    'base',
    'new',
    'ring',
    'bottom',
    'line',
    'logo',
  ])
  expect(moveLayer(['a', 'b', 'c'], 'a', 'front')).toEqual(['b', 'c', 'a'])
  // Both are at their end already: b would go to index 2 of a list of two, and a would go to 0,
  // where it is.
  expect([moveLayer(['a', 'b'], 'b', 1), moveLayer(['a', 'b'], 'a', 'back')]).toEqual([null, null])
  expect([0, 1, 2].map((index) => layerPositionText(index, 3))).toEqual(['맨 뒤', '앞에서 2번째', '맨 앞'])
})

const nudge = (at: number, from: number, id = 'top'): HistoryEntry => {
  const place = (x: number) => ({ pos: { x, y: 0 }, size: null, rotate: null })
  return { kind: 'geom', id, nudge: true, before: place(from), after: place(from + 1), at }
}

it('takes a run of arrow keys for one step, and remembers a hundred', () => {
  const pushAll = (entries: readonly HistoryEntry[]) => entries.reduce(pushThumbHistory, [] as readonly HistoryEntry[])
  // The first three are 300 ms apart and become one step from x 0 to x 3. The fourth comes 901 ms
  // after the third, one more than the window allows, and the fifth moves another element.
  const run = pushAll([nudge(0, 0), nudge(300, 1), nudge(600, 2), nudge(1_501, 3), nudge(1_600, 4, 'bottom')])
  expect(run).toHaveLength(3)
  const [first] = run
  if (!first) throw new Error('nothing was recorded')
  const moved = { ...untouchedEdit, top: { ...untouchedEdit.top, pos: { x: 3, y: 0 } } }
  expect(applyHistoryEntry(moved, first, 'undo').edit.top.pos).toEqual({ x: 0, y: 0 })
  const flag = (at: number): HistoryEntry => ({ kind: 'logo', before: true, after: false, at })
  expect(pushAll(Array.from({ length: 101 }, (_, at) => flag(at)))).toHaveLength(100)
  expect(
    pushAll([{ ...nudge(0, 0), after: { pos: { x: 0, y: 0 }, size: null, rotate: null } } as HistoryEntry]),
  ).toEqual([])
})

it('brings a removed picture back to its place, once', () => {
  const [first, second] = [backgroundOf(picture), pictureOf('a', picture)]
  const removed = { kind: 'remove', sticker: first, index: 0, at: 0 } as const
  const without = { ...untouchedEdit, stickers: [second] }
  const back = applyHistoryEntry(without, removed, 'undo').edit
  expect(back.stickers).toEqual([first, second])
  // A second undo finds the id in the list and inserts nothing.
  expect(applyHistoryEntry(back, removed, 'undo').edit.stickers).toHaveLength(2)
  expect(applyHistoryEntry(back, removed, 'redo').edit.stickers).toEqual([second])
})
