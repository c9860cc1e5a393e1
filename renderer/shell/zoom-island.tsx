/*
 * Shows the zoom level and changes it through the desktop service, in a panel that slides between
 * an open and a closed position. The service holds the real level: the component asks for it on
 * mount and after the pixel ratio changes, and each button stores the state the service answers
 * with. Three pieces of state place the panel: `open` is where it rests, `dragOffset` overrides
 * that while the grip is held, and `pillHidden` takes the controls away once it is closed. Opening
 * must unhide the controls first; closing hides them only after the slide has ended.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { classNames } from '../kit/class-names.ts'
import { aboveDialogs, modalStack } from '../kit/dialogs/modal-stack.ts'
import { Icon } from '../kit/icon.tsx'
import { ignoreFailure, useDesktop } from '../kit/service/desktop-context.ts'
import styles from './zoom-island.module.css'
import {
  clampIslandOffset,
  islandClosedOffset,
  islandOpenAfterDrag,
  type ZoomState,
  zoomEpsilon,
  zoomMaxLevel,
  zoomMinLevel,
  zoomPercentOf,
  zoomStep,
} from './zoom-levels.ts'

/**
 * Path data for Icon. The zoomIn path is the zoomOut path with one more upright stroke, so a
 * change to the lens belongs in both.
 */
const zoomIslandIcons = {
  zoomOut: 'M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13zM15.3 15.3L20 20M7.8 10.5h5.4',
  zoomIn: 'M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13zM15.3 15.3L20 20M7.8 10.5h5.4M10.5 7.8v5.4',
  reset: 'M5 12a7 7 0 1 0 2.3-5.2M7.5 3v4.2h4.2',
  close: 'M6.5 6.5l11 11M17.5 6.5l-11 11',
} as const

/**
 * What a drag needs to remember from its start. Each move is reckoned from here and not from the
 * move before, so rounding and clamping don't add up.
 */
interface Drag {
  readonly pointerId: number
  readonly startY: number
  readonly startOffset: number
}

/** The window's zoom control: a panel at the top that is pulled down by its grip. */
export function ZoomIsland() {
  const desktop = useDesktop()
  // Stands in until the service answers: level 0 with factor 1, which reads 100%.
  const [zoom, setZoom] = useState<ZoomState>({ level: 0, factor: 1 })
  const [open, setOpen] = useState(false)
  // Null means no drag. Zero is a real offset, that of the fully open island.
  const [dragOffset, setDragOffset] = useState<number | null>(null)
  // Hidden, not only out of sight, so that the keyboard doesn't find the controls of a closed island.
  const [pillHidden, setPillHidden] = useState(true)
  // A ref, since the handlers must see a drag start or end at once, without waiting for a render.
  const drag = useRef<Drag | null>(null)
  const island = useRef<HTMLDivElement>(null)
  const grip = useRef<HTMLButtonElement>(null)

  useEffect(() => {
    // An answer may arrive after unmounting or after `desktop` has changed; it is dropped then.
    let mounted = true
    const adopt = async () => {
      const state = await desktop.zoomGet()
      if (mounted) setZoom(state)
    }
    ignoreFailure(adopt())
    // Ctrl with + or − zooms past the island; the page notices by the size of its pixels.
    let ratio = window.devicePixelRatio
    // Plain window resizes leave the pixel ratio alone, so they cost no request.
    const notice = () => {
      if (window.devicePixelRatio === ratio) return
      ratio = window.devicePixelRatio
      ignoreFailure(adopt())
    }
    window.addEventListener('resize', notice)
    return () => {
      mounted = false
      window.removeEventListener('resize', notice)
    }
  }, [desktop])

  // Listens only while the island is open. The element is kept in a constant because the ref may
  // already be empty when the cleanup runs on unmount.
  useEffect(() => {
    const element = island.current
    if (!open || !element) return
    // Runs in the capture phase, so a handler deeper in the page that stops the event can't keep
    // the island open. A press on the grip counts as inside and is left to the drag handlers.
    const closeFromOutside = (event: Event) => {
      if (!(event.target instanceof Node && element.contains(event.target))) setOpen(false)
    }
    window.addEventListener('pointerdown', closeFromOutside, true)
    const leaveStack = modalStack().open({ element, modal: false, onEscape: () => setOpen(false) })
    return () => {
      window.removeEventListener('pointerdown', closeFromOutside, true)
      leaveStack()
      // The controls are about to hide; the focus must not go down with them.
      if (element.contains(document.activeElement)) grip.current?.focus()
    }
  }, [open])

  // Takes the new state from the service's answer and not from the level asked for. If the call
  // fails, the old percentage stays.
  const changeLevel = (level: number) => {
    const change = async () => setZoom(await desktop.zoomSet(level))
    ignoreFailure(change())
  }

  const show = (nextOpen: boolean) => {
    if (nextOpen) setPillHidden(false)
    setOpen(nextOpen)
  }

  // The strip is scaled by 1 / factor, so pointer travel has to be multiplied by the factor to
  // match the island's own pixels. At factor 1.2, 10 pixels of pointer travel are 12 of offset.
  const travelOf = (event: PointerEvent, { startY }: Drag) => (event.clientY - startY) * zoom.factor

  // Takes the primary button only, and no second pointer while one is dragging. The capture keeps
  // moves and the release coming to the grip after the pointer has left it.
  const startDrag = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0 || drag.current) return
    event.currentTarget.setPointerCapture(event.pointerId)
    const startOffset = open ? 0 : islandClosedOffset
    drag.current = { pointerId: event.pointerId, startY: event.clientY, startOffset }
    setDragOffset(startOffset)
    setPillHidden(false)
  }

  // With no drag the id compares as undefined, so this one test turns away both stray moves and
  // other pointers.
  const moveDrag = (event: PointerEvent) => {
    const current = drag.current
    if (current?.pointerId !== event.pointerId) return
    setDragOffset(clampIslandOffset(current.startOffset + travelOf(event, current)))
  }

  // Also serves as the grip's click: a press with under 4 pixels of travel toggles the island.
  // Otherwise the nearer position wins: from closed, a travel of 30 gives -46 + 30 = -16, above
  // the middle at -23, so it opens; a travel of 20 gives -26 and it stays closed. A cancelled
  // pointer settles the same way.
  const endDrag = (event: PointerEvent) => {
    const current = drag.current
    if (current?.pointerId !== event.pointerId) return
    drag.current = null
    const travel = travelOf(event, current)
    const nextOpen = islandOpenAfterDrag(open, travel)
    // Hands the position back to `open`, which the next call sets; both land in the same render.
    setDragOffset(null)
    show(nextOpen)
    // Already where it belongs, so no movement will come to an end and hide the controls.
    if (!nextOpen && clampIslandOffset(current.startOffset + travel) === islandClosedOffset) setPillHidden(true)
  }

  // The grip has no click handler, so the keys need their own. A held key repeats, and without the
  // check the island would flap open and shut.
  const toggleByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    event.preventDefault()
    if (!event.repeat) show(!open)
  }

  const { level, factor } = zoom
  const offset = dragOffset ?? (open ? 0 : islandClosedOffset)
  return (
    <div className={styles.strip} {...aboveDialogs}>
      <div className={styles.scale} style={{ transform: `scale(${1 / factor})` }}>
        <div
          ref={island}
          className={classNames(styles.island, dragOffset !== null && styles.dragged)}
          style={{ transform: `translateY(${offset}px)` }}
          onTransitionEnd={(event) => {
            // Transitions of the controls inside bubble up here too, so only the island's own
            // counts. One that ends while it is open or dragged must not hide anything.
            if (event.target === event.currentTarget && !open && dragOffset === null) setPillHidden(true)
          }}
        >
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame and a legend */}
          <div className={classNames(styles.pill, pillHidden && styles.hidden)} role="group" aria-label="화면 배율">
            <Control
              label="축소"
              disabled={level <= zoomMinLevel + zoomEpsilon}
              onPress={() => changeLevel(level - zoomStep)}
              icon={zoomIslandIcons.zoomOut}
            />
            <span className={styles.percent} aria-live="polite">{`${zoomPercentOf(level)}%`}</span>
            <Control
              label="확대"
              disabled={level >= zoomMaxLevel - zoomEpsilon}
              onPress={() => changeLevel(level + zoomStep)}
              icon={zoomIslandIcons.zoomIn}
            />
            <span className={styles.separator} />
            <Control
              label="원래 크기"
              title="원래 크기 (100%)"
              disabled={Math.abs(level) < zoomEpsilon}
              onPress={() => changeLevel(0)}
              icon={zoomIslandIcons.reset}
            />
            <Control label="닫기" onPress={() => setOpen(false)} icon={zoomIslandIcons.close} />
          </div>
          <button
            ref={grip}
            type="button"
            className={styles.grip}
            aria-label={open ? '화면 배율 패널 닫기' : '화면 배율 패널 열기'}
            aria-expanded={open}
            onPointerDown={startDrag}
            onPointerMove={moveDrag}
            onPointerUp={endDrag}
            onPointerCancel={endDrag}
            onKeyDown={toggleByKey}
          >
            <span className={styles.bar} />
          </button>
        </div>
      </div>
    </div>
  )
}

interface ControlProps {
  readonly label: string
  readonly title?: string
  readonly icon: string
  readonly disabled?: boolean
  readonly onPress: () => void
}

function Control({ label, title = label, icon, disabled, onPress }: ControlProps) {
  return (
    <button
      type="button"
      className={styles.control}
      aria-label={label}
      title={title}
      disabled={disabled}
      onClick={onPress}
    >
      <Icon path={icon} strokeWidth={1.8} />
    </button>
  )
}
