/*
 * Draws the film picture, the skin and the frame's elements over each other, and lets the pointer
 * or the arrow keys rearrange them. A drag lives in the component's own gesture state: a press
 * starts it, movements redraw from it, and the release writes the outcome to the editor's store as
 * one change, so the store sees no half-way positions. Arrow keys bypass the gesture and change
 * the store directly. The selection is read from the store too, and decides whether the logo gets
 * its corner handles.
 */
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import { frameStage } from '../../../../common/production/frame-templates.ts'
import type { FrameElement } from '../../../../common/production/remake-export.ts'
import { classNames } from '../../../kit/class-names.ts'
import { arrowStep } from '../../../kit/fields/arrow-step.ts'
import { Spinner } from '../../../kit/progress.tsx'
import { useStore } from '../../../kit/use-store.ts'
import { cornerCursor } from '../../../thumbnail-editor/canvas/handles.ts'
import { boxCentre, type Corner, cornerPoint, corners } from '../../../thumbnail-editor/scene/geometry.ts'
import type { Point, Size } from '../../../thumbnail-editor/scene/scene.ts'
import { changeElement, type FrameEditor, select } from './frame-editor.ts'
import { frameElementLabel, moveElement, onStage, resizeLogo, usualLook } from './frame-elements.ts'
import styles from './frame-stage.module.css'
import { useLogoDrop } from './use-logo-drop.ts'

/**
 * One drag from press to release. Each movement is worked out afresh from the state at the press,
 * not from the previous movement, so going back to the starting point gives back the starting
 * element.
 */
interface Gesture {
  /** How it was when the pointer took hold of it. */
  readonly element: FrameElement
  /**
   * In stage pixels, as pointOf gives them, not in those of the window.
   */
  readonly from: Point
  /**
   * Measured once, at the press, from the HTML element that was pressed. Resizing by a corner
   * makes no use of it.
   */
  readonly shown: Size
  /** Of a logo that is made larger or smaller. */
  readonly corner: Corner | null
  /**
   * Drawn in place of the stored element until the gesture ends.
   */
  readonly now: FrameElement
}

/**
 * The size in layout, which CSS rotation doesn't alter. A text has to be measured, for its box
 * follows from its content, up to the maxWidth that textLook sets.
 */
const shownSize = ({ offsetWidth: w, offsetHeight: h }: HTMLElement): Size => ({ w, h })

/** The frame as it will look, with texts and logo to be moved about on it. */
export function FrameStage({ editor, frameSrc }: { readonly editor: FrameEditor; readonly frameSrc: string | null }) {
  const elements = useStore(editor.store, (record) => record.elements)
  const selected = useStore(editor.store, (record) => record.selected)
  const skin = useStore(editor.store, (record) => record.shownSkin)
  const stage = useRef<HTMLFieldSetElement>(null)
  const [gesture, setGesture] = useState<Gesture | null>(null)

  /** In pixels of the stage, wherever the page has scrolled to meanwhile and however large it is shown. */
  const pointOf = ({ clientX, clientY }: PointerEvent): Point => {
    // Without a mounted stage the empty DOMRect gives zeros, which the next line copes with.
    const { left, top, width } = stage.current?.getBoundingClientRect() ?? new DOMRect()
    // With the stage shown at half its own width the scale is 2, so a pointer 50 pixels right of
    // its left edge is at x = 100. A width of zero counts as unscaled instead of dividing by zero.
    // The one factor serves both axes, so the stage has to keep its proportions.
    const scale = frameStage.width / (width || frameStage.width)
    return { x: (clientX - left) * scale, y: (clientY - top) * scale }
  }
  const take = (event: PointerEvent<HTMLElement>, element: FrameElement, corner: Corner | null = null) => {
    // Other buttons than the main one start no drag.
    if (event.button !== 0) return
    // Movements and the release now keep going to the pressed element, even outside the stage, and
    // bubble from there to the handlers on the fieldset.
    event.currentTarget.setPointerCapture(event.pointerId)
    select(editor, element.id)
    setGesture({ element, from: pointOf(event), shown: shownSize(event.currentTarget), corner, now: element })
  }
  // Hands back the very object of the press when the pointer is where it began; drop compares by
  // identity to tell a click from a move. Otherwise a corner is given the pointer's position
  // itself, but a move the distance: pressed at x = 100 and now at 130, the element moves by 30.
  const follow = ({ element, from, shown, corner }: Gesture, event: PointerEvent): FrameElement => {
    const to = pointOf(event)
    if (to.x === from.x && to.y === from.y) return element
    return corner ? resizeLogo(element, corner, to) : moveElement(element, to.x - from.x, to.y - from.y, shown)
  }
  const drag = (event: PointerEvent) => {
    // Movements without a press, such as mere hovering, change nothing.
    if (gesture) setGesture({ ...gesture, now: follow(gesture, event) })
  }
  const drop = (event: PointerEvent) => {
    if (!gesture) return
    // From here, for the last movements may not have been drawn yet.
    const now = follow(gesture, event)
    const { x, y, w, h } = now
    // Copies place and size alone onto the element as the store holds it now, so that a text or
    // colour changed during the drag isn't put back. A plain click writes nothing.
    if (now !== gesture.element) changeElement(editor, now.id, (element) => ({ ...element, x, y, w, h }))
    setGesture(null)
  }
  const nudge = (event: KeyboardEvent<HTMLElement>, { id }: FrameElement) => {
    const step = arrowStep(event.key)
    if (!step) return
    // Otherwise the arrow keys would scroll the page as well.
    event.preventDefault()
    // Stage pixels per key press, so Shift with an arrow moves ten times as far.
    const far = event.shiftKey ? 10 : 1
    const shown = shownSize(event.currentTarget)
    changeElement(editor, id, (element) => moveElement(element, step[0] * far, step[1] * far, shown))
  }
  // Swaps in the dragged state, so that the picture follows the pointer while the store still has
  // the old place.
  const shownElements = elements.map((element) => (element.id === gesture?.element.id ? gesture.now : element))
  // Looked up among the shown elements, not the stored ones, so that the handles move along during
  // a drag. Undefined while a text or nothing is selected.
  const logo = shownElements.find(({ id, kind }) => id === selected && kind === 'logo')
  return (
    <fieldset
      ref={stage}
      className={styles.stage}
      aria-label="화면 배치"
      onPointerDown={(event) => {
        // Presses on children bubble up to here as well, but with another target, and mustn't
        // clear the selection that take has just made.
        if (event.target === event.currentTarget) select(editor, null)
      }}
      onPointerMove={drag}
      onPointerUp={drop}
      onPointerCancel={() => setGesture(null)}
    >
      {frameSrc ? (
        <img className={styles.film} src={frameSrc} alt="" draggable={false} />
      ) : (
        <p className={styles.waiting}>
          <Spinner />
          영상 불러오는 중…
        </p>
      )}
      {skin && <img className={styles.skin} src={skin} alt="" draggable={false} />}
      {shownElements.map((element) => (
        <StageElement
          key={element.id}
          editor={editor}
          element={element}
          isSelected={element.id === selected}
          onTake={(event) => take(event, element)}
          onKey={(event) => nudge(event, element)}
        />
      ))}
      {logo &&
        corners.map((corner) => {
          const { x, y } = cornerPoint(logo, corner)
          return (
            <span
              key={corner}
              className={styles.handle}
              style={{ left: x, top: y, cursor: cornerCursor(logo, corner) }}
              onPointerDown={(event) => take(event, logo, corner)}
            />
          )
        })}
    </fieldset>
  )
}

interface StageElementProps {
  readonly editor: FrameEditor
  readonly element: FrameElement
  readonly isSelected: boolean
  readonly onTake: (event: PointerEvent<HTMLElement>) => void
  readonly onKey: (event: KeyboardEvent<HTMLElement>) => void
}

function StageElement({ editor, element, isSelected, onTake, onKey }: StageElementProps) {
  // Called for texts too, since hooks can't be called conditionally; only a logo gets the handlers
  // below.
  const [isOver, dropHandlers] = useLogoDrop(editor)
  const { id, kind, text, src, rotate } = element
  const isLogo = kind === 'logo'
  const centre = boxCentre(element)
  return (
    <button
      type="button"
      className={classNames(
        styles.element,
        isLogo ? styles.logo : styles.text,
        isSelected && styles.selected,
        isOver && styles.over,
      )}
      style={{
        left: centre.x,
        top: centre.y,
        rotate: `${rotate}deg`,
        ...(isLogo ? logoLook(element) : textLook(element)),
      }}
      aria-label={frameElementLabel(id)}
      aria-pressed={isSelected}
      title="끌어서 옮기기 · 화살표 키로 조금씩"
      onPointerDown={onTake}
      onFocus={() => select(editor, id)}
      onKeyDown={onKey}
      {...(isLogo && dropHandlers)}
    >
      {isLogo ? src ? <img src={src} alt="" draggable={false} /> : <span className={styles.noLogo}>로고</span> : text}
    </button>
  )
}

const logoLook = ({ w, h, opacity }: FrameElement): CSSProperties => ({ width: w, height: h, opacity: opacity ?? 1 })

/**
 * Font size and outline width are kept in the scale of the export and brought to that of the stage
 * here, while the usual values are used as they are. The comparison with undefined lets a stored 0
 * stand. Without an outline no stroke is set at all.
 */
function textLook(element: FrameElement): CSSProperties {
  const { w, color, opacity = 1, font_size, outline, outline_color, outline_width } = element
  const stroke = outline_width === undefined ? usualLook.outlineWidth : onStage(outline_width)
  return {
    maxWidth: w,
    color,
    opacity,
    fontSize: font_size === undefined ? usualLook.fontSize : onStage(font_size),
    ...(outline && { WebkitTextStroke: `${stroke}px ${outline_color ?? usualLook.outlineColor}` }),
  }
}
