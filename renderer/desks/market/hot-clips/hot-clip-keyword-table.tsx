import { groupedNumber } from '../../../../common/number-text.ts'
import { classNames } from '../../../kit/class-names.ts'
import { ListMessage } from '../list-message.tsx'
import { ListSearch } from '../list-search.tsx'
import list from '../market-list.module.css'
import { languageGroups, scriptPatterns } from '../trending/language-groups.ts'
import styles from './hot-clip-panel.module.css'
import {
  formatKeywordViews,
  type KeywordGroup,
  type KeywordRow,
  type KeywordSort,
  keywordSortOptions,
  rankKeywords,
  type ShownKeyword,
} from './keyword-rows.ts'

export interface KeywordTableChoice {
  readonly group: KeywordGroup
  readonly sort: KeywordSort
  readonly search: string
}

interface HotClipKeywordTableProps {
  readonly lists: ReadonlyMap<KeywordGroup, readonly KeywordRow[]>
  readonly choice: KeywordTableChoice
  readonly onChoose: (choice: KeywordTableChoice) => void
  /** The keyword that the list of videos is narrowed to. */
  readonly chosen: string
  readonly onPick: (keyword: string) => void
}

const mostShown = 100
const groups: readonly { readonly key: KeywordGroup; readonly label: string }[] = [
  { key: 'all', label: '전체' },
  ...languageGroups,
]

/** What the titles of the listed videos speak of, and how well that does. */
export function HotClipKeywordTable({ lists, choice, onChoose, chosen, onPick }: HotClipKeywordTableProps) {
  const { group, sort, search } = choice
  const rows = rankKeywords(lists.get(group) ?? [], choice)
  const shown = rows.slice(0, mostShown)
  return (
    <>
      <div className={list.chips}>
        언어권
        {groups.map(({ key, label }) => {
          const count = lists.get(key)?.length ?? 0
          return (
            count > 0 && (
              <button
                key={key}
                type="button"
                className={list.chip}
                aria-pressed={key === group}
                onClick={() => onChoose({ ...choice, group: key })}
              >
                {`${label} ${count}`}
              </button>
            )
          )
        })}
      </div>
      <div className={list.toolbar}>
        <div className={list.chips}>
          정렬
          {keywordSortOptions.map(({ key, label, hint }) => (
            <button
              key={key}
              type="button"
              className={list.chip}
              aria-pressed={key === sort}
              title={hint}
              onClick={() => onChoose({ ...choice, sort: key })}
            >
              {label}
            </button>
          ))}
        </div>
        <ListSearch
          value={search}
          placeholder="키워드 검색 (한글 뜻으로도 찾아져요)"
          onChange={(text) => onChoose({ ...choice, search: text })}
        />
      </div>
      <p className={list.foot}>
        {`상위 ${shown.length}개 · 누르면 영상 목록이 그 키워드로 걸러져요`}
        {scriptPatterns[group] && ' · 그 나라 글자를 위로 올렸어요'}
      </p>
      {shown.length === 0 && <ListMessage title="검색에 맞는 키워드가 없어요" />}
      <div className={styles.keywords}>
        {shown.map((row, index) => (
          <KeywordButton key={row.k} row={row} place={index + 1} isChosen={row.k === chosen} onPick={onPick} />
        ))}
      </div>
    </>
  )
}

interface KeywordButtonProps {
  readonly row: ShownKeyword
  readonly place: number
  readonly isChosen: boolean
  readonly onPick: (keyword: string) => void
}

function KeywordButton({ row, place, isChosen, onPick }: KeywordButtonProps) {
  const { k, label, n, channels, views, avgHot, hot } = row
  const counts = `영상 ${n}개 · 채널 ${channels}개`
  return (
    <button
      type="button"
      className={styles.keyword}
      aria-pressed={isChosen}
      title={`${k} — ${counts} · 합계 ${groupedNumber(views)}회${isChosen ? ' · 다시 누르면 해제' : ''}`}
      onClick={() => onPick(isChosen ? '' : k)}
    >
      <span className={classNames(styles.rank, place <= 3 && styles.top)}>{`${place}위`}</span>
      <span className={styles.word}>{label ? `${k} (${label})` : k}</span>
      <span
        className={classNames(styles.speed, avgHot >= 3 ? styles.hot : avgHot >= 1.5 && styles.warm)}
        title={hot ? '핫 키워드 — 영상 수 대비 조회수가 큰 키워드' : '평소 속도의 몇 배로 도는 키워드인가'}
      >
        {`${hot ? '🔥 ' : ''}${avgHot.toFixed(1)}x`}
      </span>
      <small>{`합계 ${formatKeywordViews(views)} · ${counts}`}</small>
    </button>
  )
}
