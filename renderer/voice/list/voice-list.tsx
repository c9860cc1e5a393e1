/*
 * Draws the stars and the grouped catalogue as one list, with search, sample and star notices
 * around them. The rows, the favorites store and the search text go through voiceListContent, and
 * what comes out is drawn as star rows and as sections. Choices go back to the parent through
 * callbacks, while a pressed star changes the shared favorites store, which then draws the list
 * anew. The player belongs to the caller, and its errors are shown at the foot of the list.
 */
import { useMemo, useRef, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { useFlashText } from '../../kit/notices/flash-text.ts'
import { useStore } from '../../kit/use-store.ts'
import type { VoiceRow } from '../catalogue/voice-rows.ts'
import { toggleVoiceFavorite, voiceFavorites } from '../favorites/voice-favorites.ts'
import type { VoicePlayer } from '../preview/voice-player.ts'
import { SectionRow } from './section-row.tsx'
import { StarRow } from './star-row.tsx'
import { useVoiceFocus, type VoiceFocus } from './voice-focus.ts'
import styles from './voice-list.module.css'
import { starredVoiceOf, voiceListContent } from './voice-list-content.ts'
import { VoiceSearchBox } from './voice-search-box.tsx'
import { VoiceSections } from './voice-sections.tsx'

export interface VoiceListProps {
  readonly rows: readonly VoiceRow[]
  /** The chosen voice's key. */
  readonly selected: string | null
  readonly onSelect: (row: VoiceRow) => void
  /** A star was pressed; without it that is a choice like any other. */
  readonly onQuickPick?: (row: VoiceRow) => void
  readonly preview: VoicePlayer
  readonly speed?: number
  /**
   * In pixels, 300 when left out; without effect where fill is set.
   */
  readonly maxHeight?: number
  /** The search text of a screen that has a search box of its own. */
  readonly query?: string
  /** Takes the height of its parent. */
  readonly fill?: boolean
  /**
   * Needed together with onRemove: a row can be removed only if both are given and this returns
   * true for it.
   */
  readonly canRemove?: ((row: VoiceRow) => boolean) | undefined
  readonly onRemove?: ((row: VoiceRow) => void) | undefined
  /** Said when a search finds nothing. */
  readonly emptyHint?: string | undefined
  readonly focus?: VoiceFocus | undefined
}

/**
 * Compared with all rows, not with those found, so the box can't vanish while the user types: 11
 * rows have none, 12 have one.
 */
export const voiceSearchMinRows = 12
export const defaultVoiceSpeed = 1.1

const starNoticeMs = 4_500

/** All voices to choose from, the user's stars first. */
export function VoiceList(props: VoiceListProps) {
  const { rows, selected, onSelect, onQuickPick = onSelect, preview, speed = defaultVoiceSpeed, fill = false } = props
  const [ownQuery, setOwnQuery] = useState('')
  const [notice, flashNotice] = useFlashText()
  const previewError = useStore(preview.error)
  const favorites = useStore(voiceFavorites)
  // An empty string from outside still counts as given, so the list's own box stays away and
  // ownQuery is ignored; only undefined brings them in.
  const query = props.query ?? ownQuery
  // Filtering and grouping may go through thousands of rows, so a new notice or preview error
  // alone must not repeat it.
  const { stars, groups, emptyText } = useMemo(() => voiceListContent(rows, favorites, query), [rows, favorites, query])

  const list = useRef<HTMLDivElement>(null)
  // The ref spans stars and sections, so rows in both can light up. VoiceSections scrolls in a
  // layout effect, which runs before the effect in here looks for the rows.
  useVoiceFocus(props.focus, list)

  const toggleFavoriteFromList = (row: VoiceRow) => {
    // The title goes along for the favorite. The notice needs a truthy answer from the toggle as
    // well as a company voice.
    if (toggleVoiceFavorite(starredVoiceOf(row), row.parsed.title) && row.cost === 'company') {
      flashNotice.flash(companyStarNotice, starNoticeMs)
    }
  }
  const removalOf = (row: VoiceRow) => (props.onRemove && props.canRemove?.(row) ? props.onRemove : null)
  // The key is made of provider and id, so the cost plays no part in what counts as selected.
  const shared = (row: VoiceRow) => ({ row, selected: starredVoiceOf(row).key === selected, preview, speed })
  return (
    <div ref={list} className={classNames(styles.list, fill && styles.fill)}>
      {props.query === undefined && rows.length >= voiceSearchMinRows && (
        <VoiceSearchBox value={ownQuery} onChange={setOwnQuery} total={rows.length} />
      )}
      {stars.length > 0 && (
        <section className={styles.stars}>
          <h3 className={styles.starHeading}>⭐ 내 즐겨찾기</h3>
          <ul className={styles.starRows}>
            {stars.map((entry) => (
              <StarRow key={entry.star.id} {...shared(entry.row)} star={entry.star} onSelect={onQuickPick} />
            ))}
          </ul>
          <p className={styles.divider}>전체 목소리 — 즐겨찾기에 담긴 건 여기서 빠져요</p>
        </section>
      )}
      <VoiceSections
        groups={groups}
        focus={props.focus}
        maxHeight={fill ? null : (props.maxHeight ?? 300)}
        drawRow={(row) => (
          <SectionRow
            key={`${row.cost} ${row.provider} ${row.id}`}
            {...shared(row)}
            onSelect={onSelect}
            onStar={toggleFavoriteFromList}
            onRemove={removalOf(row)}
          />
        )}
      >
        {groups.length === 0 && (
          <p className={styles.empty}>
            {emptyText}
            {query.trim() && props.emptyHint && <span className={styles.hint}>{props.emptyHint}</span>}
          </p>
        )}
      </VoiceSections>
      {notice && (
        <p className={styles.notice} role="status">
          {notice}
        </p>
      )}
      {previewError && (
        <p className={styles.error} role="alert">
          {previewError}
        </p>
      )}
    </div>
  )
}

/**
 * May stand below the component, since it is read only on a press, when the whole module has run.
 */
const companyStarNotice = '⭐ 담았어요 — 이 목소리는 쇼츠 작업에서만 바로쓰기로 떠요. 롱폼 해외반응에서는 쓸 수 없어요.'
