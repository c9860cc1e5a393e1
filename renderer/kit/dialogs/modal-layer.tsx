import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { classNames } from '../class-names.ts'
import { focusableIn } from '../fields/focusable.ts'
import { takeAccents } from '../team-accents.ts'
import styles from './modal-layer.module.css'
import { modalStack } from './modal-stack.ts'

interface ModalLayerProps {
  /** Escape, or a press on the backdrop. */
  readonly onClose: () => void
  readonly children: ReactNode
  /** Name for assistive technology: a text, or the id of the element that shows it. */
  readonly label?: string
  readonly labelledBy?: string
  readonly describedBy?: string
  readonly role?: 'dialog' | 'alertdialog'
  /** Takes the focus on opening; without it, the first element that can. */
  readonly initialFocus?: RefObject<HTMLElement | null>
  readonly className?: string | undefined
  readonly backdropClassName?: string | undefined
  readonly tone?: 'dark' | 'light'
  /** A press that is not on the layer's content closes it; turn off where unsaved work would be lost. */
  readonly closeOnBackdrop?: boolean
}

/**
 * A modal window: mounted is open. It takes the focus, keeps Tab inside, closes on Escape while nothing lies above it,
 * and gives the focus back to where it was.
 */
export function ModalLayer(props: ModalLayerProps) {
  const { initialFocus, onClose, closeOnBackdrop = true } = props
  const placeRef = useRef<HTMLSpanElement>(null)
  const layerRef = useRef<HTMLDivElement>(null)
  const escapePressed = useEffectEvent(onClose)

  useLayoutEffect(() => {
    const layer = layerRef.current
    if (!layer) return
    if (placeRef.current) takeAccents(placeRef.current, layer)
    const close = modalStack().open({ element: layer, modal: true, onEscape: () => escapePressed() })
    const takeFocus = () => {
      const target = initialFocus?.current ?? focusableIn(layer)[0] ?? layer
      target.focus()
    }
    takeFocus()
    // What opened the layer may still move the focus in the same turn.
    const frame = requestAnimationFrame(() => {
      if (modalStack().topmost?.element === layer && !layer.contains(document.activeElement)) takeFocus()
    })
    return () => {
      cancelAnimationFrame(frame)
      close()
    }
  }, [initialFocus])

  return (
    <>
      {/* Marks where the layer belongs: it has the accents of the desk that opened it. */}
      <span ref={placeRef} hidden />
      {createPortal(
        // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes the layer with Escape
        <div
          className={classNames(styles.backdrop, props.tone === 'light' && styles.light, props.backdropClassName)}
          onMouseDown={(event) => {
            if (event.target !== event.currentTarget) return
            // Else the browser would take the focus away again from the element that just got it back.
            event.preventDefault()
            // The second press of the double click that opened the layer isn't meant for it.
            if (closeOnBackdrop && event.detail < 2) onClose()
          }}
        >
          {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles it can have support the attribute */}
          <div
            ref={layerRef}
            className={classNames(styles.layer, props.className)}
            role={props.role ?? 'dialog'}
            aria-modal="true"
            aria-label={props.label}
            aria-labelledby={props.labelledBy}
            aria-describedby={props.describedBy}
            tabIndex={-1}
          >
            {props.children}
          </div>
        </div>,
        document.body,
      )}
    </>
  )
}
