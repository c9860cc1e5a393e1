import { type ReactNode, useId, useRef } from 'react'
import { ModalLayer } from '../../kit/modal-layer.tsx'
import { TeamButton } from '../../kit/team-button.tsx'
import styles from './question-dialog.module.css'

interface QuestionDialogProps {
  readonly title: string
  readonly children: ReactNode
  /** Names what happens when the user goes on all the same. */
  readonly goOnLabel: string
  readonly onGoOn: () => void
  readonly onClose: () => void
}

/** Advises against what the user is about to do, and lets them do it. */
export function QuestionDialog({ title, children, goOnLabel, onGoOn, onClose }: QuestionDialogProps) {
  const id = useId()
  const cancelButton = useRef<HTMLButtonElement>(null)
  return (
    <ModalLayer
      role="alertdialog"
      labelledBy={`${id}-title`}
      describedBy={`${id}-body`}
      initialFocus={cancelButton}
      className={styles.box}
      onClose={onClose}
    >
      <h2 id={`${id}-title`} className={styles.title}>
        {title}
      </h2>
      <p id={`${id}-body`} className={styles.body}>
        {children}
      </p>
      <div className={styles.actions}>
        <TeamButton ref={cancelButton} look="bannerQuiet" onClick={onClose}>
          취소
        </TeamButton>
        <TeamButton look="banner" onClick={onGoOn}>
          {goOnLabel}
        </TeamButton>
      </div>
    </ModalLayer>
  )
}
