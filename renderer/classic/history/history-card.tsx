import type { HistoryEntry } from '../../../common/production/edit-history.ts'
import { classNames } from '../../kit/class-names.ts'
import { Button } from '../../kit/classic/button.tsx'
import { lightTheme } from '../../kit/classic/theme.ts'
import { iconPaths } from '../../kit/icon.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { formatDateTime } from '../../kit/texts/time-texts.ts'
import styles from './classic-history-page.module.css'

interface HistoryCardProps {
  readonly entry: HistoryEntry
  readonly isTicked: boolean
  readonly isOpening: boolean
  readonly onToggle: () => void
  readonly onReopen: () => void
  readonly onDelete: () => void
}

export function HistoryCard({ entry, isTicked, isOpening, onToggle, onReopen, onDelete }: HistoryCardProps) {
  const { title, thumb_url, short_count, cut_count } = entry
  const isUnfinished = entry.status === 'editing'
  const canReopen = isUnfinished || (entry.status === 'completed' && entry.draft_paths?.[0] !== undefined)
  return (
    <article className={classNames(styles.card, isTicked && styles.ticked)}>
      <label className={styles.face}>
        <input type="checkbox" checked={isTicked} onChange={onToggle} aria-label={`${title} 선택`} />
        <span className={styles.thumbnail}>{thumb_url ? <LoadedPicture src={thumb_url} /> : '🎬'}</span>
        <span className={styles.facts}>
          <span className={styles.chips}>
            <Chip {...historyStatusChip(entry.status)} />
            <Chip label={`Mode ${entry.mode}`} color={modeColor(entry.mode)} />
            <time>{formatDateTime(entry.updated_at)}</time>
          </span>
          <b title={title}>{title}</b>
          <span className={styles.counts}>
            {typeof short_count === 'number' && <span>{`쇼츠 ${short_count}편`}</span>}
            {typeof cut_count === 'number' && <span>{`컷 ${cut_count}개`}</span>}
          </span>
        </span>
      </label>
      <div className={styles.buttons}>
        {canReopen && (
          <Button
            kind={isUnfinished ? 'accent' : 'ghost'}
            size="sm"
            iconRight={iconPaths.fwd}
            disabled={isOpening}
            onClick={onReopen}
          >
            {isOpening ? '여는 중…' : isUnfinished ? '이어서 편집' : '다시 편집'}
          </Button>
        )}
        <button type="button" className={styles.delete} disabled={isOpening} onClick={onDelete}>
          삭제
        </button>
      </div>
    </article>
  )
}

interface ChipProps {
  readonly label: string
  readonly color: string
}

function Chip({ label, color }: ChipProps) {
  return <span style={{ background: `${color}33`, color }}>{label}</span>
}

function historyStatusChip(status: string): ChipProps {
  if (status === 'completed') return { label: '완료', color: lightTheme.ok }
  return status === 'failed'
    ? { label: '실패', color: lightTheme.warn }
    : { label: '작업 중', color: lightTheme.accent }
}

function modeColor(mode: string): string {
  if (mode === 'A') return lightTheme.refColor
  return mode === 'C' ? lightTheme.remixColor : lightTheme.curateColor
}
