import type { ReactNode } from 'react'
import { classNames } from './class-names.ts'
import styles from './desk-steps.module.css'

export type StepState = 'passed' | 'current' | 'ahead'

export interface StepperItem {
  readonly label: string
  readonly state: StepState
}

/** Where each of the steps stands, given the place of the current one; -1 leaves all of them ahead. */
export function stepStates(count: number, current: number): StepState[] {
  return Array.from({ length: count }, (_, index) => {
    if (index === current) return 'current'
    return index < current ? 'passed' : 'ahead'
  })
}

/** The desk's stages in one row. */
export function DeskStepper({ items }: { readonly items: readonly StepperItem[] }) {
  return (
    <ol className={styles.stepper}>
      {items.map(({ label, state }, index) => (
        <li key={label} className={styles.item} aria-current={state === 'current' ? 'step' : undefined}>
          <StepDot number={index + 1} state={state} />
          <span className={state === 'current' ? styles.currentLabel : undefined}>{label}</span>
          {index < items.length - 1 && (
            <span className={styles.arrow} aria-hidden="true">
              →
            </span>
          )}
        </li>
      ))}
    </ol>
  )
}

export function StepDot({ number, state }: { readonly number: number; readonly state: StepState }) {
  return (
    <span
      className={classNames(styles.dot, state === 'passed' && styles.passed, state === 'current' && styles.current)}
    >
      {state === 'passed' ? '✓' : number}
    </span>
  )
}

interface StepLabelProps {
  readonly n: number
  readonly done: boolean
  /** Space above, in pixels. */
  readonly mt?: number
  readonly children?: ReactNode
}

/** Heads a part of a desk's form: "1단계" and what it is about. */
export function StepLabel({ n, done, mt = 0, children }: StepLabelProps) {
  return (
    <div className={styles.label} style={{ marginTop: mt }}>
      <span className={classNames(styles.pill, done && styles.donePill)}>
        {/* Keeps its place, so that done and open labels line up. */}
        <span className={styles.check}>{done && '✓'}</span>
        {`${n}단계`}
      </span>
      {children}
    </div>
  )
}
