import type { ReactNode, Ref } from 'react'
import styles from './button.module.css'
import { classNames } from './class-names.ts'
import { mainButtonMark } from './notices/notice-place.ts'

/**
 * main: the one thing a desk is there for. soft: beside it, as tall. quiet: small and grey. panel, tiny: in settings
 * panels and rows. banner, bannerQuiet: under a notice. gate, gateQuiet: on the screens before the office.
 */
export type ButtonLook = 'main' | 'soft' | 'quiet' | 'panel' | 'tiny' | 'banner' | 'bannerQuiet' | 'gate' | 'gateQuiet'

interface ButtonProps {
  readonly look: ButtonLook
  readonly children: ReactNode
  readonly onClick?: () => void
  readonly disabled?: boolean
  readonly title?: string
  /** Name for assistive technology, where the content doesn't say enough. */
  readonly label?: string
  readonly ref?: Ref<HTMLButtonElement>
}

/** A button of the dark team screens, in the accents of the element around it. */
export function Button({ look, children, onClick, disabled, title, label, ref }: ButtonProps) {
  return (
    <button
      ref={ref}
      type="button"
      className={classNames(styles.button, styles[look])}
      onClick={onClick}
      disabled={disabled}
      title={title}
      aria-label={label}
      {...(look === 'main' && { [mainButtonMark]: '' })}
    >
      {children}
    </button>
  )
}
