import { type ReactNode, useId, useRef, useState } from 'react'
import styles from './choice-dialog.module.css'
import { DialogButton } from './dialog-button.tsx'
import { ModalLayer } from './modal-layer.tsx'
import { useOpenQuestion } from './open-question.ts'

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

export interface ChoiceDialog {
  /** The chosen key, or null when the user chose none. */
  ask(request: ChoiceRequest): Promise<string | null>
  dismiss(): void
  /** To be drawn somewhere in the screen that asks. */
  readonly element: ReactNode
}

/** A question with as many answers as it needs. A newer one takes the place of an older one. */
export function useChoiceDialog(): ChoiceDialog {
  const [request, question] = useOpenQuestion<ChoiceRequest, string | null>(null)
  const [{ ask, dismiss }] = useState(() => ({
    ask: (next: ChoiceRequest) => {
      question.settle(null)
      return question.ask(next)
    },
    dismiss: () => question.settle(null),
  }))
  return {
    ask,
    dismiss,
    element: request && <ChoiceBox key={request.title} request={request} onSettle={question.settle} />,
  }
}

interface ChoiceBoxProps {
  readonly request: ChoiceRequest
  readonly onSettle: (key: string | null) => void
}

function ChoiceBox({ request, onSettle }: ChoiceBoxProps) {
  const id = useId()
  const primaryButton = useRef<HTMLButtonElement>(null)
  const isPrimary = (choice: Choice, index: number) => choice.primary ?? index === 0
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
          <DialogButton
            ref={index === focused ? primaryButton : null}
            look={isPrimary(choice, index) ? 'accent' : undefined}
            wide
            disabled={choice.disabled}
            onClick={() => onSettle(choice.key)}
          >
            {choice.label}
          </DialogButton>
          {choice.disabled && choice.reason && <p className={styles.reason}>{choice.reason}</p>}
        </div>
      ))}
    </ModalLayer>
  )
}
