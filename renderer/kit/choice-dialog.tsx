/*
 * Asks the user one question at a time and hands the answer back through a promise. The hook keeps
 * one desk for its component; asking stores the request with its resolver and puts both into React
 * state, from which `element` is drawn. A chosen button, closing the layer, `dismiss`, a newer
 * question and unmounting all end in `settle`, which takes the dialog away and resolves the
 * promise.
 */
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import styles from './choice-dialog.module.css'
import { classNames } from './class-names.ts'
import { ModalLayer } from './modal-layer.tsx'

export interface Choice {
  readonly key: string
  readonly label: string
  /** Without it, the first choice is the primary one. */
  readonly primary?: boolean
  readonly disabled?: boolean
  /** Why it can't be chosen; shown under it. */
  readonly reason?: string
}

export interface ChoiceRequest {
  readonly title: string
  /** Line breaks are shown. */
  readonly body?: string
  readonly choices: readonly Choice[]
}

interface OpenChoice {
  readonly request: ChoiceRequest
  readonly resolve: (key: string | null) => void
}

/** Holds the one open question; a newer one takes its place. */
class ChoiceDesk {
  readonly #show: (open: OpenChoice | null) => void
  #open: OpenChoice | null = null

  constructor(show: (open: OpenChoice | null) => void) {
    this.#show = show
  }

  readonly ask = (request: ChoiceRequest): Promise<string | null> => {
    // Answers the older question with null first. Once `#open` is overwritten its resolver is
    // lost, and whoever awaits it would wait forever.
    this.settle(null)
    return new Promise((resolve) => {
      this.#open = { request, resolve }
      this.#show(this.#open)
    })
  }

  readonly settle = (key: string | null): void => {
    const open = this.#open
    if (!open) return
    // Cleared before resolving, so that a second call for the same question, such as the unmount
    // after a click, finds nothing and returns.
    this.#open = null
    this.#show(null)
    open.resolve(key)
  }
}

export interface ChoiceDialog {
  /** The chosen key, or null when the user chose none. */
  ask(request: ChoiceRequest): Promise<string | null>
  dismiss(): void
  /** To be drawn somewhere in the screen that asks. */
  readonly element: ReactNode
}

/** A question with as many answers as it needs. */
export function useChoiceDialog(): ChoiceDialog {
  const [open, setOpen] = useState<OpenChoice | null>(null)
  // Kept in state so that later renders share one desk; a new one would not know the open
  // question's resolver.
  const [desk] = useState(() => new ChoiceDesk(setOpen))
  useEffect(() => () => desk.settle(null), [desk])
  const [dismiss] = useState(() => () => desk.settle(null))
  return {
    ask: desk.ask,
    dismiss,
    element: open && <ChoiceBox key={open.request.title} request={open.request} onSettle={desk.settle} />,
  }
}

interface ChoiceBoxProps {
  readonly request: ChoiceRequest
  readonly onSettle: (key: string | null) => void
}

function ChoiceBox({ request, onSettle }: ChoiceBoxProps) {
  const id = useId()
  const primaryButton = useRef<HTMLButtonElement>(null)
  // `??` lets an explicit false take the first choice out of the primary role; only a missing
  // value falls back to the position.
  const isPrimary = (choice: Choice, index: number) => choice.primary ?? index === 0
  // The first choice that is both primary and enabled. If choice 0 is primary by default but
  // disabled, choice 1 doesn't step in: the result is -1 and no button gets the ref.
  const focused = request.choices.findIndex((choice, index) => isPrimary(choice, index) && !choice.disabled)
  return (
    <ModalLayer
      role="alertdialog"
      labelledBy={`${id}-title`}
      {...(request.body ? { describedBy: `${id}-body` } : {})}
      initialFocus={primaryButton}
      className={styles.box}
      onClose={() => onSettle(null)}
    >
      <h2 id={`${id}-title`} className={styles.title}>
        {request.title}
      </h2>
      {request.body && (
        <p id={`${id}-body`} className={styles.copy}>
          {request.body}
        </p>
      )}
      {request.choices.map((choice, index) => (
        <div key={choice.key}>
          <button
            ref={index === focused ? primaryButton : null}
            type="button"
            className={classNames(styles.choice, isPrimary(choice, index) && styles.primary)}
            disabled={choice.disabled}
            onClick={() => onSettle(choice.key)}
          >
            {choice.label}
          </button>
          {choice.disabled && choice.reason && <p className={styles.reason}>{choice.reason}</p>}
        </div>
      ))}
    </ModalLayer>
  )
}
