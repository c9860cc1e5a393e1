/*
 * Renders the controls of the archive: text search, filter, favourites, sort order, view and the
 * button for registering a link. The component keeps no state; controls show what the props say
 * and report changes through callbacks, so nothing looks different until the parent passes new
 * props. Search text and the favourites switch travel in one choice object, which is replaced on a
 * change and not mutated.
 */
import { type ArchiveSort, archiveSortOptions } from '../../../common/archive/reference-list.ts'
import { type ArchiveChoice, filterCount, toggleFavorites } from './archive-filter.ts'
import styles from './archive-tools.module.css'
import type { ArchiveView } from './reference-cards.tsx'

interface ArchiveToolsProps {
  readonly choice: ArchiveChoice
  readonly onChoice: (choice: ArchiveChoice) => void
  readonly sort: ArchiveSort
  readonly onSort: (sort: ArchiveSort) => void
  readonly view: ArchiveView
  readonly onView: (view: ArchiveView) => void
  readonly onFilter: () => void
  readonly onNew: () => void
}

/** Searches, sorts and adds to the archive. */
export function ArchiveTools(props: ArchiveToolsProps) {
  const { choice, onChoice, sort, onSort, view, onView, onFilter, onNew } = props
  return (
    <div className={styles.tools}>
      <input
        className={styles.search}
        value={choice.search}
        placeholder="제목·코멘트·태그 검색"
        aria-label="제목·코멘트·태그 검색"
        spellCheck={false}
        onChange={({ target }) => onChoice({ ...choice, search: target.value })}
      />
      <button type="button" className={styles.tool} onClick={onFilter}>
        <span aria-hidden="true">≡</span>
        필터
        <span className={styles.count}>{filterCount(choice)}</span>
      </button>
      <button
        type="button"
        className={styles.tool}
        title="즐겨찾기만 보기"
        aria-pressed={choice.favoritesOnly}
        onClick={() => onChoice(toggleFavorites(choice))}
      >
        <span aria-hidden="true">{choice.favoritesOnly ? '★' : '☆'}</span>
        즐겨찾기
      </button>
      <select
        className={styles.tool}
        aria-label="정렬"
        value={sort}
        onChange={({ target }) => {
          // The DOM hands back a plain string, so it is looked up among the options to get a value
          // typed as ArchiveSort without a cast. A string that matches no option leaves the sort
          // as it was.
          const chosen = archiveSortOptions.find(({ value }) => value === target.value)
          if (chosen) onSort(chosen.value)
        }}
      >
        {archiveSortOptions.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
      <ViewButton label="그리드 보기" mark="▦" isOn={view === 'grid'} onClick={() => onView('grid')} />
      <ViewButton label="리스트 보기" mark="☰" isOn={view === 'list'} onClick={() => onView('list')} />
      <button type="button" className={styles.add} onClick={onNew}>
        레퍼런스 링크등록
      </button>
    </div>
  )
}

interface ViewButtonProps {
  readonly label: string
  readonly mark: string
  readonly isOn: boolean
  readonly onClick: () => void
}

/**
 * The caller derives isOn for both buttons from the same view value, so they can't both be
 * pressed. The mark is a bare glyph, which is why the label serves as tooltip and as accessible
 * name.
 */
function ViewButton({ label, mark, isOn, onClick }: ViewButtonProps) {
  return (
    <button
      type="button"
      className={styles.tool}
      title={label}
      aria-label={label}
      aria-pressed={isOn}
      onClick={onClick}
    >
      {mark}
    </button>
  )
}
