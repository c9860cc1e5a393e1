import { type ReactNode, useEffect, useId, useState } from 'react'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { DialogHead } from '../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import styles from './zip-modal.module.css'
import { type ZipTone, zipTexts, zipToneColors } from './zip-texts.ts'

interface ZipModalProps {
  readonly title: string
  /** Nothing may be closed while a bundle is read or written. */
  readonly locked: boolean
  readonly onClose: () => void
  readonly children: ReactNode
}

export function ZipModal({ title, locked, onClose, children }: ZipModalProps) {
  const titleId = useId()
  return (
    <ModalLayer
      labelledBy={titleId}
      className={styles.card}
      backdropClassName={styles.backdrop}
      onClose={() => {
        if (!locked) onClose()
      }}
    >
      <DialogHead id={titleId} title={title} />
      {children}
    </ModalLayer>
  )
}

export function SummaryList({ lines }: { readonly lines: readonly string[] }) {
  return (
    <ul className={styles.summary}>
      {lines.map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  )
}

export function ResultText({ tone, children }: { readonly tone: ZipTone; readonly children: string }) {
  return (
    <p className={styles.result} style={{ color: zipToneColors[tone] }} role="status">
      {children}
    </p>
  )
}

interface ElapsedRunningProps {
  readonly text: string
  readonly stopping: boolean
  readonly onStop: () => void
}

/** Counts the seconds, for nobody can say how long a bundle takes. */
export function ElapsedRunning({ text, stopping, onStop }: ElapsedRunningProps) {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const startedAt = pageTimers.now()
    const clock = pageTimers.every(1_000, () => setSeconds(Math.floor((pageTimers.now() - startedAt) / 1_000)))
    return () => clock.cancel()
  }, [])
  return (
    <>
      <p className={styles.running}>
        <span className={styles.pulse} />
        <span className={styles.runningText} role="status">
          {text}
        </span>
        <span className={styles.seconds}>{`${seconds}초`}</span>
      </p>
      <ZipButtons>
        <DialogButton disabled={stopping} onClick={onStop}>
          {zipTexts.stop}
        </DialogButton>
      </ZipButtons>
    </>
  )
}

export function ZipButtons({ children }: { readonly children: ReactNode }) {
  return <div className={styles.buttons}>{children}</div>
}
