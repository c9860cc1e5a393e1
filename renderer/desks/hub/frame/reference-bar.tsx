/*
 * Holds the controls that decide which videos the collection desk lists. ReferenceBar offers the
 * source or the form, the search, a refresh and the way to more videos; ReferenceChoices offers
 * origin, tags and the filters in force. The choices for saved videos live in the record's direct
 * part and are changed through useDirectFilter, while the source is patched as shownSource. The
 * counts in the labels are derived from the same record.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { referenceFilterGroups } from '../../../../common/monitor/hub-choices.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { collectedItems, directCounts, directTags } from '../items/source-items.ts'
import { SearchField } from '../lists/search-field.tsx'
import { openAddDialog } from '../references/add-references.ts'
import { openReferenceFilter } from '../references/reference-layers.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import type { DirectFilter } from '../state/hub-record.ts'
import { refreshHubData } from '../state/hub-videos.ts'
import { sourceOf } from '../state/shown-part.ts'
import { Chip } from './chip.tsx'
import controls from './hub-controls.module.css'
import styles from './reference-bar.module.css'
import { Segments } from './segments.tsx'

/** What the desk lists, and the way to more. */
export function ReferenceBar({ onManageChannels }: { readonly onManageChannels: () => void }) {
  const hub = useHub()
  // A desk with both sources switches between them, and its bar has no form switch; a desk with
  // one source gets the form switch instead.
  const hasBoth = useHubRecord(({ place }) => place?.source === null)
  const source = useHubRecord(sourceOf)
  // Either kind of loading disables the refresh button, so a press can't start a second one on
  // top.
  const isFirstLoad = useHubRecord((record) => record.isFirstLoad)
  const isRefreshing = useHubRecord((record) => record.isRefreshing)
  return (
    <div className={styles.bar}>
      {hasBoth ? <SourceSwitch /> : <FormSwitch />}
      <SearchField placeholder="찾기" />
      {source === 'direct' && <FilterButton />}
      <Button
        look="quiet"
        title="새로고침 (새 데이터 불러오기)"
        disabled={isFirstLoad || isRefreshing}
        onClick={() => void refreshHubData(hub, { isAsked: true, inBackground: true })}
      >
        {isRefreshing ? '↻ 확인 중…' : '↻ 새로고침'}
      </Button>
      {source === 'direct' && (
        <Button look="panel" onClick={() => openAddDialog(hub)}>
          ＋ 영상 담기
        </Button>
      )}
      {source === 'channel' && (
        <Button look="panel" onClick={onManageChannels}>
          📡 채널 관리
        </Button>
      )}
    </div>
  )
}

function FilterButton() {
  const hub = useHub()
  const { favoritesOnly, fCountry, fGenre, fScore } = useHubRecord((record) => record.direct)
  // Counts chosen values and not groups: favourites, two genres and one score make 1 + 0 + 2 + 1 =
  // 4. At 0 the badge is left out.
  const count = Number(favoritesOnly) + fCountry.length + fGenre.length + fScore.length
  return (
    <Button look="quiet" onClick={() => openReferenceFilter(hub)}>
      ⚙ 필터
      {count > 0 && <span className={controls.badge}>{count}</span>}
    </Button>
  )
}

function FormSwitch() {
  const { change, direct } = useDirectFilter()
  // The long form has no count of its own and is taken to be the rest: 3 videos with 2 short ones
  // leave 1 long.
  const { all, shorts } = useHubRecord(directCounts)
  return (
    <>
      <span>
        📥 영상 <b>{all}</b>개
      </span>
      <Segments
        label="영상 형식"
        value={direct.form}
        options={[
          { value: 'shorts', label: `숏폼 ${shorts}` },
          { value: 'long', label: `롱폼 ${all - shorts}` },
        ]}
        onChoose={(form) => change({ form })}
      />
    </>
  )
}

function SourceSwitch() {
  const { store } = useHub()
  const source = useHubRecord(sourceOf)
  const saved = useHubRecord((record) => directCounts(record).all)
  const collected = useHubRecord((record) => collectedItems(record).length)
  // New finds get a badge next to the total, and none at 0.
  const newCount = useHubRecord((record) => record.newCount)
  return (
    <span className={controls.row}>
      <Chip isOn={source === 'direct'} onClick={() => patchStore(store, { shownSource: 'direct' })}>
        📥 내가 담은 영상 <span className={controls.count}>{saved}</span>
      </Chip>
      <Chip isOn={source === 'channel'} onClick={() => patchStore(store, { shownSource: 'channel' })}>
        📡 채널이 모아준 영상 <span className={controls.count}>{collected}</span>
        {newCount > 0 && <span className={controls.badge}>{`새 ${newCount}`}</span>}
      </Chip>
    </span>
  )
}

function useDirectFilter() {
  const { store } = useHub()
  const direct = useHubRecord((record) => record.direct)
  // Writes the whole direct object back, built from the one of the last render. A second call from
  // the same render would undo the first, so fields that change together belong in a single call.
  const change = (part: Partial<DirectFilter>) => patchStore(store, { direct: { ...direct, ...part } })
  return { direct, change }
}

/** Where the references come from and what they are about. */
export function ReferenceChoices() {
  const { direct, change } = useDirectFilter()
  // The recommended ones are what remains of the form after the user's own, so mine has to be
  // counted within the same form: 12 of the form and 5 own ones give 7. The row hangs on all
  // instead of ofForm, so it stays when the chosen form is empty.
  const { all, ofForm, mine } = useHubRecord(directCounts)
  const tags = useHubRecord(directTags)
  // Makes one flat list of chips out of the chosen values of every group. A value without a
  // matching choice is shown as it is, so that it can still be removed. The group stays with each
  // chip, since a press has to take the value out of that group alone, and the same value could
  // occur in two of them.
  const chips = referenceFilterGroups.flatMap(({ key, chips: choices }) =>
    direct[key].map((value) => ({
      key,
      value,
      label: choices.find((choice) => choice.value === value)?.label ?? value,
    })),
  )
  return (
    <div className={styles.choices}>
      {all > 0 && (
        <div className={controls.row}>
          <span className={controls.note}>출처</span>
          <Segments
            label="출처"
            value={direct.origin}
            options={[
              { value: 'all', label: `전체 ${ofForm}` },
              { value: 'mine', label: `내 영상 ${mine}` },
              { value: 'base', label: `추천 ${ofForm - mine}` },
            ]}
            onChoose={(origin) => change({ origin })}
          />
        </div>
      )}
      {tags.length > 0 && <TagRow tags={tags} chosen={direct.tag} onChoose={(tag) => change({ tag })} />}
      {(direct.favoritesOnly || chips.length > 0) && (
        <div className={controls.row}>
          {direct.favoritesOnly && <Chip onClick={() => change({ favoritesOnly: false })}>⭐ 즐겨찾기 ✕</Chip>}
          {chips.map(({ key, value, label }) => (
            <Chip
              key={`${key} ${value}`}
              onClick={() => change({ [key]: direct[key].filter((other) => other !== value) })}
            >
              {`${label} ✕`}
            </Chip>
          ))}
        </div>
      )}
    </div>
  )
}

/**
 * A chosen value of null means that no tag narrows the list.
 */
interface TagRowProps {
  readonly tags: readonly string[]
  readonly chosen: string | null
  readonly onChoose: (tag: string | null) => void
}

/**
 * The height up to which the tags count as one line: 38 doesn't bring up the toggle, 39 does. It
 * has to keep up with the size of the chips in the stylesheet.
 */
const oneLinePx = 38

/** One line of tags; the others are a press away. */
function TagRow({ tags, chosen, onChoose }: TagRowProps) {
  const row = useRef<HTMLDivElement>(null)
  // Whether the row is unfolded is kept apart from whether it is too long for a line, so opening
  // it doesn't take away the button that folds it again.
  const [isOpen, setIsOpen] = useState(false)
  const [isLong, setIsLong] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other tags need another height
  useLayoutEffect(() => {
    const element = row.current
    if (!element) return undefined
    // scrollHeight includes what is clipped, so the answer is the same for a folded and an open
    // row.
    const measure = () => setIsLong(element.scrollHeight > oneLinePx)
    // Follows the row's size, for example when a narrower window wraps the tags. New tags in a
    // folded row may leave its box as it was, which the observer wouldn't notice; that is why the
    // effect runs again for them.
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    // Measured once right away too, so that the toggle is settled before the first paint.
    measure()
    // Without this, each new set of tags would leave another observer behind.
    return () => observer.disconnect()
  }, [tags])
  return (
    <div className={styles.tags}>
      <div ref={row} className={classNames(controls.row, !isOpen && styles.folded)}>
        <Chip isOn={chosen === null} onClick={() => onChoose(null)}>
          모두 보기
        </Chip>
        {tags.map((tag) => (
          <Chip key={tag} isOn={chosen === tag} onClick={() => onChoose(tag)}>
            {tag}
          </Chip>
        ))}
      </div>
      {isLong && (
        <button type="button" className={controls.link} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? '접기 ⌃' : '펼치기 ⌄'}
        </button>
      )}
    </div>
  )
}
