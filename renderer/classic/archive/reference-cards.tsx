import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { referenceThumbnailUrl } from '../../../common/archive/reference-link.ts'
import type { ReferenceItem } from '../../../common/references/reference-records.ts'
import { classNames } from '../../kit/class-names.ts'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { LongList } from '../../kit/long-list.tsx'
import styles from './reference-cards.module.css'

export type ArchiveView = 'grid' | 'list'

interface ReferenceCardsProps {
  readonly items: readonly ReferenceItem[]
  readonly view: ArchiveView
  readonly selected: string | null
  readonly onSelect: (item: ReferenceItem) => void
  readonly onFavorite: (item: ReferenceItem) => void
  readonly onZoom: (picture: string) => void
}

const gap = 12
const mostColumns = 5
/** A card that is narrower can't be read. */
const leastWidth = 148
/** Title, chips and note of a card under its picture. */
const wordsHeight = 156
const listRowHeight = 144

/** The archive's videos. Only those in sight are drawn, so that thousands open at once and fetch no picture too early. */
export function ReferenceCards({ items, view, ...card }: ReferenceCardsProps) {
  const place = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(860)
  useLayoutEffect(() => {
    const element = place.current
    if (!element) return undefined
    const observer = new ResizeObserver(([entry]) => {
      if (entry && entry.contentRect.width > 0) setWidth(entry.contentRect.width)
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  const fitting = Math.floor((width + gap) / (leastWidth + gap))
  const columns = view === 'list' ? 1 : Math.min(mostColumns, Math.max(1, fitting))
  const pictureHeight = ((width - gap * (columns - 1)) / columns) * (9 / 16)
  const rowHeight = view === 'list' ? listRowHeight : Math.ceil(pictureHeight + wordsHeight) + gap
  const rows = useMemo(
    () =>
      Array.from({ length: Math.ceil(items.length / columns) }, (_, at) =>
        items.slice(at * columns, (at + 1) * columns),
      ),
    [items, columns],
  )
  return (
    <div ref={place} className={styles.place}>
      <LongList items={rows} rowHeight={rowHeight} keyOf={([first]) => first?.id ?? ''}>
        {(row) => (
          <div
            className={styles.row}
            style={{ height: rowHeight - gap, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
          >
            {row.map((item) => (
              <ReferenceCard key={item.id} item={item} view={view} {...card} />
            ))}
          </div>
        )}
      </LongList>
    </div>
  )
}

type ReferenceCardProps = Omit<ReferenceCardsProps, 'items'> & { readonly item: ReferenceItem }

function ReferenceCard({ item, view, selected, onSelect, onFavorite, onZoom }: ReferenceCardProps) {
  const { title, bucket, yt_type, country, category, subtype, score, comment, feature, favorite } = item
  const picture = referenceThumbnailUrl(item.url)
  const chips = Object.entries({ bucket, yt_type, country, category, subtype, score })
  return (
    <article
      className={classNames(styles.card, view === 'list' && styles.wide, item.id === selected && styles.selected)}
    >
      <div className={styles.picture}>
        <LoadedPicture src={picture} className={styles.image} />
        <button type="button" className={styles.zoom} onClick={() => onZoom(picture)}>
          확대
        </button>
        <button
          type="button"
          className={styles.star}
          aria-label="즐겨찾기"
          aria-pressed={favorite}
          onClick={() => onFavorite(item)}
        >
          {favorite ? '★' : '☆'}
        </button>
      </div>
      <div className={styles.words}>
        {/* Its click area covers the whole card, under the other two buttons. */}
        <button type="button" className={styles.title} title={title} onClick={() => onSelect(item)}>
          {title}
        </button>
        <p className={styles.chips}>
          {chips.map(([name, value]) => (
            <span key={name}>{value || '-'}</span>
          ))}
        </p>
        <p className={styles.note}>{comment || feature || '코멘트 없음'}</p>
      </div>
    </article>
  )
}
