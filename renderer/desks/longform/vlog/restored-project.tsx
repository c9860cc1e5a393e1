import { Button } from '../../../kit/button.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import {
  continueLabel,
  fillSourceFirstText,
  noSourceText,
  pickOwnFileLabel,
  refetchSourceLabel,
  viewOnlyNewerText,
} from '../../../office/projects/reopen-texts.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import type { LongformRestore } from '../../../office/state/longform-piece.ts'
import { fillLongformSource } from '../run/fill-source.ts'
import { revealLongformProject } from '../run/write-longform.ts'
import styles from './longform-screen.module.css'

interface RestoredProps {
  readonly desk: DeskViewModel
  readonly restore: LongformRestore
  readonly rerun: (() => void) | null
}

/** A reopened project that has no finished video to show. */
export function RestoreNoticeCard({
  desk,
  restore,
  rerun,
  isFree,
  onStartOver,
}: RestoredProps & {
  /** Its voice costs nothing. */
  readonly isFree: boolean
  readonly onStartOver: () => void
}) {
  const { context } = useOfficeRoom()
  const { title, notice, mode, sourceMissing, reassembleNote } = restore
  if (!notice) return null
  const actionLabel = isFree ? notice.actionLabel : notice.actionLabel.replace('(무료)', '')
  return (
    <section className={styles.card}>
      {title && <p className={styles.note}>{title}</p>}
      <h2 className={styles.title}>{notice.title}</h2>
      {notice.body && <p className={styles.lines}>{notice.body}</p>}
      {mode === 'view' && <p className={styles.warning}>{viewOnlyNewerText}</p>}
      <MissingSource desk={desk} restore={restore} />
      <div className={styles.actions}>
        <Button look="main" disabled={!rerun || sourceMissing} onClick={() => rerun?.()}>
          {notice.action === 'resume' ? `↻ ${actionLabel}` : actionLabel}
        </Button>
        <Button look="soft" onClick={() => void revealLongformProject(context, desk.member)}>
          📁 폴더 보기
        </Button>
        <Button look="soft" onClick={onStartOver}>
          ← 처음으로
        </Button>
      </div>
      {reassembleNote && notice.action !== 'assemble' && <p className={styles.note}>{reassembleNote}</p>}
    </section>
  )
}

/** Stands above a reopened project's finished video while something about it is not as it was. */
export function RestoreBanner({ desk, restore, rerun }: RestoredProps) {
  const { banner, sourceMissing, mode } = restore
  if (!banner && !sourceMissing && mode !== 'view') return null
  return (
    <>
      {mode === 'view' && <p className={styles.warning}>{viewOnlyNewerText}</p>}
      {banner && (
        <div className={styles.banner}>
          <span>{banner}</span>
          <Button look="tiny" disabled={!rerun || sourceMissing} onClick={() => rerun?.()}>
            {`↻ ${continueLabel}`}
          </Button>
        </div>
      )}
      <MissingSource desk={desk} restore={restore} />
    </>
  )
}

function MissingSource({ desk, restore }: Omit<RestoredProps, 'rerun'>) {
  const { context } = useOfficeRoom()
  const { sourceMissing, mode, sourceBusy = false, sourceNote } = restore
  if (!sourceMissing || mode === 'view') return null
  return (
    <div className={styles.warning}>
      <b>{noSourceText}</b>
      <p>{fillSourceFirstText}</p>
      <div className={styles.actions}>
        <Button
          look="tiny"
          disabled={sourceBusy}
          onClick={() => void fillLongformSource(context, desk.member, 'place')}
        >
          {pickOwnFileLabel}
        </Button>
        <Button
          look="tiny"
          disabled={sourceBusy}
          onClick={() => void fillLongformSource(context, desk.member, 'fetch')}
        >
          {refetchSourceLabel}
        </Button>
      </div>
      {sourceNote && <p className={styles.lines}>{sourceNote}</p>}
    </div>
  )
}
