/*
 * Lists videos page by page, sorted by day or grouped by work, in a card that can be folded. The
 * rows are sorted first, then cut to a page, then drawn, so a group of one work may run on over a
 * page break. Order, folding and page are state of the list itself; the rows, the naming of works
 * and the opening of a row come from the caller.
 */
import { useState } from 'react'
import { lifeEpisodes, survivalSpanText } from '../../common/monitor/life-records.ts'
import type { RightsItem, RightsRow } from '../../common/monitor/rights-model.ts'
import { groupedNumber } from '../../common/number-text.ts'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { ChoiceChips } from './choice-chips.tsx'
import styles from './episode-list.module.css'
import { pageSlice } from './page-slice.ts'

const orders = [
  { key: 'recent', label: '날짜순' },
  { key: 'work', label: '작품별' },
] as const

type Order = (typeof orders)[number]['key']

const pageSize = 40

interface RightsEpisodeListProps {
  readonly title: string
  readonly tone: string
  readonly rows: readonly RightsRow[]
  /** What is said when there are none. */
  readonly empty: string
  /** By the day on which a video was found gone. */
  readonly byGone?: boolean
  /**
   * An empty text means that the work is unknown: such rows get a placeholder name and go last
   * when sorted by work.
   */
  readonly workOf: (item: RightsItem) => string
  readonly onOpenRow: (row: RightsRow) => void
}

/** Videos with how long they lived. */
export function RightsEpisodeList(props: RightsEpisodeListProps) {
  const { title, tone, rows, empty, byGone = false, workOf, onOpenRow } = props
  const [order, setOrder] = useState<Order>('recent')
  const [isOpen, setOpen] = useState(true)
  // Another order or number of rows begins at the first page again.
  const pageKey = `${order} ${rows.length}`
  // The page is stored with the key it was turned under, so a stale page needs no effect to reset
  // it. After turning to page 2 under "recent 90", choosing the other order gives "work 90"; the
  // keys differ and page 0 is read.
  const [turned, setTurned] = useState({ pageKey, page: 0 })
  const sorted = sortedRows(rows, order, byGone, workOf)
  // pageSlice counts pages from 0 and clamps the wanted one. With 90 rows, page 2 holds the places
  // 81 to 90 of 3 pages.
  const slice = pageSlice(sorted, turned.pageKey === pageKey ? turned.page : 0, pageSize)
  const turnTo = (page: number) => setTurned({ pageKey, page })
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3>
          <span style={{ color: tone }}>{title}</span>
          <small>
            {` — ${order === 'recent' ? '최근 순' : '작품별'}${rows.length > 0 ? ` · ${groupedNumber(rows.length)}개` : ''}`}
          </small>
        </h3>
        <ChoiceChips label={`${title} 순서`} options={orders} chosen={order} onChoose={setOrder} />
        <Button look="quiet" onClick={() => setOpen(!isOpen)}>
          {isOpen ? '접기 ▴' : '펼치기 ▾'}
        </Button>
      </header>
      {!isOpen && <p className={styles.words}>접어 뒀어요 — 「펼치기」를 누르면 목록이 나옵니다.</p>}
      {isOpen && rows.length === 0 && <p className={styles.words}>{empty}</p>}
      {isOpen && rows.length > 0 && (
        <ul className={styles.rows}>
          {slice.items.map((row, index) => {
            const work = workOf(row.d)
            // Undefined for the first row of a page, so no gap is drawn above it even if its work
            // differs from the last one on the page before.
            const before = slice.items[index - 1]
            const startsWork = order === 'work' && before !== undefined && workOf(before.d) !== work
            return (
              <li key={row.life.videoId} className={classNames(startsWork && styles.apart)}>
                <EpisodeRow row={row} work={work} onOpen={onOpenRow} />
              </li>
            )
          })}
        </ul>
      )}
      {isOpen && slice.pageCount > 1 && (
        <nav className={styles.pager} aria-label={`${title} 페이지 이동`}>
          <Button look="quiet" disabled={slice.page === 0} onClick={() => turnTo(slice.page - 1)}>
            이전
          </Button>
          {`${groupedNumber(slice.from)}–${groupedNumber(slice.to)} / ${groupedNumber(slice.total)}`}
          <Button look="quiet" disabled={slice.page === slice.pageCount - 1} onClick={() => turnTo(slice.page + 1)}>
            다음
          </Button>
        </nav>
      )}
    </section>
  )
}

/**
 * Shared by all comparisons, since building a collator costs far more than using it.
 */
const koreanOrder = new Intl.Collator('ko')

/**
 * Sorts twice and relies on the sort being stable: the order by day from the first pass survives
 * within each work. Rows B on day 3, A on day 1 and A on day 2 become B3, A2, A1 by day, then A2,
 * A1, B3 by work.
 */
export function sortedRows(
  rows: readonly RightsRow[],
  order: Order,
  byGone: boolean,
  workOf: (item: RightsItem) => string,
): readonly RightsRow[] {
  // Without a day of disappearance the last day seen counts, even when sorting by disappearance.
  // Day and work are worked out here once for each row, not again in each comparison.
  const dated = rows.map((row) => ({ row, day: (byGone && row.life.gone) || row.life.last, work: workOf(row.d) }))
  dated.sort((one, other) => (one.day === other.day ? 0 : one.day < other.day ? 1 : -1))
  if (order === 'work') {
    dated.sort((one, other) => {
      // A missing name counts as 1 and a present one as 0, so unnamed rows sink to the end. Two
      // unnamed rows give 0 and stay in order of day.
      if (!one.work || !other.work) return Number(!one.work) - Number(!other.work)
      return koreanOrder.compare(one.work, other.work)
    })
  }
  return dated.map(({ row }) => row)
}

interface EpisodeRowProps {
  readonly row: RightsRow
  readonly work: string
  readonly onOpen: (row: RightsRow) => void
}

function EpisodeRow({ row, work, onOpen }: EpisodeRowProps) {
  const { d, life } = row
  // Number of the latest time the video was public. No episodes count as the first, which shows no
  // label, as labels begin at 2.
  const episode = lifeEpisodes(life).at(-1)?.episode ?? 1
  return (
    <button type="button" className={styles.row} title={`${d.title}\n${d.channelTitle}`} onClick={() => onOpen(row)}>
      <i className={classNames(styles.dot, life.gone && styles.gone)} />
      <b className={classNames(styles.work, !work && styles.unknown)}>{work || '— 작품 미상'}</b>
      <span className={styles.title}>{d.title}</span>
      <span className={styles.channel}>{d.channelTitle}</span>
      {episode > 1 && <small>{`공개 ${episode}회차`}</small>}
      {life.returns > 0 && <small className={styles.back}>{`재공개 ${life.returns}회`}</small>}
      <span className={styles.span}>{`${survivalSpanText(life)}${life.gone ? ` · ${life.gone}` : ''}`}</span>
    </button>
  )
}
