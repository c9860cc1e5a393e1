import type { ReactNode } from 'react'
import { Button } from '../../kit/button.tsx'
import { DropZone } from '../../kit/fields/drop-zone.tsx'
import { TextField } from '../../kit/fields/text-field.tsx'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { applyToPicked, pickNothing } from '../making/choose-tiles.ts'
import { dropFiles } from '../making/photo-work.ts'
import { searchMore } from '../making/research.ts'
import { pickMarks } from '../marquee/marquee-rules.ts'
import { oneLine } from '../rules/reference-script.ts'
import type { ShortDesk, Zone } from '../short-desk.ts'
import styles from './material-zone.module.css'
import { selectionZone } from './selection-marks.ts'

export interface ZoneWords {
  readonly title: string
  /** What one tile is. */
  readonly thing: string
  /** How tiles are counted in the selection bar. */
  readonly counter: string
  readonly hint: string
  readonly search: string
  readonly searchTip: string
}

interface ZoneAction {
  readonly label: string
  readonly title?: string
  readonly onClick: () => void
}

interface MaterialZoneProps {
  readonly desk: ShortDesk
  readonly zone: Zone
  readonly words: ZoneWords
  /** How many are part of the short. */
  readonly count: number
  readonly actions: readonly ZoneAction[]
  /** Said in place of the tiles when there are none. */
  readonly empty: string | null
  /** Tiles. */
  readonly children: ReactNode
}

/** Tiles of one kind, with the ways to find more of them and to bring in files. */
export function MaterialZone({ desk, zone, words, count, actions, empty, children }: MaterialZoneProps) {
  const isBusy = useStore(desk.progress, (progress) => progress !== null)
  const note = useStore(desk.side, (side) => (side.note?.zone === zone ? side.note.text : null))
  return (
    <DropZone className={styles.zone} disabled={isBusy} onPaths={(paths) => dropFiles(desk, zone, paths)}>
      <header className={styles.head}>
        <h2>
          {words.title}
          {count > 0 && <span className={styles.count}>{` ${count}`}</span>}
        </h2>
        {actions.map(({ label, ...action }) => (
          <Button key={label} look="tiny" disabled={isBusy} {...action}>
            {label}
          </Button>
        ))}
      </header>
      <div className={styles.tools}>
        <SelectionBar desk={desk} zone={zone} words={words} />
        <SearchMore desk={desk} zone={zone} words={words} />
      </div>
      {note && (
        <p className={styles.note} role="status">
          {note}
        </p>
      )}
      {empty === null ? (
        <ul className={styles.tiles} {...{ [pickMarks.zone]: zone }} {...selectionZone(zone)}>
          {children}
        </ul>
      ) : (
        <p className={styles.empty}>{empty}</p>
      )}
    </DropZone>
  )
}

type ZonePart = Pick<MaterialZoneProps, 'desk' | 'zone' | 'words'>

/** What can be done with the chosen tiles. */
function SelectionBar({ desk, zone, words }: ZonePart) {
  const { context } = useOfficeRoom()
  const count = useStore(desk.side, ({ picked }) => picked[zone].size)
  if (count === 0) return <p className={styles.hint}>{words.hint}</p>
  return (
    <div className={styles.selection} {...selectionZone(zone)}>
      <b>{`고른 ${words.thing} ${count}${words.counter}`}</b>
      <Button look="tiny" onClick={() => applyToPicked(context, desk, zone, true)}>
        넣기
      </Button>
      <Button look="tiny" onClick={() => applyToPicked(context, desk, zone, false)}>
        빼기
      </Button>
      <Button look="tiny" onClick={() => pickNothing(desk, [zone])}>
        풀기(Esc)
      </Button>
    </div>
  )
}

function SearchMore({ desk, zone, words }: ZonePart) {
  const { context } = useOfficeRoom()
  // The next short has words of its own.
  const piece = useStore(desk.board, ({ workDir }) => workDir ?? desk.member)
  const { text, type, taken } = useUnfinishedText(piece, `search ${zone}`)
  const isBusy = useStore(desk.progress, (progress) => progress !== null)
  const searching = useStore(desk.side, (side) => side.searching)
  const isClosed = isBusy || searching !== null
  const search = async () => {
    if (await searchMore(context, desk, zone, text)) taken(text)
  }
  return (
    <div className={styles.search} title={words.searchTip}>
      <TextField
        value={text}
        onChange={type}
        onEnter={() => void search()}
        label={words.search}
        placeholder={words.search}
        disabled={isClosed}
      />
      <Button look="tiny" disabled={isClosed || oneLine(text) === ''} onClick={() => void search()}>
        {searching === zone ? '찾는 중…' : '찾기'}
      </Button>
    </div>
  )
}
