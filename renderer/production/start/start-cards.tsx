import type { ReactNode } from 'react'
import { StepDot } from '../../kit/desk-steps.tsx'
import styles from './start-cards.module.css'

/** A desk on which work begins, from top to bottom. */
export function StartPage({ children }: { readonly children: ReactNode }) {
  return <div className={styles.page}>{children}</div>
}

/** The two cards of such a desk: what the work is made of, and how. */
export function StartCards({ children }: { readonly children: ReactNode }) {
  return <div className={styles.cards}>{children}</div>
}

export function StartCard({ children }: { readonly children: ReactNode }) {
  return <section className={styles.card}>{children}</section>
}

interface StepHeadProps {
  readonly number: number
  readonly children: ReactNode
}

export function StepHead({ number, children }: StepHeadProps) {
  return (
    <h2 className={styles.head}>
      <StepDot number={number} state="current" />
      {children}
    </h2>
  )
}

/** Said under the cards or in them when the last try came to nothing. */
export function StartProblem({ text }: { readonly text: string }) {
  return (
    <p ref={bringIntoSight} className={styles.problem} role="alert">
      <span aria-hidden="true">⚠️</span>
      {text}
    </p>
  )
}

/** It may stand below what the window shows, and without it nobody would know why nothing goes on. */
export function bringIntoSight(problem: HTMLElement | null): void {
  problem?.scrollIntoView({ block: 'nearest' })
}

interface HandedOverProps {
  readonly icon?: string
  readonly note: string
  readonly from?: string
}

/** Work that another desk handed over. */
export function HandedOver({ icon = '→', note, from }: HandedOverProps) {
  return (
    <p className={styles.handedOver} title={note}>
      <span aria-hidden="true">{icon}</span>
      <span className={styles.note}>{note}</span>
      {from && <span className={styles.from}>{from}</span>}
    </p>
  )
}
