/*
 * Draws a modal dialog with a list of layers beside the panel of the selected one, and offers a
 * separate hook that turns a paste anywhere in the window into a call. The dialog holds no
 * selection of its own: a click passes the layer's id to onSelect, and the caller answers with a
 * new selected and matching children. The hook shares nothing with the dialog and hands no data
 * over, so its callback has to fetch the picture by itself.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { ModalLayer } from '../kit/dialogs/modal-layer.tsx'
import { moveFocusWithArrows } from '../kit/fields/arrow-focus.ts'
import { LedDot } from '../kit/led-dot.tsx'
import { LayerIcon } from './controls/layer-icon.tsx'
import styles from './layered-dialog.module.css'

export interface DialogLayer {
  readonly id: string
  readonly title: string
  readonly summary: string
  /** The lamp beside it: something of the user's own is set. */
  readonly lit: boolean
  readonly tone: string
}

interface LayeredDialogProps {
  readonly title: string
  readonly layers: readonly DialogLayer[]
  readonly selected: string
  readonly onSelect: (layer: string) => void
  readonly onClose: () => void
  /** What the selected layer holds. */
  readonly children: ReactNode
}

const lampColor = '#3de07a'

/** How a desk's videos look and sound: layers on the left, the selected one's dials on the right. No button saves. */
export function LayeredDialog({ title, layers, selected, onSelect, onClose, children }: LayeredDialogProps) {
  // Goes to the button of the selected layer, so that ModalLayer can begin with the focus there.
  // It stays null if selected matches no layer.
  const current = useRef<HTMLButtonElement>(null)
  return (
    <ModalLayer label={`${title} · 스타일`} className={styles.dialog} initialFocus={current} onClose={onClose}>
      <header className={styles.header}>
        <span className={styles.mark}>STYLE</span>
        <h3 className={styles.title}>{`${title} · 스타일`}</h3>
        <span className={styles.saved}>
          <LedDot on={true} color={lampColor} />
          고르면 바로 저장돼요
        </span>
        <button type="button" className={styles.close} aria-label="닫기" onClick={onClose}>
          ×
        </button>
      </header>
      <nav className={styles.layers} aria-label="스타일 층" onKeyDown={moveFocusWithArrows}>
        <p className={styles.caption}>LAYERS</p>
        {layers.map(({ id, title: name, summary, lit, tone }) => {
          const isCurrent = id === selected
          return (
            <button
              key={id}
              ref={isCurrent ? current : null}
              type="button"
              className={classNames(styles.layer, isCurrent && styles.current)}
              style={{ '--tone': tone }}
              aria-current={isCurrent}
              onClick={() => onSelect(id)}
            >
              <LayerIcon kind={id} tone={tone} />
              <span className={styles.words}>
                <b>{name}</b>
                <span className={styles.summary}>{summary}</span>
              </span>
              <LedDot on={lit} color={lampColor} />
            </button>
          )
        })}
        <span className={styles.foot}>
          <Button look="quiet" onClick={onClose}>
            닫기
          </Button>
        </span>
      </nav>
      {children}
    </ModalLayer>
  )
}

/**
 * An input without a type attribute is a text field too, hence the :not. A range or a checkbox
 * doesn't match, so a paste while one has the focus still counts as outside a field.
 */
const textFields = 'textarea, input:not([type]), input:is([type="text"], [type="number"], [type="password"])'

/** A picture that is pasted anywhere goes where the screen wants it; text goes into fields as ever. */
export function usePastedPicture(paste: (() => void) | null): void {
  // An effect event sees the props of the latest render, so the listener below can be registered
  // once and still meet the current callback, or null when pictures aren't wanted.
  const onPaste = useEffectEvent((event: ClipboardEvent) => {
    const { target, clipboardData } = event
    const isField = target instanceof HTMLElement && (target.matches(textFields) || target.isContentEditable)
    // Words win inside a field: with "abc" on the clipboard the browser pastes as usual. If the
    // clipboard's text is empty or blank, or no field is the target, the callback runs without a
    // check that a picture is there.
    if (!paste || (isField && clipboardData?.getData('text').trim())) return
    paste()
  })
  useEffect(() => {
    // Kept in a constant because removeEventListener needs the very function that was added.
    const listener = (event: ClipboardEvent) => onPaste(event)
    window.addEventListener('paste', listener)
    return () => window.removeEventListener('paste', listener)
  }, [])
}
