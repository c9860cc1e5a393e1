/*
 * Turns a request about an element into a history entry plus a new edit. Current values are read
 * from `editor.view` and recorded first, then `changeEdit` gets a function that builds the next
 * edit from copies. The element id picks the path: the logo is a switch of its own, while stickers
 * and added text lines sit in lists under ids of their own. A move that yields no order, or a
 * sticker or line that isn't found, leaves no entry.
 */
import { withFlag } from '../document/history.ts'
import { type LayerMove, moveLayer, moveLayerTo } from '../document/layer-order.ts'
import { noOverrides } from '../document/thumb-edit.ts'
import { stickerElementId, stickerIdOf, textElementId, textLineIdOf } from '../scene/scene.ts'
import { changeEdit, dropMode, effectiveOrder, newId, record, select, type ThumbEditor } from './editor.ts'

/** Elements come and go, hide, lock, and change places in the stack. */

export function moveElement(editor: ThumbEditor, id: string, move: LayerMove): void {
  keepOrder(editor, id, moveLayer(effectiveOrder(editor), id, move))
}

/** To a place in the panel, which lists the front-most first. */
export function placeElement(editor: ThumbEditor, id: string, place: number): void {
  // The panel counts from the front and the order from the back: with 4 elements, place 0 becomes
  // index 3 and place 3 becomes index 0.
  const order = effectiveOrder(editor)
  keepOrder(editor, id, moveLayerTo(order, id, order.length - 1 - place))
}

function keepOrder(editor: ThumbEditor, id: string, after: readonly string[] | null): void {
  if (!after) return
  // As it was arranged, not as it was drawn: later elements find their usual places in it again.
  record(editor, { kind: 'order', before: editor.view.get().edit.order, after })
  changeEdit(editor, (edit) => ({ ...edit, order: after }))
  select(editor, id)
}

export function toggleHidden(editor: ThumbEditor, id: string): void {
  // The logo is shown or hidden by `edit.logo.on`, so its id never enters the `hidden` list from
  // here.
  if (id === 'logo') showLogo(editor, !editor.view.get().edit.logo.on)
  else toggleFlag(editor, 'hidden', id)
}

export const toggleLocked = (editor: ThumbEditor, id: string): void => toggleFlag(editor, 'locked', id)

function toggleFlag(editor: ThumbEditor, flag: 'hidden' | 'locked', id: string): void {
  const before = editor.view.get().edit[flag].includes(id)
  record(editor, { kind: 'flag', flag, id, before, after: !before })
  changeEdit(editor, (edit) => withFlag(edit, flag, id, !before))
}

function showLogo(editor: ThumbEditor, on: boolean): void {
  record(editor, { kind: 'logo', before: !on, after: on })
  changeEdit(editor, (edit) => ({ ...edit, logo: { ...edit.logo, on } }))
}

/** The two usual lines stay: they can only be emptied. */
export function removeElement(editor: ThumbEditor, id: string): void {
  const stickerId = stickerIdOf(id)
  const lineId = textLineIdOf(id)
  if (id === 'logo') showLogo(editor, false)
  else if (stickerId !== null) removeSticker(editor, stickerId)
  else if (lineId !== null) removeTextLine(editor, lineId)
}

export function removeSticker(editor: ThumbEditor, id: string): void {
  const { edit, mode } = editor.view.get()
  const index = edit.stickers.findIndex((sticker) => sticker.id === id)
  const sticker = edit.stickers[index]
  // An unknown id gives index -1, and reading there yields undefined, so nothing is recorded.
  if (!sticker) return
  // An open crop or feather names this sticker by id, so it is dropped while the sticker still
  // exists.
  if (mode?.id === id) dropMode(editor)
  // The index is taken before the filter below closes the gap, so the entry knows where the
  // sticker was.
  record(editor, { kind: 'remove', sticker, index })
  changeEdit(editor, (now) => ({ ...now, stickers: now.stickers.filter((other) => other.id !== id) }))
  if (editor.view.get().selection === stickerElementId(id)) select(editor, null)
}

/** Returns the element's id. The line shows nothing until something is typed. */
export function addTextLine(editor: ThumbEditor): string {
  const line = { id: newId(editor), ...noOverrides, text: '' }
  // The length before appending is the new line's index: with 2 lines there, it is recorded at 2.
  record(editor, { kind: 'addText', line, index: editor.view.get().edit.extras.length })
  changeEdit(editor, (edit) => ({ ...edit, extras: [...edit.extras, line] }))
  select(editor, null)
  return textElementId(line.id)
}

export function removeTextLine(editor: ThumbEditor, id: string): void {
  const { extras } = editor.view.get().edit
  const index = extras.findIndex((line) => line.id === id)
  const line = extras[index]
  if (!line) return
  record(editor, { kind: 'removeText', line, index })
  changeEdit(editor, (edit) => ({ ...edit, extras: edit.extras.filter((other) => other.id !== id) }))
}
