/*
 * Draws a button that toggles a menu, and the menu itself as a portal in the document body under a
 * cover that catches presses outside it. Whether the menu is open belongs to the caller: the
 * button and the menu only report what they want through callbacks. While mounted, the menu is a
 * modal layer on the window's stack, which handles Escape and Tab and gives the focus back on
 * closing. A resize of the window closes it too.
 */
import { type CSSProperties, type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { moveFocusWithArrows } from '../fields/arrow-focus.ts'
import { focusableIn } from '../fields/focusable.ts'
import { keepInWindow } from './keep-in-window.ts'
import { modalStack } from './modal-stack.ts'
import styles from './pop-up-menu.module.css'

interface MenuButtonProps {
  /** Name for assistive technology. */
  readonly label: string
  readonly minWidth: number
  readonly open: boolean
  readonly onToggle: (open: boolean) => void
  /** `MenuEntry` elements. */
  readonly children: ReactNode
}

/** The three dots, and a menu that opens upwards from them. */
export function MenuButton({ label, minWidth, open, onToggle, children }: MenuButtonProps) {
  const button = useRef<HTMLButtonElement>(null)
  return (
    <>
      <button
        ref={button}
        type="button"
        className={styles.dots}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => onToggle(!open)}
      >
        ⋯
      </button>
      {open && (
        <PopUpMenu
          label={label}
          minWidth={minWidth}
          place={() => above(button.current)}
          onClose={() => onToggle(false)}
        >
          {children}
        </PopUpMenu>
      )}
    </>
  )
}

const gapPx = 4

/**
 * Offsets from the window's right and bottom edges, so the menu grows up and to the left. With a
 * window 800 high and a button whose top is at 700, bottom is 800 - 700 + 4 = 104, which leaves a
 * gap of 4 above the button.
 */
function above(anchor: HTMLElement | null): CSSProperties {
  const box = anchor?.getBoundingClientRect()
  return box ? { right: window.innerWidth - box.right, bottom: window.innerHeight - box.top + gapPx } : {}
}

interface PopUpMenuProps extends Pick<MenuButtonProps, 'label' | 'minWidth' | 'children'> {
  /** Where it opens; asked once. */
  readonly place: () => CSSProperties
  readonly onClose: () => void
  /** Where Escape does more than close the menu. */
  readonly onEscape?: () => void
}

/** Above everything, until something in it is chosen, or anything else pressed. */
export function PopUpMenu({ label, minWidth, place, onClose, onEscape = onClose, children }: PopUpMenuProps) {
  const menu = useRef<HTMLDivElement>(null)
  const escapePressed = useEffectEvent(onEscape)
  const windowResized = useEffectEvent(onClose)
  // Asked during the first render. The button's ref is set by then only if the button was mounted
  // earlier; a menu open from the button's very first render gets no offsets.
  const [placed] = useState(place)
  useLayoutEffect(() => {
    const element = menu.current
    if (!element) return
    keepInWindow(element)
    // Must come before the focus moves: the stack remembers the element focused at this moment and
    // gives the focus back to it.
    const close = modalStack().open({ element, modal: true, onEscape: () => escapePressed() })
    focusableIn(element)[0]?.focus()
    // What it stands beside moves away, and the menu itself may be left outside the window.
    const onResize = () => windowResized()
    window.addEventListener('resize', onResize)
    return () => {
      window.removeEventListener('resize', onResize)
      close()
    }
  }, [])
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes the menu with Escape
    <div
      className={styles.cover}
      onMouseDown={(event) => {
        // Presses inside the menu bubble up to here as well, and must not close it before their
        // click arrives.
        if (event.target !== event.currentTarget) return
        event.preventDefault()
        onClose()
      }}
    >
      <div
        ref={menu}
        role="menu"
        aria-label={label}
        tabIndex={-1}
        className={styles.menu}
        style={{ minWidth, ...placed }}
        onKeyDown={moveFocusWithArrows}
      >
        {children}
      </div>
    </div>,
    document.body,
  )
}

interface MenuEntryProps {
  readonly children: ReactNode
  readonly hint?: string
  readonly onClick: () => void
}

/**
 * Calls nothing but its own `onClick`; the menu stays until that handler has its owner close it.
 */
export function MenuEntry({ children, hint, onClick }: MenuEntryProps) {
  return (
    <button type="button" role="menuitem" className={styles.entry} onClick={onClick}>
      {children}
      {hint && <span className={styles.hint}>{hint}</span>}
    </button>
  )
}
