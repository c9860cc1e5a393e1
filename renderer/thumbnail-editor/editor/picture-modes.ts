/*
 * Runs the crop and feather modes of a sticker. An open mode lives in `editor.view` as a draft
 * beside the values it began with, and the sticker in the edit stays as it was until `endMode`
 * applies the draft as one history entry. Releasing a crop, or clearing a feather with no such
 * mode open, changes the sticker directly.
 */
import { patchStore } from '../../../common/store.ts'
import { croppedBox, cropResult, fullImageBox, wholePicture } from '../canvas/crop.ts'
import { stickerOf, withSticker } from '../document/thumb-edit.ts'
import { noFeather, normalizeCrop, sameCrop, sameFeather, stickerElementId } from '../scene/scene.ts'
import { changeEdit, idlePointer, record, select, type ThumbEditor } from './editor.ts'
import { boxOf } from './editor-scene.ts'

/** Choosing what is left of a picture, and softening its edges. Whatever is open is applied before the next begins. */

export function startCrop(editor: ThumbEditor, id: string): void {
  // This comes before the sticker and its box are read, so both already include what the previous
  // mode applied.
  endMode(editor, true)
  const elementId = stickerElementId(id)
  const sticker = stickerOf(editor.view.get().edit, elementId)
  const box = boxOf(editor, elementId)
  if (!sticker || sticker.ring || !box) return
  const crop = normalizeCrop(sticker.crop)
  const { pos, size } = sticker
  // Keeps the crop as stored, not normalized, so the history entry holds exactly what the sticker
  // had.
  const before = { pos, size, crop: sticker.crop }
  editor.pointer.set(idlePointer)
  patchStore(editor.view, {
    selection: elementId,
    mode: { kind: 'crop', id, full: fullImageBox(box, crop), crop: crop ?? wholePicture, before },
  })
}

export function startFeather(editor: ThumbEditor, id: string): void {
  endMode(editor, true)
  const sticker = stickerOf(editor.view.get().edit, stickerElementId(id))
  if (!sticker || sticker.ring) return
  const { feather } = sticker
  editor.pointer.set(idlePointer)
  patchStore(editor.view, {
    selection: stickerElementId(id),
    mode: { kind: 'feather', id, feather, before: feather },
  })
}

export function endMode(editor: ThumbEditor, applies: boolean): void {
  const { mode } = editor.view.get()
  if (!mode) return
  // From here a second call finds no mode and returns, while the local `mode` still holds the
  // draft.
  patchStore(editor.view, { mode: null })
  editor.pointer.set(idlePointer)
  const { id } = mode
  select(editor, stickerElementId(id))
  // Cancelling needs no restoring, because the draft never reached the edit.
  if (!applies) return
  if (mode.kind === 'feather') {
    keepFeather(editor, id, mode.before, mode.feather)
    return
  }
  const crop = normalizeCrop(mode.crop)
  // Both sides are compared normalized, so opening a crop and leaving it unchanged records
  // nothing.
  if (sameCrop(crop, normalizeCrop(mode.before.crop))) return
  const after = cropResult(croppedBox(mode.full, crop), crop)
  record(editor, { kind: 'crop', id, before: mode.before, after })
  changeEdit(editor, (edit) => withSticker(edit, id, after))
}

function keepFeather(editor: ThumbEditor, id: string, before: typeof noFeather, after: typeof noFeather): void {
  if (sameFeather(before, after)) return
  record(editor, { kind: 'feather', id, before, after })
  changeEdit(editor, (edit) => withSticker(edit, id, { feather: after }))
}

/** The whole picture again, where it always lay. */
export function releaseCrop(editor: ThumbEditor, id: string): void {
  const elementId = stickerElementId(id)
  const sticker = stickerOf(editor.view.get().edit, elementId)
  const box = boxOf(editor, elementId)
  if (!sticker || !box) return
  const { pos, size, crop } = sticker
  // Works back from the visible part's box to the box of the whole picture, so the picture doesn't
  // shift when the crop goes.
  const after = cropResult(fullImageBox(box, normalizeCrop(crop)), null)
  record(editor, { kind: 'crop', id, before: { pos, size, crop }, after })
  changeEdit(editor, (edit) => withSticker(edit, id, after))
}

export function clearFeather(editor: ThumbEditor, id: string): void {
  const { mode, edit } = editor.view.get()
  if (mode?.kind === 'feather' && mode.id === id) {
    // Only the draft is cleared and `before` stays, so applying later records one step from the
    // original feather to none, and cancelling still keeps the original.
    patchStore(editor.view, { mode: { ...mode, feather: noFeather } })
    return
  }
  const sticker = stickerOf(edit, stickerElementId(id))
  if (sticker) keepFeather(editor, id, sticker.feather, noFeather)
}
