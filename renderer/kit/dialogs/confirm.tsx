/*
 * Lets code anywhere under the provider ask a yes-or-no question and await the answer as a
 * boolean. The provider keeps at most one open question through `useOpenQuestion` and draws the
 * dialog while there is something to show. Cancel, Escape and a press on the backdrop all settle
 * it with false, the confirming button with true. Settling clears the shown options first and then
 * resolves the promise the caller awaits.
 */
import { createContext, type ReactNode, useContext, useId, useRef, useState } from 'react'
import { classNames } from '../class-names.ts'
import { Icon } from '../icon.tsx'
import styles from './confirm.module.css'
import { DialogButton } from './dialog-button.tsx'
import { ModalLayer } from './modal-layer.tsx'
import { useOpenQuestion } from './open-question.ts'

export interface ConfirmOptions {
  readonly title: string
  /** Line breaks are shown. */
  readonly description?: ReactNode
  readonly confirmLabel?: string
  readonly cancelLabel?: string
  /** True unless given: the answer destroys or costs something. */
  readonly danger?: boolean
  readonly tone?: 'light'
}

/** True only when the user pressed the confirming button. A question asked while another is open gets false at once. */
export type Confirm = (options: ConfirmOptions) => Promise<boolean>

const ConfirmContext = createContext<Confirm | null>(null)

export function useConfirm(): Confirm {
  const confirm = useContext(ConfirmContext)
  if (!confirm) throw new Error('useConfirm 은 ConfirmProvider 안에서만 쓸 수 있어요.')
  return confirm
}

export function ConfirmProvider({ children }: { readonly children: ReactNode }) {
  // The false given here is also the answer when the provider unmounts with a question still open,
  // so no caller waits forever.
  const [options, question] = useOpenQuestion<ConfirmOptions, boolean>(false)
  // Made once, so the context value stays the same and a shown question doesn't re-render the
  // consumers through it. `isOpen` is read at the call, not from rendered state: of two calls in
  // one turn, the first takes the place and the second already resolves to false.
  const [confirm] = useState(() => async (asked: ConfirmOptions) => !question.isOpen && question.ask(asked))
  return (
    <ConfirmContext value={confirm}>
      {children}
      {options && <ConfirmDialog options={options} onSettle={question.settle} />}
    </ConfirmContext>
  )
}

/** For a question that the state of a screen opens and closes; all others are asked through `useConfirm`. */
export function ConfirmDialog({
  options,
  onSettle,
}: {
  readonly options: ConfirmOptions
  readonly onSettle: (confirmed: boolean) => void
}) {
  const id = useId()
  // Gets the first focus, so that Enter pressed without reading declines instead of confirming.
  const cancelButton = useRef<HTMLButtonElement>(null)
  const { danger = true, description } = options
  return (
    <ModalLayer
      role="alertdialog"
      labelledBy={`${id}-title`}
      {...(description ? { describedBy: `${id}-description` } : {})}
      initialFocus={cancelButton}
      tone={options.tone ?? 'dark'}
      className={classNames(styles.box, options.tone === 'light' ? styles.light : styles.dark)}
      onClose={() => onSettle(false)}
    >
      <div className={styles.head}>
        <span className={classNames(styles.icon, danger && styles.dangerIcon)}>
          <WarningIcon />
        </span>
        <div className={styles.words}>
          <h2 id={`${id}-title`} className={styles.title}>
            {options.title}
          </h2>
          {description && (
            <p id={`${id}-description`} className={styles.description}>
              {description}
            </p>
          )}
        </div>
      </div>
      <div className={styles.actions}>
        <DialogButton ref={cancelButton} onClick={() => onSettle(false)}>
          {options.cancelLabel ?? '취소'}
        </DialogButton>
        <DialogButton look={danger ? 'danger' : 'accent'} onClick={() => onSettle(true)}>
          {options.confirmLabel ?? '확인'}
        </DialogButton>
      </div>
    </ModalLayer>
  )
}

function WarningIcon() {
  return <Icon path="M12 4L2.8 19.5h18.4zM12 10v4.5M12 17.2v.01" size={20} strokeWidth={2} />
}
