/*
 * Maps one key press to at most one action on the thumbnail and tells the caller whether it was
 * used. The order of the checks is the rule: a locked editor takes nothing, an open mode takes
 * only Enter and Escape, then come keys that need no selection, and last those for the selected
 * element. Arrow keys go through the controller, so they obey the same limits as a drag.
 */
import { arrowStep } from '../../kit/fields/arrow-step.ts'
import { stickerOf } from '../document/thumb-edit.ts'
import { isLocked, select, type ThumbEditor } from '../editor/editor.ts'
import { boxOf } from '../editor/editor-scene.ts'
import { step } from '../editor/frame-actions.ts'
import { moveElement, removeElement } from '../editor/layer-actions.ts'
import { endMode, startCrop, startFeather } from '../editor/picture-modes.ts'
import type { CanvasController } from './canvas-controller.ts'

export type CanvasKey = Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>

/** True when the key did something. Keys are known by their place too, so that they work in every layout. */
export function pressCanvasKey(
  editor: ThumbEditor,
  controller: CanvasController,
  event: CanvasKey,
  openShortcuts: () => void,
): boolean {
  const { mode, selection, edit } = editor.view.get()
  if (isLocked(editor.view.get())) return false
  // Either the place or the typed character is enough, so undo works both on the key at Z's usual
  // place and on the one that types z.
  const isKey = (code: string, ...keys: readonly string[]) =>
    event.code === code || keys.includes(event.key.toLowerCase())
  if (mode) {
    if (event.key !== 'Enter' && event.key !== 'Escape') return false
    endMode(editor, event.key === 'Enter')
    return true
  }
  const command = event.ctrlKey || event.metaKey
  if (command && isKey('KeyZ', 'z')) return did(() => step(editor, event.shiftKey ? 'redo' : 'undo'))
  if (command && isKey('KeyY', 'y')) return did(() => step(editor, 'redo'))
  if (event.key === 'Escape') {
    // Deselects but reports false, so the caller still sees Escape as unused.
    select(editor, null)
    return false
  }
  if (event.key === '?') return did(openShortcuts)
  if (selection === null || !boxOf(editor, selection)) return false
  if (command && isKey('BracketRight', ']', '}')) {
    return did(() => moveElement(editor, selection, event.shiftKey ? 'front' : 1))
  }
  if (command && isKey('BracketLeft', '[', '{')) {
    return did(() => moveElement(editor, selection, event.shiftKey ? 'back' : -1))
  }
  // Placed after the brackets: a locked element can still change its layer, but not be moved,
  // cropped, softened or removed.
  if (edit.locked.includes(selection)) return false
  const arrow = arrowStep(event.key)
  if (arrow) {
    const [dx, dy] = arrow
    const far = event.shiftKey ? 10 : 1
    return did(() => controller.nudge(dx * far, dy * far))
  }
  const picture = stickerOf(edit, selection)
  if (picture && !picture.ring) {
    if (event.key === 'Enter') return did(() => startCrop(editor, picture.id))
    // With Ctrl, Meta or Alt held, F is left to others.
    if (!command && !event.altKey && isKey('KeyF', 'f')) return did(() => startFeather(editor, picture.id))
  }
  if (event.key !== 'Delete' && event.key !== 'Backspace') return false
  return did(() => removeElement(editor, selection))
}

function did(action: () => void): true {
  action()
  return true
}
