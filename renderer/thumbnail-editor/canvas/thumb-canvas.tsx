/*
 * Shows the thumbnail on a canvas with the selection overlay on top, and passes pointer, keys and
 * menu on to the editor. Events are first converted from places on the page to canvas coordinates,
 * then go to the controller or to editor actions, which change the stores. The stores in turn
 * render this component again and ask for a new drawing. Drawing runs beside React in an animation
 * frame, so many changes between two frames cost one drawing.
 */
import { type MouseEvent, type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { endAll } from '../../../common/end-all.ts'
import { patchStore } from '../../../common/store.ts'
import { useStore } from '../../kit/use-store.ts'
import { stickerOf } from '../document/thumb-edit.ts'
import { effectiveOrder, isLocked, select, type ThumbEditor } from '../editor/editor.ts'
import { everythingAt, hitAt, measureAnew, sceneOf, selectionIsLost } from '../editor/editor-scene.ts'
import { moveElement } from '../editor/layer-actions.ts'
import { endMode, startCrop } from '../editor/picture-modes.ts'
import { layerRow } from '../panels/layer-rows.ts'
import { OverlapMenu } from '../panels/overlap-menu.tsx'
import { drawOrder, renderThumb } from '../scene/compositor.ts'
import { loadThumbFonts } from '../scene/fonts.ts'
import { canvasHeight, canvasWidth, isTextElement, textLineIdOf } from '../scene/scene.ts'
import { SteadyLayers } from '../scene/steady-layers.ts'
import { CanvasController, type CanvasPointer } from './canvas-controller.ts'
import { pressCanvasKey } from './canvas-keys.ts'
import { SelectionOverlay } from './selection-overlay.tsx'
import styles from './thumb-canvas.module.css'

interface ThumbCanvasProps {
  readonly editor: ThumbEditor
  /**
   * Created by the parent and filled here, so that the parent can reach the canvas element too.
   */
  readonly canvas: { current: HTMLCanvasElement | null }
  readonly mod: string
  readonly onShortcuts: () => void
}

const rim = 8
/**
 * Used to choose the side of the pointer on which the menu opens, so it should match the width the
 * menu really has.
 */
const menuWidth = 248

/**
 * The ids of the text fields in the panel have to be built with this, or a double click on a text
 * finds no field to select.
 */
export const textInputId = (elementId: string): string =>
  isTextElement(elementId) && textLineIdOf(elementId) === null
    ? `thumb-${elementId}`
    : `thumb-line-${textLineIdOf(elementId)}`

/** The picture, edited where it is. */
export function ThumbCanvas({ editor, canvas, mod, onShortcuts }: ThumbCanvasProps) {
  const area = useRef<HTMLDivElement>(null)
  // Made once and kept between renders, so a drag carries on while the stores it changes render
  // this component again.
  const [controller] = useState(() => new CanvasController(editor))
  const [scale, setScale] = useState(1)
  const view = useStore(editor.view)
  const pointer = useStore(editor.pointer)
  // Frames and handles appear with the picture that they belong to.
  useStore(editor.pictures)
  useDrawing(editor, canvas)

  useLayoutEffect(() => {
    const element = canvas.current
    if (!element) return
    // A canvas shown 640 wide has a scale of 0.5 at a canvas width of 1280. A hidden one has width
    // 0 and falls back to 1, because sizes in the overlay are divided by the scale.
    const watch = new ResizeObserver(() => setScale(element.clientWidth / canvasWidth || 1))
    watch.observe(element)
    return () => watch.disconnect()
  }, [canvas])

  const at = (event: MouseEvent): CanvasPointer | null => {
    const box = canvas.current?.getBoundingClientRect()
    // Without a size there is no place to compute, and the division below would give no usable
    // number.
    if (!box?.width || !box.height) return null
    return {
      x: ((event.clientX - box.left) * canvasWidth) / box.width,
      y: ((event.clientY - box.top) * canvasHeight) / box.height,
      shift: event.shiftKey,
      alt: event.altKey,
      scale,
    }
  }
  const press = (event: PointerEvent<HTMLElement>) => {
    const place = at(event)
    // Other buttons are ignored here; the right one arrives through the context menu event.
    if (event.button !== 0 || !place) return
    try {
      // Keeps moves and the release coming while the pointer is outside the area. It throws when
      // the pointer is no longer active.
      event.currentTarget.setPointerCapture(event.pointerId)
    } catch {
      // The drag then ends at the edge.
    }
    // The keys of the canvas only arrive while the area has the focus. The page must not jump when
    // it gets it.
    event.currentTarget.focus({ preventScroll: true })
    controller.press(place)
  }
  const doubleClick = (event: MouseEvent) => {
    const place = at(event)
    if (!place || isLocked(view)) return
    // While a mode is open, a double click anywhere ends it and does nothing else.
    if (view.mode) {
      endMode(editor, true)
      return
    }
    const hit = hitAt(editor, place, scale)
    const picture = hit && stickerOf(view.edit, hit.id)
    if (picture) startCrop(editor, picture.id)
    else if (hit && isTextElement(hit.id)) {
      const input = document.getElementById(textInputId(hit.id))
      if (input instanceof HTMLInputElement) input.select()
    }
  }
  const openMenu = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault()
    const place = at(event)
    const box = area.current?.getBoundingClientRect()
    if (!place || !box) return
    const left = event.clientX - box.left
    // In an area 1000 wide a click at 800 doesn't fit, since 800 + 248 is 1048, so the menu opens
    // to the left at 552. It never starts left of the area.
    const fits = left + menuWidth <= box.width
    controller.openMenu(place, fits ? left : Math.max(0, left - menuWidth), event.clientY - box.top)
  }
  const closeMenu = () => {
    // Rows of the menu set the hovered element, so that has to go along with the menu.
    patchStore(editor.pointer, { menu: null, hover: null })
    area.current?.focus({ preventScroll: true })
  }
  const { menu, drag, cursor, hover } = pointer
  const order = effectiveOrder(editor)
  // Stays -1 without a selection or when it isn't in the order; the menu then offers no moves.
  const place = view.selection === null ? -1 : order.indexOf(view.selection)
  const under = menu ? everythingAt(editor, menu.at) : []
  return (
    <div className={styles.frame}>
      <div
        ref={area}
        role="application"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it takes the keys of the canvas
        tabIndex={0}
        aria-label="썸네일 미리보기 — 요소를 눌러 고르고 방향키로 옮겨요. 우클릭하면 겹친 것을 고르고 순서를 바꿔요. 물음표 키로 단축키를 볼 수 있어요"
        className={styles.area}
        style={{ cursor: drag === 'rotate' ? 'grabbing' : (cursor ?? (hover && !view.mode ? 'move' : 'default')) }}
        onPointerDown={press}
        onPointerMove={(event) => {
          const now = at(event)
          if (now) controller.move(now)
        }}
        onPointerUp={() => controller.release()}
        onPointerCancel={() => controller.release()}
        onPointerLeave={() => controller.leave()}
        onKeyDown={(event) => {
          // Keys that aren't used here keep their effect in the browser.
          if (pressCanvasKey(editor, controller, event, onShortcuts)) event.preventDefault()
        }}
        onDoubleClick={doubleClick}
        onContextMenu={openMenu}
      >
        <canvas ref={canvas} width={canvasWidth} height={canvasHeight} className={styles.canvas} />
        <SelectionOverlay
          editor={editor}
          pointer={pointer}
          mode={view.mode}
          selection={view.selection}
          scale={scale}
          rim={rim}
          className={styles.overlay ?? ''}
        />
      </div>
      {isLocked(view) && <p className={styles.fetching}>저장된 썸네일을 불러오는 중…</p>}
      {menu && under.length > 0 && (
        <OverlapMenu
          left={menu.left}
          top={menu.top}
          rows={under.map(({ id }) => layerRow(editor, id, order))}
          selected={view.selection}
          order={place < 0 ? null : { forward: place < order.length - 1, backward: place > 0 }}
          mod={mod}
          onPick={(id) => {
            select(editor, id)
            closeMenu()
          }}
          onHover={(id) => patchStore(editor.pointer, { hover: id })}
          onOrder={(move) => {
            // The menu stays open, so an element can be moved several steps in a row.
            if (view.selection !== null) moveElement(editor, view.selection, move)
          }}
          onClose={closeMenu}
        />
      )}
    </div>
  )
}

/** Draws whenever something has changed, once a picture of the screen, and again when a font has arrived. */
function useDrawing(editor: ThumbEditor, canvas: ThumbCanvasProps['canvas']): void {
  useEffect(() => {
    // Holds the id of the frame that was asked for; 0 means none is waiting.
    let frame = 0
    let drawn: unknown = null
    let isExact = true
    const steady = new SteadyLayers()
    let fontsOf = ''
    const draw = () => {
      // Cleared before anything else, so that changes made while drawing can ask for the next
      // frame.
      frame = 0
      const scene = sceneOf(editor)
      const isDragging = editor.pointer.get().drag !== null
      // Scenes are compared by identity. The same scene is drawn once more after a drag, because
      // the drawing during the drag went through the steady layers and doesn't count as exact.
      if (scene === drawn && (isDragging || isExact)) return
      drawn = scene
      isExact = !isDragging
      const context = canvas.current?.getContext('2d')
      if (context && isDragging) steady.draw(context, drawOrder(editor.measure, scene))
      else if (context) {
        // Layers kept from one drag mustn't turn up in the next.
        steady.forget()
        renderThumb(context, editor.measure, scene)
      }
      // Selecting changes the view, which asks for another frame.
      if (selectionIsLost(editor)) select(editor, null)
      const blocks = [scene.top, scene.bottom, ...scene.extra]
      const fonts = blocks.map(({ font, text }) => `${font} ${text}`).join('\n')
      if (fonts === fontsOf) return
      // Set before loading starts, so later frames with the same fonts and texts don't load them
      // again.
      fontsOf = fonts
      void loadThumbFonts(blocks, document.fonts).then(() => {
        // The texts or fonts changed while these were loading, and a newer load is now
        // responsible.
        if (fonts !== fontsOf) return
        measureAnew(editor)
        // The boxes of the texts have changed too, and the frames around them with them.
        editor.pictures.update((pictures) => new Map(pictures))
      })
    }
    const ask = () => {
      // Asks only when no frame is waiting, however many stores change.
      frame ||= requestAnimationFrame(draw)
    }
    const leaves = [editor.view, editor.pictures, editor.pointer, editor.input].map((store) => store.subscribe(ask))
    ask()
    return () => {
      // Both are needed: a waiting frame would still draw after the component is gone, and the
      // stores would keep asking for more.
      cancelAnimationFrame(frame)
      endAll(leaves)
    }
  }, [editor, canvas])
}
