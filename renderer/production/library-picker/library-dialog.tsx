/*
 * Draws a modal dialog for choosing from the library: a head with the host's face, an optional
 * notice, a filter field and the list of rows. It keeps neither filter nor rows itself. Both come
 * in as props, and typing, choosing and closing go out through callbacks, so the caller has to
 * narrow the rows to the filter before passing them. LibraryRows then decides between a sentence
 * and the list, and the library's status outranks the rows: until it is 'listed', rows that are
 * passed aren't drawn.
 */
import { type ReactNode, useId, useRef } from 'react'
import type { StaffEntry } from '../../../common/staff/staff-entry.ts'
import { Button } from '../../kit/button.tsx'
import { DialogHead } from '../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { LongList } from '../../kit/long-list.tsx'
import { accentStyle } from '../../kit/team-accents.ts'
import { FacePicture } from '../../staff-pictures/face-picture.tsx'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import styles from './library-dialog.module.css'
import type { Library } from './use-library.ts'

/** What can be chosen in the dialog, or opened. */
export interface LibraryRow {
  /**
   * Has to be unique among the rows, since the list tells its items apart by it.
   */
  readonly key: string
  readonly icon: string
  readonly title: string
  /** Under the title. */
  readonly note?: string
  /** At the end of the row. */
  readonly count?: string
  readonly tip?: string
  /**
   * Missing counts as false. A disabled row stays in the list with its tip, but its button takes
   * no clicks.
   */
  readonly disabled?: boolean
  readonly onClick: () => void
}

interface LibraryDialogProps {
  /** Whose face and colours the dialog has. */
  readonly host: StaffEntry
  /**
   * Becomes the alternative text of the face, while hostTip is only the tooltip around it.
   */
  readonly hostLabel: string
  readonly hostTip?: string
  readonly title: string
  readonly notice?: ReactNode
  /** The way to the archive, for what is not in the list yet. */
  readonly handOver: { readonly text: string; readonly onGo: () => void } | null
  /**
   * Shown exactly as typed. Passing a trimmed text back in would swallow the space between two
   * words while the user is still typing.
   */
  readonly filter: string
  readonly onFilter: (text: string) => void
  readonly filterHint: string
  /** Where in the library the rows are. */
  readonly place?: ReactNode
  readonly library: Library
  readonly rows: readonly LibraryRow[]
  /** Names what the rows are of: another list begins at its top. */
  readonly listed: string
  /** Said when there are no rows. */
  readonly emptyText: string
  /**
   * Reached from the modal layer as well as from the head. The dialog doesn't hide itself; the
   * caller has to stop rendering it.
   */
  readonly onClose: () => void
}

/** Chooses something out of the originals that the archive keeps. */
export function LibraryDialog(props: LibraryDialogProps) {
  const { host, notice, handOver, filter, onClose } = props
  const titleId = useId()
  // Handed to ModalLayer as the first focus, so that the user can type a name at once.
  const filterField = useRef<HTMLInputElement>(null)
  return (
    <ModalLayer
      labelledBy={titleId}
      className={styles.layer}
      backdropClassName={styles.backdrop}
      initialFocus={filterField}
      onClose={onClose}
    >
      <div className={styles.dialog} style={accentStyle(host.accent, host.accentText)}>
        <div className={styles.head}>
          <DialogHead
            id={titleId}
            title={props.title}
            icon={
              <span title={props.hostTip}>
                <FacePicture src={memberImages(host.id).face} alt={props.hostLabel} size={36} accent />
              </span>
            }
            onClose={onClose}
          />
        </div>
        {notice && <div className={styles.notice}>{notice}</div>}
        <div className={styles.tools}>
          {handOver && (
            <p className={styles.handOver}>
              {handOver.text}
              <Button look="tiny" onClick={handOver.onGo}>
                Nolwen한테 맡기기
              </Button>
            </p>
          )}
          <label className={styles.filter}>
            <span aria-hidden="true">🔍</span>
            <input
              ref={filterField}
              value={filter}
              onChange={(event) => props.onFilter(event.target.value)}
              placeholder={props.filterHint}
              aria-label={props.filterHint}
              spellCheck={false}
            />
          </label>
        </div>
        {props.place}
        <LibraryRows {...props} />
      </div>
    </ModalLayer>
  )
}

function LibraryRows({ library, rows, listed, emptyText }: LibraryDialogProps) {
  // Failure and loading are asked first, because the rows are usually empty then too and would
  // wrongly be reported as an empty library. With three rows the last comparison gives false, so
  // nothing is said and the list is drawn.
  const said =
    library.status === 'failed'
      ? `목록을 불러오지 못했어요: ${library.message}`
      : library.status === 'loading'
        ? '목록 불러오는 중…'
        : rows.length === 0 && emptyText
  if (said) {
    return (
      <p className={styles.said} role="status">
        {said}
      </p>
    )
  }
  // A changed `listed` is a new React key: the list is mounted anew and starts at its top. When
  // the library is merely read again the key stays, and so does the user's place in the list.
  return (
    <LongList key={listed} items={rows} rowHeight={56} keyOf={(row) => row.key}>
      {(row) => (
        <button
          type="button"
          className={styles.row}
          disabled={row.disabled === true}
          title={row.tip}
          onClick={row.onClick}
        >
          <span aria-hidden="true">{row.icon}</span>
          <span className={styles.words}>
            <span className={styles.name}>{row.title}</span>
            {row.note && <span className={styles.note}>{row.note}</span>}
          </span>
          {row.count && (
            <span className={styles.count}>
              {row.count}
              <span aria-hidden="true">›</span>
            </span>
          )}
        </button>
      )}
    </LongList>
  )
}
