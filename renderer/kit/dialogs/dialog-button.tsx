import type { ReactNode, Ref } from 'react'
import { classNames } from '../class-names.ts'
import styles from './dialog-button.module.css'

interface DialogButtonProps {
  /** Without one, it is an answer like any other. */
  readonly look?: 'accent' | 'danger' | undefined
  /** For answers that stand one above the other. */
  readonly wide?: boolean
  readonly disabled?: boolean | undefined
  readonly ref?: Ref<HTMLButtonElement>
  readonly onClick: () => void
  readonly children: ReactNode
}

/** An answer to what a dialog asks or offers. */
export function DialogButton({ look, wide, disabled, ref, onClick, children }: DialogButtonProps) {
  return (
    <button
      ref={ref}
      type="button"
      className={classNames(styles.button, look && styles[look], wide && styles.wide)}
      disabled={disabled}
      onClick={onClick}
    >
      {children}
    </button>
  )
}
