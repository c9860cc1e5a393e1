/*
 * Turns presses, moves and releases of the pointer into changes of the thumbnail, with the current
 * drag as the state kept between calls. A press chooses the drag: a grip of the open mode, a
 * handle of the selected element, or an element itself. Moves calculate from what was captured at
 * the press and write the result at once, while guides, badge and cursor go to the pointer store.
 * The release records an element's geometry before and after as one step; crop and feather drags
 * change only the open mode, whose end is left to endMode.
 */
import { patchStore } from '../../../common/store.ts'
import { type Geometry, geometryOf, withGeometry } from '../document/thumb-edit.ts'
import { changeEdit, idlePointer, isLocked, record, select, type ThumbEditor } from '../editor/editor.ts'
import { boxesOf, boxOf, everythingAt, hitAt } from '../editor/editor-scene.ts'
import { endMode } from '../editor/picture-modes.ts'
import {
  angleTo,
  boxCentre,
  boxContains,
  type ClampMode,
  type Corner,
  clampOnCanvas,
  distance,
  toBoxFraction,
} from '../scene/geometry.ts'
import {
  type CropRect,
  canvasWidth,
  clamp,
  type ElementBox,
  type FeatherSides,
  isTextElement,
  logoWidthRange,
  type Point,
  stickerElementId,
  stickerIdOf,
  stickerWidthRange,
  textSizeRange,
  toFractions,
} from '../scene/scene.ts'
import { type CropGrip, cropCursor, cropDrag, cropHandleAt, largestPicturePx, smallestPicturePx } from './crop.ts'
import { type FeatherGrip, featherBadge, featherCursor, featherDrag, featherGripAt, roundedFeather } from './feather.ts'
import {
  cornerCursor,
  handleAt,
  handleRadius,
  handleRadiusPx,
  placeAtAnchor,
  resizeAnchor,
  resizeScale,
  rotateDistancePx,
} from './handles.ts'
import { guideLines, noGuides, snapAngle, snapMove, snapResize } from './snapping.ts'

/** A pointer over the canvas, in its pixels. */
export interface CanvasPointer extends Point {
  /**
   * Holds a move to one axis and a rotation to fixed steps; a feather drag gets it too.
   */
  readonly shift: boolean
  /**
   * Switches off snapping for moves and resizes, and the magnet for rotations.
   */
  readonly alt: boolean
  /** Pixels of the screen for one of the canvas. */
  readonly scale: number
}

/**
 * Box and geometry are as they were at the press and stay so during the drag. Each move starts
 * from them again, so rounding and snapping don't add up from one move to the next.
 */
interface ElementDrag {
  readonly id: string
  readonly box: ElementBox
  readonly before: Geometry
}

/**
 * Crop and feather drags carry no element geometry, because they change the mode in the view and
 * not the edit; release relies on that difference.
 */
type Drag =
  | (ElementDrag & {
      readonly kind: 'move'
      /**
       * From the box's corner to the pointer, so that the element doesn't jump to the pointer when
       * it starts to move.
       */
      readonly grab: Point
      readonly from: Point
      /**
       * False until the pointer has travelled far enough to count as a drag; release reads it to
       * tell a click from a move.
       */
      live: boolean
      /** What a press without a move selects, where the selected element has kept the press for itself. */
      readonly clickPick: string | null | undefined
    })
  | (ElementDrag & { readonly kind: 'resize'; readonly corner: Corner; readonly anchor: Point; readonly size: number })
  | (ElementDrag & { readonly kind: 'rotate'; readonly centre: Point; readonly grabAngle: number })
  | { readonly kind: 'crop'; readonly grip: CropGrip; readonly from: Point; readonly start: CropRect }
  | { readonly kind: 'feather'; readonly grip: FeatherGrip; readonly from: Point; readonly start: FeatherSides }

/**
 * This and the snapping distance are in pixels of the screen, so they feel the same at any zoom.
 * At a scale of 0.5, snapping reaches 7 / 0.5 = 14 pixels of the canvas.
 */
const liveAfterPx = 4
const snapPx = 7
/**
 * Degrees, as is the magnet: with shift the angle goes in these steps, without it the magnet is
 * used.
 */
const angleStep = 15
const angleMagnet = 4

/**
 * Stickers have to keep 'bleed' here as long as cropResult places a cropped picture with it;
 * otherwise the next drag would clamp the same picture by another rule.
 */
const clampModeOf = (id: string): ClampMode => (stickerIdOf(id) === null ? 'inside' : 'bleed')

/**
 * The units differ: a text's range is in pixels of font size, the other two are fractions of the
 * canvas width.
 */
const sizeRangeOf = (id: string) =>
  isTextElement(id) ? textSizeRange : id === 'logo' ? logoWidthRange : stickerWidthRange

/** Turns what the pointer does on the canvas into changes of the thumbnail. */
export class CanvasController {
  readonly #editor: ThumbEditor
  /**
   * Null between gestures, when a move of the pointer only updates hover and cursor.
   */
  #drag: Drag | null = null

  constructor(editor: ThumbEditor) {
    this.#editor = editor
  }

  /**
   * An open mode takes the press for itself. Otherwise handles are tried before elements, since a
   * handle of the selected element may lie over another element.
   */
  press(pointer: CanvasPointer): void {
    const editor = this.#editor
    const view = editor.view.get()
    if (isLocked(view)) return
    if (view.mode) this.#pressInMode(pointer)
    else if (!this.#grabHandle(pointer)) this.#grabElement(pointer)
  }

  move(pointer: CanvasPointer): void {
    const drag = this.#drag
    if (!drag) {
      this.#hover(pointer)
      return
    }
    switch (drag.kind) {
      case 'move':
        this.#dragElement(drag, pointer)
        break
      case 'resize':
        this.#resize(drag, pointer)
        break
      case 'rotate':
        this.#rotate(drag, pointer)
        break
      case 'crop':
        this.#crop(drag, pointer)
        break
      case 'feather':
        this.#soften(drag, pointer)
        break
    }
  }

  /**
   * Ends the gesture and records it once, however many moves it had. Without a drag it does
   * nothing, so a second release does no harm.
   */
  release(): void {
    const drag = this.#drag
    if (!drag) return
    this.#drag = null
    const { hover } = this.#editor.pointer.get()
    // Clears guides, badge and cursor, but keeps the hover, as the pointer is still over the
    // canvas.
    this.#editor.pointer.set({ ...idlePointer, hover })
    // What these drags changed is already in the mode, and it becomes part of the edit only when
    // the mode ends.
    if (drag.kind === 'crop' || drag.kind === 'feather') return
    const { id, before } = drag
    const after = geometryOf(this.#editor.view.get().edit, id)
    if (after) record(this.#editor, { kind: 'geom', id, before, after })
    // Undefined leaves the selection alone, whereas null is a real choice and clears it: the click
    // went through the selected element onto nothing.
    if (drag.kind === 'move' && !drag.live && drag.clickPick !== undefined) select(this.#editor, drag.clickPick)
  }

  /**
   * A drag goes on outside the canvas, and an open menu is part of the pointer store, so in both
   * cases the store must not be reset.
   */
  leave(): void {
    if (!this.#drag && !this.#editor.pointer.get().menu) this.#editor.pointer.set(idlePointer)
  }

  /** Moves the selected element by the arrow keys. */
  nudge(dx: number, dy: number): void {
    const { selection, edit } = this.#editor.view.get()
    const box = boxOf(this.#editor, selection)
    const before = box && geometryOf(edit, box.id)
    if (!box || !before || edit.locked.includes(box.id)) return
    // The step is clamped like a drag, so an arrow key can't push an element further than the
    // pointer could.
    const place = clampOnCanvas({ ...box, x: box.x + dx, y: box.y + dy }, clampModeOf(box.id))
    const after = { ...before, pos: toFractions(place) }
    changeEdit(this.#editor, (now) => withGeometry(now, box.id, { pos: after.pos }))
    record(this.#editor, { kind: 'geom', id: box.id, before, after, nudge: true })
  }

  /**
   * Opens only over an element, and neither in a mode nor while the editor is locked. The position
   * on the canvas is kept beside left and top, which place the menu itself.
   */
  openMenu(pointer: CanvasPointer, left: number, top: number): void {
    const { view } = this.#editor
    const { mode, selection } = view.get()
    const under = everythingAt(this.#editor, pointer)
    if (mode || isLocked(view.get()) || under.length === 0) return
    // A selected element keeps its selection even when it lies beneath others at this point, so
    // the menu can serve a covered element. Otherwise the element hit is selected, or the first
    // one under the pointer if hitAt finds none.
    if (!under.some(({ id }) => id === selection)) {
      select(this.#editor, (hitAt(this.#editor, pointer, pointer.scale) ?? under[0])?.id ?? null)
    }
    patchStore(this.#editor.pointer, { menu: { at: { x: pointer.x, y: pointer.y }, left, top } })
  }

  #pressInMode(pointer: CanvasPointer): void {
    const { mode, edit } = this.#editor.view.get()
    if (!mode) return
    // Turns the handle's radius on the screen into pixels of the canvas, in which boxes and
    // pointer are given.
    const radius = handleRadiusPx / pointer.scale
    if (mode.kind === 'crop') {
      const grip = cropHandleAt(mode.full, mode.crop, pointer, radius)
      if (grip) this.#begin({ kind: 'crop', grip, from: toBoxFraction(mode.full, pointer), start: mode.crop })
      else if (!boxContains(mode.full, pointer)) endMode(this.#editor, true)
      return
    }
    const box = boxOf(this.#editor, stickerElementId(mode.id))
    const sticker = edit.stickers.find(({ id }) => id === mode.id)
    // The sticker may be gone while its mode is still open; then there is nothing to apply and the
    // mode ends with false.
    if (!box || !sticker) {
      endMode(this.#editor, false)
      return
    }
    const { feather } = mode
    const grip = featherGripAt(box, { feather, shape: sticker.shape }, pointer, radius)
    if (grip) this.#begin({ kind: 'feather', grip, from: toBoxFraction(box, pointer), start: feather })
    else if (!boxContains(box, pointer)) endMode(this.#editor, true)
  }

  /** The handles of the selected element lie above everything else. */
  #handleUnder(pointer: CanvasPointer) {
    const { selection, edit } = this.#editor.view.get()
    const box = boxOf(this.#editor, selection)
    // A locked element shows no handles to the pointer, so it can be neither resized nor rotated
    // here.
    if (!box || edit.locked.includes(box.id)) return null
    const { scale } = pointer
    const handle = handleAt(box, pointer, handleRadius(box, scale), rotateDistancePx / scale)
    return handle && { box, handle }
  }

  /**
   * Tells whether a handle took the press; on false the caller goes on to the elements.
   */
  #grabHandle(pointer: CanvasPointer): boolean {
    const found = this.#handleUnder(pointer)
    const before = found && geometryOf(this.#editor.view.get().edit, found.box.id)
    if (!found || !before) return false
    const { box, handle } = found
    const drag = { id: box.id, box, before }
    if (handle === 'rotate') {
      const centre = boxCentre(box)
      // The angle at the press is kept, so that the element turns by the pointer's movement and
      // doesn't jump to its direction.
      this.#begin({ ...drag, kind: 'rotate', centre, grabAngle: angleTo(centre, pointer) })
    } else {
      const { min, max } = sizeRangeOf(box.id)
      // The size that later scales multiply, in the unit of its range: font size for a text, with
      // 96 if the box names none, and otherwise the share of the canvas width. It is clamped
      // first, so scaling starts within the range.
      const size = clamp(isTextElement(box.id) ? (box.fontSize ?? 96) : box.w / canvasWidth, min, max)
      this.#begin({ ...drag, kind: 'resize', corner: handle, anchor: resizeAnchor(box, handle), size })
    }
    return true
  }

  #grabElement(pointer: CanvasPointer): void {
    const editor = this.#editor
    // The order of the boxes decides which lies lower. indexOf compares by identity, so hitAt has
    // to return an object out of this list; a copy would give -1 and always count as lower.
    const boxes = boxesOf(editor)
    const hit = hitAt(editor, pointer, pointer.scale)
    const { selection, edit } = editor.view.get()
    const selected = boxOf(editor, selection)
    // A cut-out picture that is selected can be dragged by its transparent parts too.
    const keepsPress =
      selected !== null &&
      !edit.locked.includes(selected.id) &&
      boxContains(selected, pointer) &&
      hit?.id !== selected.id &&
      (!hit || boxes.indexOf(hit) < boxes.indexOf(selected))
    const box = keepsPress ? selected : hit
    // A press on nothing passes null and so clears the selection.
    select(editor, box?.id ?? null)
    const before = box && geometryOf(edit, box.id)
    if (!box || !before) return
    // Set without #begin, so hover and cursor stay as they are until the press proves to be a
    // drag.
    this.#drag = {
      kind: 'move',
      id: box.id,
      box,
      before,
      grab: { x: pointer.x - box.x, y: pointer.y - box.y },
      from: { x: pointer.x, y: pointer.y },
      live: false,
      clickPick: keepsPress ? (hit?.id ?? null) : undefined,
    }
  }

  /**
   * Starts a drag and makes it visible in the pointer store, dropping hover and cursor, which
   * belong to a pointer without a drag.
   */
  #begin(drag: Drag): void {
    this.#drag = drag
    patchStore(this.#editor.pointer, { drag: drag.kind, hover: null, cursor: null })
  }

  /**
   * Looks things up in the same order and with the same radius as a press, so the cursor promises
   * what a press would do. Change the two together.
   */
  #hover(pointer: CanvasPointer): void {
    const { mode, edit } = this.#editor.view.get()
    const radius = handleRadiusPx / pointer.scale
    if (mode?.kind === 'crop') {
      const grip = cropHandleAt(mode.full, mode.crop, pointer, radius)
      this.#point(null, grip && cropCursor(mode.full, grip))
      return
    }
    if (mode) {
      const box = boxOf(this.#editor, stickerElementId(mode.id))
      const shape = edit.stickers.find(({ id }) => id === mode.id)?.shape ?? 'rect'
      const grip = box && featherGripAt(box, { feather: mode.feather, shape }, pointer, radius)
      this.#point(null, grip && box && featherCursor(box, grip, toBoxFraction(box, pointer)))
      return
    }
    const found = this.#handleUnder(pointer)
    if (found) this.#point(found.box.id, found.handle === 'rotate' ? 'grab' : cornerCursor(found.box, found.handle))
    else this.#point(hitAt(this.#editor, pointer, pointer.scale)?.id ?? null, null)
  }

  #point(hover: string | null, cursor: string | null): void {
    const now = this.#editor.pointer.get()
    // Runs on each move without a drag, so the store is written only when something differs.
    if (now.hover !== hover || now.cursor !== cursor) patchStore(this.#editor.pointer, { hover, cursor })
  }

  #guides(id: string) {
    // The element's own box is left out, or it would snap to the place where it already is.
    return guideLines(boxesOf(this.#editor).filter((box) => box.id !== id))
  }

  #change(id: string, changes: Partial<Geometry>): void {
    changeEdit(this.#editor, (edit) => withGeometry(edit, id, changes))
  }

  #dragElement(drag: Extract<Drag, { kind: 'move' }>, pointer: CanvasPointer): void {
    const { id, box, grab, from } = drag
    // Multiplying by the scale gives pixels of the screen: at 0.5, a move of 6 on the canvas is 3
    // on the screen and still counts as a click. Once live, the drag may come back to its start
    // without stopping.
    if (!drag.live && distance(from, pointer) * pointer.scale < liveAfterPx) return
    if (!drag.live) this.#begin(drag)
    drag.live = true
    const target = { x: pointer.x - grab.x, y: pointer.y - grab.y }
    // The axis is chosen anew on each move by the larger distance from the start, so with shift
    // held the element can change from across to down during one drag.
    const isAcross = Math.abs(target.x - box.x) >= Math.abs(target.y - box.y)
    const straight = isAcross ? { x: target.x, y: box.y } : { x: box.x, y: target.y }
    const { x, y, guides } = snapMove(box, pointer.shift ? straight : target, {
      lines: pointer.alt ? null : this.#guides(id),
      threshold: snapPx / pointer.scale,
      mode: clampModeOf(id),
    })
    this.#change(id, { pos: toFractions({ x, y }) })
    patchStore(this.#editor.pointer, { guides })
  }

  #resize(drag: Extract<Drag, { kind: 'resize' }>, pointer: CanvasPointer): void {
    const { id, box, corner, anchor } = drag
    // What the pointer alone asks for; it is also the fallback when no guide can be held.
    const plain = resizeScale(box, corner, pointer)
    const snap = pointer.alt ? null : snapResize(box, corner, plain, this.#guides(id), snapPx / pointer.scale)
    let held = null
    let scale = snap?.scale ?? plain
    // A text doesn't grow exactly as its letters do, so the line is approached in a few steps.
    for (let round = 0; snap && round < 3; round += 1) {
      const sized = this.#sized(drag, scale, true)
      // The side that has to reach the line. Without a measure there is nothing to correct by, and
      // a zero would end up as a divisor below.
      const extent = sized && (snap.axis === 'x' ? sized.w : sized.h)
      if (!sized || !extent || extent <= 0) break
      held = sized
      // The anchor stays put, so the side must be as long as the way from there to the line. If
      // that is 300 and the text measures 290, the scale grows by 300 / 290 for the next round.
      const wanted = Math.abs(snap.line - anchor[snap.axis])
      if (Math.abs(extent - wanted) <= 0.5) break
      scale *= wanted / extent
    }
    // Limits of size or canvas may have stopped the element short of the line, so only guides that
    // are really touched are shown.
    const guides = held && snap ? touchedGuides(held, snap.guides) : noGuides
    const isHeld = guides.v.length + guides.h.length > 0
    // If no guide holds, the size is set again from the plain scale. This also overwrites what the
    // rounds above have already written to the edit.
    const sized = isHeld ? held : this.#sized(drag, plain, false)
    if (!sized) return
    const badge = isTextElement(id) ? `${Math.round(sized.size)}px` : `${Math.round(sized.size * 100)}%`
    patchStore(this.#editor.pointer, { guides, badge: { text: badge, at: { x: pointer.x, y: pointer.y } } })
  }

  /** Gives the element that size and reads how large it has become. */
  #sized({ id, box, corner, anchor, size: start }: Extract<Drag, { kind: 'resize' }>, scale: number, fine: boolean) {
    const { min, max } = sizeRangeOf(id)
    // Free sizes are rounded coarsely, to whole pixels or thousandths. A size fitted to a guide
    // needs more digits: 0.23456 would become 0.235 and miss the line.
    const digits = isTextElement(id) ? (fine ? 2 : 0) : fine ? 5 : 3
    const factor = 10 ** digits
    const size = Math.round(clamp(start * scale, min, max) * factor) / factor
    // The size has to be in the edit before the box is read, because the measures below depend on
    // it. The position follows in a second change.
    this.#change(id, { size })
    const measured = boxOf(this.#editor, id)
    if (!measured) return null
    const { w, h } = measured
    const placed = { ...measured, ...placeAtAnchor({ w, h }, box.rotate, corner, anchor) }
    // Clamping comes last and may move the box off its anchor at the edge of the canvas.
    const at = clampOnCanvas(placed, clampModeOf(id))
    this.#change(id, { pos: toFractions(at) })
    return { w, h, ...at, size }
  }

  #rotate({ id, box, centre, grabAngle, before }: Extract<Drag, { kind: 'rotate' }>, pointer: CanvasPointer): void {
    // An element at 10° that is grabbed at 90° and pulled to 120° comes to 10 + 120 - 90 = 40°.
    const raw = (before.rotate ?? 0) + angleTo(centre, pointer) - grabAngle
    const rotate = snapAngle(raw, pointer.shift ? { step: angleStep } : { magnet: pointer.alt ? 0 : angleMagnet })
    // A turned box reaches further out, so it is clamped again, each time from the position at the
    // press.
    const pos = toFractions(clampOnCanvas({ ...box, rotate }, clampModeOf(id)))
    // Upright is stored as null, not as 0.
    this.#change(id, { rotate: rotate || null, pos })
    patchStore(this.#editor.pointer, { badge: { text: `${rotate}°`, at: { x: pointer.x, y: pointer.y } } })
  }

  #crop({ grip, from, start }: Extract<Drag, { kind: 'crop' }>, pointer: CanvasPointer): void {
    const { mode } = this.#editor.view.get()
    // The mode may have ended or changed since the press; the drag then has no effect.
    if (mode?.kind !== 'crop') return
    const { full } = mode
    // Limits are turned into fractions of the whole picture: in one 640 wide, 64 pixels are 0.1.
    // The upper limit holds for the width alone, so the height may be 1.
    const smallest = { w: smallestPicturePx / full.w, h: smallestPicturePx / full.h }
    const largest = { w: largestPicturePx / full.w, h: 1 }
    const crop = cropDrag(start, grip, from, toBoxFraction(full, pointer), smallest, largest)
    patchStore(this.#editor.view, { mode: { ...mode, crop } })
  }

  #soften({ grip, from, start }: Extract<Drag, { kind: 'feather' }>, pointer: CanvasPointer): void {
    const { mode } = this.#editor.view.get()
    const box = mode && boxOf(this.#editor, stickerElementId(mode.id))
    if (mode?.kind !== 'feather' || !box) return
    const feather = roundedFeather(featherDrag(start, grip, from, toBoxFraction(box, pointer), pointer.shift))
    patchStore(this.#editor.view, { mode: { ...mode, feather } })
    const text = featherBadge(feather, grip, pointer.shift)
    patchStore(this.#editor.pointer, { badge: { text, at: { x: pointer.x, y: pointer.y } } })
  }
}

/**
 * In pixels of the canvas, and a little more than the 0.5 at which a resize stops approaching its
 * line, so that a side accepted there also counts as touching.
 */
const touches = 0.75

/** Only lines on which an edge really lies. */
function touchedGuides(
  { x, y, w, h }: ElementBox | (Point & { w: number; h: number }),
  { v, h: across }: typeof noGuides,
) {
  const isNear = (line: number, edges: readonly number[]) => edges.some((edge) => Math.abs(edge - line) <= touches)
  return {
    v: v.filter((line) => isNear(line, [x, x + w])),
    h: across.filter((line) => isNear(line, [y, y + h])),
  }
}
