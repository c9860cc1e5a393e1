import { useRef, useState } from 'react'
import type { IssuePhoto } from '../../../common/issue/issue-records.ts'
import { ignoreFailure } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { longestSource, readPhotoSource, writeSource } from '../making/photo-work.ts'
import { pickMarks } from '../marquee/marquee-rules.ts'
import { isBusy, type ShortDesk } from '../short-desk.ts'
import styles from './source-line.module.css'

interface SourceLineProps {
  readonly desk: ShortDesk
  readonly photo: IssuePhoto
}

const readingText = '출처 읽는 중…'
const editHint = '누르면 출처를 적을 수 있어요(완성본 「<출처> …」에 그대로 나가요)'

export const sourceText = ({ source, domain }: Pick<IssuePhoto, 'source' | 'domain'>): string =>
  [source, domain].filter(Boolean).join(' · ')

/** Where a picture comes from, as the finished short prints it. It can be typed, or read from a capture of its caption. */
export function SourceLine({ desk, photo }: SourceLineProps) {
  const { context } = useOfficeRoom()
  const { path, page_url, title } = photo
  const [edited, setEdited] = useState<string | null>(null)
  const edits = useRef(0)
  /** What the field held at first. */
  const opened = useRef('')
  const isReading = useStore(desk.side, ({ reading }) => reading.includes(path))
  if (edited === null) {
    return (
      <button
        type="button"
        className={styles.line}
        {...{ [pickMarks.noPick]: '' }}
        title={[page_url || title, editHint].filter(Boolean).join(' — ')}
        onClick={() => {
          if (isBusy(desk)) return
          edits.current += 1
          opened.current = photo.source
          setEdited(photo.source)
        }}
      >
        {sourceText(photo) || (isReading ? readingText : '출처 없음')}
      </button>
    )
  }
  const edit = edits.current
  const end = () => {
    edits.current += 1
    setEdited(null)
  }
  const store = () => {
    // A field that goes away loses the focus once more.
    if (edits.current !== edit) return
    // One that was only looked at must not take back what was read meanwhile.
    if (edited !== opened.current) writeSource(desk, path, edited)
    end()
  }
  const readCapture = async () => {
    const capture = await context.bridge.styleClipboardImage().catch(() => null)
    const read = capture && (await readPhotoSource(context, desk, capture, path))
    // Unless the user has gone on typing.
    if (read && edits.current === edit) setEdited((now) => (now === edited ? read : now))
  }
  return (
    <input
      className={styles.field}
      // biome-ignore lint/a11y/noAutofocus: the user has just pressed the line that it takes the place of
      autoFocus
      value={edited}
      maxLength={longestSource}
      aria-label="출처"
      placeholder={isReading ? readingText : '출처 — 적거나, 출처 글자를 캡처해 붙여넣기'}
      onChange={(event) => setEdited(event.target.value)}
      onBlur={store}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing) return
        if (event.key === 'Enter') store()
        if (event.key !== 'Escape') return
        // The tiles that are chosen stay so.
        event.stopPropagation()
        end()
      }}
      onPaste={(event) => {
        if (event.clipboardData.getData('text')) return
        event.preventDefault()
        ignoreFailure(readCapture())
      }}
    />
  )
}
