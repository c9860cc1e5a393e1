import { type ReactNode, useState } from 'react'
import { Button } from '../../../kit/button.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { scenesFrom } from '../originals/originals-picker.tsx'
import { canAskArchive } from '../run/ask-archive.ts'
import { chooseOriginal, useChosenOriginal } from '../run/choose-original.ts'
import styles from './material-row.module.css'
import { WorkPicker } from './work-picker.tsx'

interface OriginalRowProps {
  readonly desk: DeskViewModel
  readonly episodes?: boolean
  /** Said while the archive has nothing to choose from; null when it has. */
  readonly emptyArchive: { readonly title: string; readonly text: string } | null
  /** At the end of the row. */
  readonly children?: ReactNode
}

/** The original that the scenes come from, or the way to choose it. */
export function OriginalRow({ desk, episodes, emptyArchive, children }: OriginalRowProps) {
  const { openArchiveDesk, context } = useOfficeRoom()
  const [picking, setPicking] = useState(false)
  const { work } = useChosenOriginal(desk.member)
  const isSeries = work !== null && work.fileCount > 1
  if (!work && emptyArchive) {
    return (
      <div className={styles.warning}>
        <p className={styles.name}>{emptyArchive.title}</p>
        <p className={styles.note}>{emptyArchive.text}</p>
        {canAskArchive(context) && (
          <Button look="tiny" onClick={openArchiveDesk}>
            Nolwen 팀장에게 가기 →
          </Button>
        )}
      </div>
    )
  }
  return (
    <>
      {work ? (
        <div className={styles.chosen}>
          <span aria-hidden="true">{isSeries ? '📺' : '🎬'}</span>
          <div className={styles.words}>
            <p className={styles.name} title={work.title}>
              {work.title}
            </p>
            {isSeries && <p className={styles.note}>{scenesFrom(work)}</p>}
          </div>
          <Button look="tiny" onClick={() => setPicking(true)}>
            바꾸기
          </Button>
          {children}
        </div>
      ) : (
        <button type="button" className={styles.open} onClick={() => setPicking(true)}>
          <span className={styles.words}>＋ Nolwen한테 맡긴 원본 영상 고르기</span>
          {children}
        </button>
      )}
      {picking && (
        <WorkPicker
          member={desk.member}
          episodes={episodes}
          onPick={(picked) => chooseOriginal(desk.member, { work: picked })}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}
