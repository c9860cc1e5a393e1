/*
 * Wraps a slider's value in an output element, which assistive technology treats as a live status.
 */
import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './readout.module.css'

/** The lit number beside a slider. */
export function Readout({ children, wide }: { readonly children: ReactNode; readonly wide?: boolean | undefined }) {
  // Passing undefined for wide keeps the normal width.
  return <output className={classNames(styles.readout, wide && styles.wide)}>{children}</output>
}
