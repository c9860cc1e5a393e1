/*
 * Shows the field for a pasted chat, the two buttons that act on it, and an editable preview of
 * the rows found. The text and the rows belong to the parent: typing in the field goes out through
 * onPaste, and the rows come back as props. An edit in the preview goes out through onRow as a
 * whole row with its place, and doesn't change the pasted text.
 */
import { memo } from 'react'
import { isReferenceFormValid, type ReferenceFormRow } from '../../../common/archive/chat-export.ts'
import { classNames } from '../../kit/class-names.ts'
import styles from './archive-dialogs.module.css'

interface PasteCardProps {
  readonly pasted: string
  readonly onPaste: (text: string) => void
  readonly rows: readonly ReferenceFormRow[]
  /**
   * The place is counted from zero, and the row replaces the one there as a whole.
   */
  readonly onRow: (at: number, row: ReferenceFormRow) => void
  /**
   * True only during a bulk save; saving the single entry doesn't hold up this card.
   */
  readonly isSaving: boolean
  readonly onFillIn: () => void
  readonly onSaveAll: () => void
}

const exampleChat = `[민수] [오후 2:10] 첫 3초 반전 - https://www.youtube.com/shorts/…
[민수] [오후 2:10] 영화·한국
[지우] [오후 2:31] 시장 골목 인터뷰 - https://www.youtube.com/shorts/…
[지우] [오후 2:31] 예능·일본`

/**
 * The first of each pair is a field of ReferenceFormRow, used to read and to write the row; as
 * const keeps these names exact enough for row[name] to type-check. The heads and the inputs both
 * follow this order, so they stay in line.
 */
const columns = [
  ['title', '제목'],
  ['url', '링크'],
  ['category', '분류'],
  ['country', '나라'],
] as const

/** A chat pasted as it is, and the videos found in it, to be put right before they are saved. */
export function PasteCard(props: PasteCardProps) {
  const { pasted, onPaste, rows, onRow, isSaving, onFillIn, onSaveAll } = props
  // Without rows there is nothing to fill in or save, and during a bulk save neither may start.
  const isResting = isSaving || rows.length === 0
  return (
    <section className={styles.card}>
      <label className={styles.field}>
        <span>카톡 아카이브 붙여넣기</span>
        <textarea rows={4} value={pasted} placeholder={exampleChat} onChange={({ target }) => onPaste(target.value)} />
      </label>
      <p className={styles.help}>카카오톡 대화 그대로 붙여넣고 자동 채우기 또는 대량 저장을 누르면 됩니다.</p>
      <div className={styles.buttons}>
        <button type="button" className={styles.quiet} disabled={isResting} onClick={onFillIn}>
          자동 채우기
        </button>
        <button type="button" className={styles.quiet} disabled={isResting} onClick={onSaveAll}>
          {isSaving ? '저장 중...' : '대량 저장'}
        </button>
      </div>
      {pasted.trim() !== '' && rows.length === 0 && (
        <p className={styles.help}>미리보기 없음 · 유튜브 링크를 찾지 못했습니다.</p>
      )}
      {rows.length > 0 && (
        <>
          <h3>붙여넣기 미리보기</h3>
          <div className={classNames(styles.row, styles.heads)} aria-hidden="true">
            {columns.map(([name, label]) => (
              <span key={name}>{label}</span>
            ))}
          </div>
          <ol className={styles.rows}>
            {rows.map((row, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the pasted text
              <PastedRow key={at} row={row} at={at} onRow={onRow} />
            ))}
          </ol>
          <p className={styles.help}>{`총 ${rows.length}개 항목이 이렇게 저장됩니다.`}</p>
        </>
      )}
    </section>
  )
}

interface PastedRowProps extends Pick<PasteCardProps, 'onRow'> {
  readonly row: ReferenceFormRow
  readonly at: number
}

/**
 * Memoised so that typing in one row needn't draw a long list again. That works only while onRow
 * stays the same function and untouched rows stay the same objects, as usePastedChat provides.
 */
const PastedRow = memo(function PastedRow({ row, at, onRow }: PastedRowProps) {
  // A row is marked wrong by the same check that holds back the bulk save. The inputs spread the
  // row before setting their field, so those without a column, such as subtype or score, are kept.
  return (
    <li className={classNames(!isReferenceFormValid(row) && styles.wrong)}>
      <div className={styles.row}>
        {columns.map(([name, label]) => (
          <input
            key={name}
            value={row[name]}
            aria-label={`${at + 1}행 ${label}`}
            onChange={({ target }) => onRow(at, { ...row, [name]: target.value })}
          />
        ))}
      </div>
    </li>
  )
})
