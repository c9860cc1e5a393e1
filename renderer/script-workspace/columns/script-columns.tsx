import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  useContext,
  useDeferredValue,
  useLayoutEffect,
  useState,
} from 'react'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { classNames } from '../../kit/class-names.ts'
import { useStore } from '../../kit/use-store.ts'
import { isComposeRoomOpen, isNarrowWithCompose, setComposeRoomOpen } from '../../office/desk/compose-room.ts'
import { useScriptSession } from '../script-session.ts'
import { type ColumnName, ColumnScrolling, type ScrollPlace } from './column-scrolling.ts'
import { RowHeights } from './row-heights.ts'
import styles from './script-columns.module.css'

const columnMinWidth = 230
const columnGap = 10
const threeColumnMinWidth = 3 * columnMinWidth + 2 * columnGap

interface Columns {
  readonly heights: RowHeights
  readonly scrolling: ColumnScrolling
}

const ColumnsContext = createContext<Columns | null>(null)

/** Rows around the one where the lists begin to show are filled for the first picture, all others right after it. */
const FirstRowContext = createContext<number | null>(null)
const rowsBefore = 10
const rowsAfter = 30

const isInFirstPicture = (row: number | 'top', first: number | null): boolean =>
  first === null || row === 'top' || (row >= first - rowsBefore && row <= first + rowsAfter)

function useColumns() {
  const columns = useContext(ColumnsContext)
  if (!columns) throw new Error('a script column needs ScriptColumns around it')
  return columns
}

/** How each reference's script stood when the user left it for another desk or stage. */
interface LeftScript {
  place: ScrollPlace | null
  readonly heights: Map<string, number>
}

const leftScripts = new WeakMap<ReferenceExtract, LeftScript>()

function leftScript(extract: ReferenceExtract): LeftScript {
  const left = leftScripts.get(extract) ?? { place: null, heights: new Map() }
  leftScripts.set(extract, left)
  return left
}

/** Reads as one table: rows of the same name are equally tall, and the columns scroll together. */
export function ScriptColumns({ children }: { readonly children: ReactNode }) {
  const { view, extract } = useScriptSession()
  const request = useStore(view, (current) => current.request)
  const [left] = useState(() => leftScript(extract))
  const [columns] = useState(() => ({ heights: new RowHeights(left.heights), scrolling: new ColumnScrolling() }))
  useLayoutEffect(() => {
    // Before the first picture, so that the browser lays out the rows at this place and no others.
    if (left.place) columns.scrolling.goTo(left.place)
    return () => {
      left.place = columns.scrolling.place
    }
  }, [left, columns])
  useLayoutEffect(() => {
    if (!request) return
    columns.scrolling.show(request)
    view.update((current) => (current.request === request ? { ...current, request: null } : current))
  }, [request, columns, view])
  // Whoever wants to be shown a row needs all of them.
  const isWhole = useDeferredValue(true, request !== null)
  const [attachRow] = useState(() => {
    const { place } = left
    return (row: HTMLElement | null) => (row ? watchRow(row, columns.scrolling, place) : undefined)
  })
  return (
    <ColumnsContext value={columns}>
      <FirstRowContext value={isWhole ? null : Number(left.place?.row) || 0}>
        <div ref={attachRow} className={styles.columns}>
          {children}
        </div>
      </FirstRowContext>
    </ColumnsContext>
  )
}

function watchRow(row: HTMLElement, scrolling: ColumnScrolling, place: ScrollPlace | null): () => void {
  row.addEventListener('wheel', scrolling.turn, { passive: false })
  let isPlaced = false
  // The desk's side panel gives way while the columns don't fit beside it.
  const size = new ResizeObserver(() => {
    // The first time the rows have just got their heights, and nothing has been painted yet.
    if (!isPlaced && place) scrolling.goTo(place)
    isPlaced = true
    const width = row.clientWidth
    setComposeRoomOpen(width > 0 && isNarrowWithCompose(width, isComposeRoomOpen(), threeColumnMinWidth))
  })
  size.observe(row)
  return () => {
    row.removeEventListener('wheel', scrolling.turn)
    size.disconnect()
    setComposeRoomOpen(false)
  }
}

interface ScriptColumnProps {
  readonly name: ColumnName
  readonly number: number
  readonly title: ReactNode
  readonly actions?: ReactNode
  /** Stands between the head and the list; the other columns leave the same room. */
  readonly above?: ReactNode
  readonly children: ReactNode
}

export function ScriptColumn({ name, number, title, actions, above, children }: ScriptColumnProps) {
  const { scrolling } = useColumns()
  return (
    <section className={styles.column}>
      <header className={styles.head}>
        <span className={styles.number}>{number}</span>
        <h3 className={styles.title}>{title}</h3>
        {actions}
      </header>
      <div className={styles.above}>{above}</div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys go from button to button */}
      <div
        ref={scrolling.areas[name]}
        className={classNames(styles.list, name !== 'final' && styles.withoutBar)}
        onKeyDown={moveBetweenRows}
      >
        {children}
      </div>
    </section>
  )
}

interface ScriptRowProps extends ComponentProps<'div'> {
  /** Rows that belong together share one. */
  readonly row: number | 'top'
}

export function ScriptRow({ row, className, children, ...rest }: ScriptRowProps) {
  const { heights } = useColumns()
  const isFilled = isInFirstPicture(row, useContext(FirstRowContext))
  return (
    <div {...rest} data-zr={row} className={classNames(styles.row, className)}>
      {isFilled ? (
        <div ref={heights.content} className={styles.content}>
          {children}
        </div>
      ) : (
        <div ref={heights.room} />
      )}
    </div>
  )
}

/** Tab passes a column in one step, however long it is; in it the arrow keys go from row to row. */
export function RowButton({ row, ...rest }: ComponentProps<'button'> & { readonly row: number }) {
  return <button type="button" tabIndex={row === 0 ? 0 : -1} {...rest} />
}

const buttonsOf = (row: Element | null | undefined) => [...(row?.querySelectorAll('button') ?? [])]

function moveBetweenRows(event: KeyboardEvent<HTMLElement>): void {
  if (!(event.target instanceof HTMLButtonElement)) return
  const row = event.target.closest('[data-zr]')
  const place = buttonsOf(row).indexOf(event.target)
  const next = {
    ArrowUp: buttonsOf(row?.previousElementSibling)[place],
    ArrowDown: buttonsOf(row?.nextElementSibling)[place],
    ArrowLeft: buttonsOf(row)[place - 1],
    ArrowRight: buttonsOf(row)[place + 1],
  }[event.key]
  if (!next) return
  event.preventDefault()
  next.focus()
}
