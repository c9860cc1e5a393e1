import { type ReactNode, useState } from 'react'
import styles from './long-list.module.css'

interface LongListProps<Item> {
  readonly items: readonly Item[]
  /** In pixels, the same for every row. */
  readonly rowHeight: number
  readonly keyOf: (item: Item) => string
  readonly children: (item: Item) => ReactNode
}

/** Rows beyond the edges that are drawn too, so that Tab finds them. */
const rowsAhead = 4

/** A scrolling list of any length: only the rows in sight are drawn. */
export function LongList<Item>({ items, rowHeight, keyOf, children: drawRow }: LongListProps<Item>) {
  const [scrolledRows, setScrolledRows] = useState(0)
  const from = Math.max(0, scrolledRows - rowsAhead)
  const to = scrolledRows + Math.ceil(window.innerHeight / rowHeight) + rowsAhead
  return (
    <div
      className={styles.window}
      onScroll={(event) => setScrolledRows(Math.floor(event.currentTarget.scrollTop / rowHeight))}
    >
      <ul className={styles.rows} style={{ height: items.length * rowHeight, paddingTop: from * rowHeight }}>
        {items.slice(from, to).map((item) => (
          <li key={keyOf(item)} style={{ height: rowHeight }}>
            {drawRow(item)}
          </li>
        ))}
      </ul>
    </div>
  )
}
