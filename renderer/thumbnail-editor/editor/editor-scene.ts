/*
 * Turns the state of an editor into the scene to be drawn and answers what lies under a point.
 * Scene and boxes are kept per editor and come from the same build, so that drawing and hit tests
 * agree. The boxes are measured when first asked for. hitAt narrows them down by locks and by
 * transparency, while selectionIsLost also looks at pictures that are still to come.
 */
import { croppedBox } from '../canvas/crop.ts'
import { type EditorSticker, resolvedText } from '../document/thumb-edit.ts'
import { pictureHitByAlpha } from '../scene/alpha-hits.ts'
import { elementBoxes } from '../scene/compositor.ts'
import { allAt, topmostAt } from '../scene/geometry.ts'
import {
  canvasWidth,
  type ElementBox,
  type Point,
  type SceneSticker,
  stickerElementId,
  stickerIdOf,
  type ThumbScene,
  toFractions,
} from '../scene/scene.ts'
import { type EditorView, effectiveOrder, logoKey, type Pictures, type ThumbEditor } from './editor.ts'

/** What is drawn, and what the pointer can find in it. */

export const usualLogoWidth = 0.14

export const proposalsOf = ({ input }: ThumbEditor) => {
  const { texts } = input.get()
  // With no proposals there is one empty pair, so that index 0 finds texts.
  return texts.length > 0 ? texts : [{ top: '', bottom: '' }]
}

interface BuiltScene {
  readonly view: EditorView
  readonly pictures: Pictures
  readonly isResizing: boolean
  readonly scene: ThumbScene
  boxes?: readonly ElementBox[]
}

/** Built anew only when something that it shows has changed. */
const built = new WeakMap<ThumbEditor, BuiltScene>()

function builtScene(editor: ThumbEditor): BuiltScene {
  const view = editor.view.get()
  const pictures = editor.pictures.get()
  // The start and the end of a resize both cause a new build, as the scene carries this as
  // "interactive".
  const isResizing = editor.pointer.get().drag === 'resize'
  const known = built.get(editor)
  if (known && isSameScene(known, view, pictures, isResizing)) return known
  const next = { view, pictures, isResizing, scene: buildScene(editor, isResizing) }
  built.set(editor, next)
  return next
}

/**
 * Compared by identity, which works as long as edits and pictures are replaced and not altered in
 * place. A new selection alone builds nothing.
 */
const isSameScene = (known: BuiltScene, view: EditorView, pictures: Pictures, isResizing: boolean): boolean =>
  known.view.edit === view.edit &&
  known.view.mode === view.mode &&
  known.pictures === pictures &&
  known.isResizing === isResizing

export const sceneOf = (editor: ThumbEditor): ThumbScene => builtScene(editor).scene

/** The boxes of everything that shows, back to front. */
export function boxesOf(editor: ThumbEditor): readonly ElementBox[] {
  const scene = builtScene(editor)
  // Stored on the kept scene itself, so the boxes go when the scene is replaced.
  scene.boxes ??= elementBoxes(editor.measure, scene.scene)
  return scene.boxes
}

export const boxOf = (editor: ThumbEditor, id: string | null): ElementBox | null =>
  boxesOf(editor).find((box) => box.id === id) ?? null

/** After a font has arrived, texts are as wide as they really are. */
export function measureAnew(editor: ThumbEditor): void {
  editor.measure.forget()
  // Forgetting the widths is not enough: nothing that isSameScene compares has changed, so the old
  // boxes would be found again.
  built.delete(editor)
}

function buildScene(editor: ThumbEditor, interactive: boolean): ThumbScene {
  const { edit, mode } = editor.view.get()
  const pictures = editor.pictures.get()
  const proposed = proposalsOf(editor)[edit.cand]
  const logo = pictures.get(logoKey)?.image ?? null
  // In each sticker the later spreads win: the decoded picture replaces the null image, and an
  // open crop or feather mode covers the stored values without touching the edit.
  return {
    stickers: edit.stickers.map((sticker) => ({
      ...sceneSticker(sticker),
      image: pictures.get(sticker.id)?.image ?? null,
      ...(mode?.id === sticker.id && shownInMode(mode)),
    })),
    top: resolvedText(edit.top, 'top', proposed?.top),
    bottom: resolvedText(edit.bottom, 'bottom', proposed?.bottom),
    extra: edit.extras.map((line) => ({ ...resolvedText(line, 'extra'), id: line.id })),
    logo:
      edit.logo.on && logo
        ? {
            image: logo,
            size: edit.logo.size ?? editor.input.get().logoWidth ?? usualLogoWidth,
            pos: edit.logo.pos,
            rotate: edit.logo.rotate,
          }
        : null,
    order: effectiveOrder(editor),
    hidden: edit.hidden,
    interactive,
  }
}

const sceneSticker = ({ id, pos, size, crop, feather, shape, rotate, shade }: EditorSticker): SceneSticker => ({
  id,
  image: null,
  pos,
  size,
  crop,
  feather,
  shape,
  rotate,
  shade,
})

function shownInMode(mode: NonNullable<EditorView['mode']>): Partial<SceneSticker> {
  if (mode.kind === 'feather') return { feather: mode.feather }
  const box = croppedBox(mode.full, mode.crop)
  // Position and width are shares of the canvas again, as in a stored sticker: a box half as wide
  // as the canvas has size 0.5.
  return { pos: toFractions(box), size: box.w / canvasWidth, crop: mode.crop }
}

const alphaTolerancePx = 5

/** Locked elements are never hit, and pictures only where there is something to be seen. */
export function hitAt(editor: ThumbEditor, point: Point, scale: number): ElementBox | null {
  const { edit } = editor.view.get()
  const { stickers } = sceneOf(editor)
  return topmostAt(boxesOf(editor), point, (box) => {
    if (edit.locked.includes(box.id)) return false
    const id = stickerIdOf(box.id)
    const sticker = stickers.find((other) => other.id === id)
    const isRing = edit.stickers.some((other) => other.id === id && other.ring)
    // Texts and the logo match no sticker, and their box is enough, as it is for rings. For
    // pictures the tolerance grows as the scale shrinks: 5 at scale 1, 10 at scale 0.5.
    return !sticker || isRing || pictureHitByAlpha(sticker, box, point, alphaTolerancePx / scale)
  })
}

export const everythingAt = (editor: ThumbEditor, point: Point): readonly ElementBox[] => allAt(boxesOf(editor), point)

/** Something that is neither drawn nor about to be can't stay selected. */
export function selectionIsLost(editor: ThumbEditor): boolean {
  const { selection, edit } = editor.view.get()
  if (selection === null || boxOf(editor, selection)) return false
  const sticker = edit.stickers.find(({ id }) => stickerElementId(id) === selection)
  // A picture with data that hasn't been decoded yet has no box for now. Its selection survives
  // the wait, unless the element is hidden; empty data means that nothing is coming.
  const isComing = sticker?.dataUrl && !editor.pictures.get().has(sticker.id)
  return !isComing || edit.hidden.includes(selection)
}
