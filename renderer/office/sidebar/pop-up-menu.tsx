/*
 * Offers a three-dot button and the menu that it opens. The parent owns `open`; the button, a
 * press outside the menu and Escape merely ask for a change through `onToggle`. While open, the
 * menu is rendered into the document body, placed by the button's position on screen, and
 * registered with the modal stack until it unmounts.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { moveFocusWithArrows } from '../../kit/arrow-focus.ts'
import { focusableIn } from '../../kit/focusable.ts'
import { modalStack } from '../../kit/modal-stack.ts'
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
        <Menu label={label} minWidth={minWidth} above={() => button.current} onClose={() => onToggle(false)}>
          {children}
        </Menu>
      )}
    </>
  )
}

interface MenuProps extends Pick<MenuButtonProps, 'label' | 'minWidth' | 'children'> {
  readonly above: () => HTMLElement | null
  readonly onClose: () => void
}

const gapPx = 4

function Menu({ label, minWidth, above, onClose, children }: MenuProps) {
  const menu = useRef<HTMLDivElement>(null)
  // The effect below registers its Escape handler once, so the handler reads the newest `onClose`
  // from here; otherwise it would keep calling the one from the first render.
  const latestClose = useRef(onClose)
  latestClose.current = onClose
  // Measured once, as the menu mounts. In a window of 1000 by 800, a button with its right edge at
  // 900 and its top at 700 gives right 100 and bottom 104. Without an anchor this is undefined,
  // and spreading it sets no position.
  const [place] = useState(() => {
    const anchor = above()?.getBoundingClientRect()
    return anchor && { right: window.innerWidth - anchor.right, bottom: window.innerHeight - anchor.top + gapPx }
  })
  // Runs before the browser paints, so the first entry already has the focus when the menu
  // appears. The function that the modal stack returned serves as the cleanup.
  useLayoutEffect(() => {
    const element = menu.current
    if (!element) return
    const close = modalStack().open({ element, modal: true, onEscape: () => latestClose.current() })
    focusableIn(element)[0]?.focus()
    return close
  }, [])
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes the menu with Escape
    <div
      className={styles.cover}
      onMouseDown={(event) => {
        // Presses on the entries bubble up to the cover as well; only one on the cover itself
        // closes the menu.
        if (event.target !== event.currentTarget) return
        // Keeps the browser from moving the focus to whatever lies under the pointer.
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
        style={{ minWidth, ...place }}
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
 * Only calls `onClick`. The menu stays open unless the handler has the parent set `open` to false.
 */
export function MenuEntry({ children, hint, onClick }: MenuEntryProps) {
  return (
    <button type="button" role="menuitem" className={styles.entry} onClick={onClick}>
      {children}
      {hint && <span className={styles.hint}>{hint}</span>}
    </button>
  )
}
