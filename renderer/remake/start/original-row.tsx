/*
 * Shows the original in one of three forms: the chosen work, a warning that leads to the archive,
 * or a button for choosing. The checks run in that order, so a chosen work stays visible even when
 * the archive has nothing to offer. The row keeps no state and leaves every change to the caller's
 * callbacks.
 */
import type { ReactNode } from 'react'
import { TeamButton } from '../../kit/team-button.tsx'
import type { OriginalWork } from '../../office/state/member-state.ts'
import { scenesFrom } from '../originals/originals-picker.tsx'
import styles from './material-row.module.css'

interface OriginalRowProps {
  readonly work: OriginalWork | null
  /** Said while the archive has nothing to choose from; null when it has. */
  readonly emptyArchive: { readonly title: string; readonly text: string } | null
  readonly onPick: () => void
  readonly onGoToArchive: () => void
  /**
   * Drawn at the end of the chosen row and of the choosing button, but not in the warning. Inside
   * that button it must not be a control of its own, as HTML allows no button within a button.
   */
  readonly children?: ReactNode
}

/** The original that the scenes come from, or the way to choose it. */
export function OriginalRow({ work, emptyArchive, onPick, onGoToArchive, children }: OriginalRowProps) {
  if (work) {
    const isSeries = work.fileCount > 1
    return (
      <div className={styles.chosen}>
        <span aria-hidden="true">{isSeries ? '📺' : '🎬'}</span>
        <div className={styles.words}>
          <p className={styles.name} title={work.title}>
            {work.title}
          </p>
          {isSeries && <p className={styles.note}>{scenesFrom(work)}</p>}
        </div>
        <TeamButton look="tiny" onClick={onPick}>
          바꾸기
        </TeamButton>
        {children}
      </div>
    )
  }
  if (emptyArchive) {
    return (
      <div className={styles.warning}>
        <p className={styles.name}>{emptyArchive.title}</p>
        <p className={styles.note}>{emptyArchive.text}</p>
        <TeamButton look="tiny" onClick={onGoToArchive}>
          Nolwen 팀장에게 가기 →
        </TeamButton>
      </div>
    )
  }
  return (
    <button type="button" className={styles.open} onClick={onPick}>
      <span className={styles.words}>＋ Nolwen한테 맡긴 원본 영상 고르기</span>
      {children}
    </button>
  )
}
