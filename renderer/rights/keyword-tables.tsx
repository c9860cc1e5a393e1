/*
 * Shows hashtags and title words as ranked tables with a bar for views. Both exported tables hand
 * their own notes and cells to one generic table, which sorts, folds and draws the lines. Nothing
 * is stored here: order, unfolding and hidden words come in as props, and each click passes a new
 * value to the caller, who must hand it back for the table to change.
 */
import type { ReactNode } from 'react'
import { formatDays } from '../../common/monitor/life-records.ts'
import type { HashtagStat, KeywordStat, RightsRow } from '../../common/monitor/rights-model.ts'
import { compactCount } from '../../common/staff/video-texts.ts'
import { ChoiceChips } from './choice-chips.tsx'
import styles from './keyword-tables.module.css'
import { relativeDay } from './rights-texts.ts'

const sorts = [
  { key: 'views', label: '잘 되는 순' },
  { key: 'recent', label: '최신순' },
  { key: 'hot', label: '🔥 급상승' },
] as const

/**
 * The figure by which each order ranks, largest first. A new entry in the sorts fails to compile
 * until it has one here.
 */
const sortValue: Readonly<Record<(typeof sorts)[number]['key'], (stat: KeywordStat) => number>> = {
  views: ({ views }) => views,
  recent: ({ last }) => last,
  hot: ({ avgHot }) => avgHot,
}

const mostFolded = 12

/**
 * Held by the caller. Changes spread the old choice, so a new order keeps the table unfolded and
 * unfolding keeps the order.
 */
export interface TableChoice {
  readonly sort: (typeof sorts)[number]['key']
  readonly showsAll: boolean
}

export const firstTableChoice: TableChoice = { sort: 'views', showsAll: false }

interface TableProps<Stat> {
  readonly stats: readonly Stat[]
  readonly choice: TableChoice
  readonly onChoose: (choice: TableChoice) => void
  readonly now: number
}

/** Most hashtags are names of works, so this says which works go well, and which are taken down. */
export function HashtagTable(props: TableProps<HashtagStat> & { readonly rows: readonly RightsRow[] }) {
  const { stats, rows } = props
  if (stats.length === 0) return null
  // Counts videos, not tags: a title with three hashtags adds 1. A # followed by a blank or by the
  // end of the title is no tag, while "##a" matches at its second #.
  const tagged = rows.filter(({ d }) => /#[^\s#]/.test(d.title)).length
  return (
    <StatTable
      {...props}
      title="해시태그"
      note={
        <>
          {`제작자가 제목에 붙인 해시태그를 그대로 셉니다 · 기록 중인 ${rows.length}개 중 `}
          <b>{`태그가 붙은 ${tagged}개`}</b>만 집계 · 유튜브 조회 없음
        </>
      }
      lastCell={(stat) =>
        stat.gone > 0 ? (
          <b className={styles.gone}>
            {`${stat.gone}회↓${stat.medSpan === null ? '' : ` ${formatDays(stat.medSpan)}일`}`}
          </b>
        ) : (
          `${stat.n}개`
        )
      }
    />
  )
}

interface KeywordTableProps extends TableProps<KeywordStat> {
  readonly hidden: readonly string[]
  /**
   * Gets the whole new list, not the one word that changed; an empty list brings all words back.
   */
  readonly onHiddenChange: (words: readonly string[]) => void
  readonly showsHidden: boolean
  readonly onShowHidden: (shows: boolean) => void
  /** Lists the videos with the word. */
  readonly onOpen: ((word: string) => void) | undefined
}

/** Persons and things that many titles name. What is no name can be taken out for good. */
export function KeywordTable(props: KeywordTableProps) {
  const { stats, hidden, onHiddenChange, showsHidden, onShowHidden, onOpen } = props
  // Hidden words alone keep the table on screen, because the button that restores them sits in its
  // note. Once they are the reason that no stats remain, the table below shows its message about
  // restoring.
  if (stats.length === 0 && hidden.length === 0) return null
  return (
    <StatTable
      {...props}
      title="인물·키워드"
      warm
      note={
        <>
          제목에서 뽑은 낱말이에요(해시태그 제외). 이름이 아닌 게 섞이면 <b>✕ 로 지우세요</b> — 다시 안 나옵니다.
          {hidden.length > 0 && (
            <button type="button" className={styles.link} onClick={() => onShowHidden(!showsHidden)}>
              {`지운 것 ${hidden.length}개 ${showsHidden ? '▲' : '▾'}`}
            </button>
          )}
        </>
      }
      above={
        showsHidden &&
        hidden.length > 0 && (
          <div className={styles.hidden}>
            {hidden.map((word) => (
              <button
                key={word}
                type="button"
                title={`"${word}" 만 다시 보이게`}
                onClick={() => onHiddenChange(hidden.filter((other) => other !== word))}
              >
                {`${word} ↺`}
              </button>
            ))}
            <button type="button" className={styles.link} onClick={() => onHiddenChange([])}>
              전부 되돌리기
            </button>
          </div>
        )
      }
      word={({ k }) =>
        onOpen ? (
          <button
            type="button"
            className={styles.word}
            title={`수집센터에서 "${k}" 들어간 영상만 보기`}
            onClick={() => onOpen(k)}
          >
            {k}
          </button>
        ) : (
          k
        )
      }
      lastCell={({ n }) => `${n}개`}
      tail={({ k }) => (
        <button
          type="button"
          className={styles.remove}
          title="이름이 아니에요 — 목록에서 지우기"
          aria-label={`${k} — 목록에서 지우기`}
          onClick={() => onHiddenChange([...hidden, k])}
        >
          ✕
        </button>
      )}
    />
  )
}

/**
 * What the two tables do differently. Without a word renderer the plain key is shown, and without
 * a tail the line ends at its last cell.
 */
interface StatTableProps<Stat extends KeywordStat> extends TableProps<Stat> {
  readonly title: string
  readonly note: ReactNode
  readonly warm?: boolean
  readonly above?: ReactNode
  readonly word?: (stat: Stat) => ReactNode
  /** While the table is in the order of views. */
  readonly lastCell: (stat: Stat) => ReactNode
  readonly tail?: (stat: Stat) => ReactNode
}

function StatTable<Stat extends KeywordStat>(props: StatTableProps<Stat>) {
  const { title, note, stats, choice, onChoose, now, warm = false, above, word, lastCell, tail } = props
  const { sort, showsAll } = choice
  // Sorts a copy, as the stats are read-only. Subtracting the first from the second puts the
  // largest value on top, and equal values keep their given order.
  const ordered = stats.toSorted((one, other) => sortValue[sort](other) - sortValue[sort](one))
  // The longest bar belongs to the highest views among all stats, folded ones included, so
  // unfolding doesn't rescale the bars. With views of 200 and 50 they are 100% and 25% wide. The 1
  // prevents a division by zero when all views are 0, and a maximum of -Infinity for an empty
  // list.
  const most = Math.max(1, ...stats.map(({ views }) => views))
  // The last column shows the figure that explains the current order: the multiple for hot, the
  // day for recent. In the order of views the bar and the count already do that, so the table's
  // own cell takes the place.
  const cell = (stat: Stat): ReactNode => {
    if (sort === 'hot') return `🔥${stat.avgHot.toFixed(1)}x`
    return sort === 'recent' ? relativeDay(stat.last, now) : lastCell(stat)
  }
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3>{title}</h3>
        <ChoiceChips
          label={`${title} 순서`}
          options={sorts}
          chosen={sort}
          onChoose={(next) => onChoose({ ...choice, sort: next })}
        />
      </header>
      <p className={styles.note}>{note}</p>
      {above}
      {ordered.length === 0 && (
        <p className={styles.note}>남은 키워드가 없어요. 위 「지운 것」을 눌러 되살릴 수 있어요.</p>
      )}
      <ul className={styles.lines}>
        {(showsAll ? ordered : ordered.slice(0, mostFolded)).map((stat) => (
          <li key={stat.k}>
            <span className={styles.name}>{word ? word(stat) : stat.k}</span>
            <span className={styles.track}>
              <i
                className={warm ? styles.violet : undefined}
                style={{ width: `${Math.round((stat.views / most) * 100)}%` }}
              />
            </span>
            <span className={styles.views}>{compactCount(stat.views)}</span>
            <span className={styles.last}>{cell(stat)}</span>
            {tail?.(stat)}
          </li>
        ))}
      </ul>
      {ordered.length > mostFolded && (
        <button type="button" className={styles.more} onClick={() => onChoose({ ...choice, showsAll: !showsAll })}>
          {showsAll ? '접기 ▲' : `더 보기 ▾ (총 ${ordered.length}개)`}
        </button>
      )}
    </section>
  )
}
