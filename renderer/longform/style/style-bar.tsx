import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { StyleChangeButton } from '../../style-editor/style-change-button.tsx'
import styles from './style-bar.module.css'

interface StyleBarProps {
  readonly title: string
  readonly summary: ReactNode
  /** Something is missing before work can begin. */
  readonly isIncomplete: boolean
  readonly details?: ReactNode
  readonly action: ReactNode
}

/** One line on how a desk is set up, and the way to change it. */
export function SummaryBar({ title, summary, isIncomplete, details, action }: StyleBarProps) {
  return (
    <section className={styles.bar}>
      <b className={styles.title}>{title}</b>
      <p className={styles.summary}>
        <span className={classNames(isIncomplete && styles.incomplete)}>{summary}</span>
        {details && <span className={styles.details}>{` · ${details}`}</span>}
      </p>
      {action}
    </section>
  )
}

export const styleBarTitle = '🎨 API 등록 및 스타일'

export function StyleButton({ locked, onOpen }: { readonly locked: boolean; readonly onOpen: () => void }) {
  return <StyleChangeButton locked={locked} onOpen={onOpen} />
}

/** "채널 한국통 · 화자 미소" */
export function namesText({
  channelName,
  personaName,
}: {
  readonly channelName: string
  readonly personaName: string
}) {
  const persona = personaName.trim()
  return `채널 ${channelName.trim() || '채널명 없음'}${persona ? ` · 화자 ${persona}` : ''}`
}
