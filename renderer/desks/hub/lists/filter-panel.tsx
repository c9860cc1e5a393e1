/*
 * Draws the controls that narrow a folder's videos: chips for grades, tiers and categories, and
 * number fields with presets for the ranges. The panel keeps no state of its own. Each control
 * shows a value from the shown filter and sends back a partial filter through changeFilter, after
 * which the new filter comes down again as props. Lists are narrowed when they hold a word, number
 * bounds when they are above 0.
 */
import type { ReactNode } from 'react'
import { gradeFilterOrder, viewTierFilterChips } from '../../../../common/monitor/hub-choices.ts'
import type { FolderFilter } from '../../../../common/monitor/hub-state.ts'
import { gradeColours } from '../../../../common/staff/channel-grade.ts'
import { folderLabel } from '../folders/folder-choice.ts'
import { changeFilter, shownFilter } from '../folders/folder-filter.ts'
import { Chip } from '../frame/chip.tsx'
import controls from '../frame/hub-controls.module.css'
import { channelTags } from '../items/source-items.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import styles from './filter-panel.module.css'
import { SearchField } from './search-field.tsx'

/**
 * Adds the word at the end or takes it out, in a new array, so the filter in the record isn't
 * modified. From ['A'], pressing B gives ['A', 'B'], and pressing A then gives ['B'].
 */
const toggled = (words: readonly string[], word: string): readonly string[] =>
  words.includes(word) ? words.filter((other) => other !== word) : [...words, word]

/** Everything by which a folder's videos can be narrowed. */
export function HubFilterPanel() {
  const hub = useHub()
  const filter = useHubRecord(shownFilter)
  // The categories come from the channels, so the block for them disappears when there are none. A
  // category still held by the filter can then be lifted from the toolbar's bar of active
  // conditions.
  const tags = useHubRecord(channelTags)
  const folder = useHubRecord(folderLabel)
  const change = (part: Partial<FolderFilter>) => changeFilter(hub, part)
  return (
    <div className={styles.panel}>
      <div className={controls.row}>
        <span className={controls.note}>
          이 설정은 <b>{`「${folder}」`}</b> 폴더에만 저장돼요
        </span>
        <SearchField placeholder="영상·채널 찾기" />
      </div>
      <Block title="채널 등급">
        {gradeFilterOrder.map((grade) => (
          <Chip
            key={grade}
            isOn={filter.grade.includes(grade)}
            colour={gradeColours[grade]}
            onClick={() => change({ grade: toggled(filter.grade, grade) })}
          >
            {grade}
          </Chip>
        ))}
        {filter.grade.length > 0 && <Reset onClick={() => change({ grade: [] })} />}
      </Block>
      <Block title="조회수 " hint="(영상별 · 대박/히트)">
        {viewTierFilterChips.map(({ name, c }) => (
          <Chip
            key={name}
            isOn={filter.tier.includes(name)}
            colour={c}
            onClick={() => change({ tier: toggled(filter.tier, name) })}
          >
            {name}
          </Chip>
        ))}
        {filter.tier.length > 0 && <Reset onClick={() => change({ tier: [] })} />}
        <span className={controls.note}>· 그 성과의 영상만</span>
      </Block>
      <RangeFilters filter={filter} change={change} />
      {tags.length > 0 && (
        <Block title="카테고리">
          <Chip isOn={filter.tags.length === 0} onClick={() => change({ tags: [] })}>
            모두 보기
          </Chip>
          {tags.map((tag) => (
            <Chip
              key={tag}
              isOn={filter.tags.includes(tag)}
              onClick={() => change({ tags: toggled(filter.tags, tag) })}
            >
              {tag}
            </Chip>
          ))}
          <span className={controls.note}>· 여러 개 선택</span>
        </Block>
      )}
    </div>
  )
}

interface BlockProps {
  readonly title: string
  readonly hint?: string
  readonly children: ReactNode
}

/**
 * Puts a heading over a row of controls. Titles that have a hint end in a space, because nothing
 * else in the text separates them from the small print.
 */
function Block({ title, hint, children }: BlockProps) {
  return (
    <section className={styles.block}>
      <h3 className={styles.title}>
        {title}
        {hint && <small>{hint}</small>}
      </h3>
      <div className={controls.row}>{children}</div>
    </section>
  )
}

const Reset = ({ onClick }: { readonly onClick: () => void }) => (
  <button type="button" className={controls.link} onClick={onClick}>
    초기화
  </button>
)

/**
 * The filter fields that hold a single number, with 0 for no limit. Naming them here lets one
 * field helper and one preset helper serve all the ranges.
 */
type Bound = 'subMin' | 'subMax' | 'viewMin' | 'viewMax' | 'withinH' | 'popX'

interface RangeFiltersProps {
  readonly filter: FolderFilter
  readonly change: (part: Partial<FolderFilter>) => void
}

interface RangePreset {
  readonly label: string
  readonly value: number
}

/**
 * Turns label and value pairs into presets in the order of their chips. Labels serve as React
 * keys, so they must differ within one set.
 */
const countPresets = (...presets: readonly (readonly [string, number])[]): readonly RangePreset[] =>
  presets.map(([label, value]) => ({ label, value }))

const subscriberPresets = countPresets(
  ['1천+', 1_000],
  ['1만+', 10_000],
  ['10만+', 100_000],
  ['50만+', 500_000],
  ['100만+', 1_000_000],
)
const viewPresets = countPresets(
  ['1만+', 10_000],
  ['5만+', 50_000],
  ['10만+', 100_000],
  ['50만+', 500_000],
  ['100만+', 1_000_000],
)
/**
 * These values are hours, to match withinH: '3일' is 3 × 24 = 72.
 */
const agePresets = countPresets(['24시간', 24], ['3일', 72], ['5일', 120], ['7일', 168], ['10일', 240])
/**
 * The first preset has the value 0, so it is lit while there is no speed limit and serves as the
 * way to lift one.
 */
const speedPresets = countPresets(['전체', 0], ['빠름 3배+', 3], ['떡상 5배+', 5], ['초떡상 15배+', 15])

/**
 * field and presets are called as functions instead of being rendered as components. As components
 * declared in here they would be new types on each render, and React would remount the inputs,
 * losing the focus while someone types.
 */
function RangeFilters({ filter, change }: RangeFiltersProps) {
  const field = (bound: Bound, label: string, placeholder: string) => (
    <input
      className={styles.number}
      inputMode="numeric"
      aria-label={label}
      placeholder={placeholder}
      value={filter[bound] || ''}
      onChange={(event) => change({ [bound]: Math.round(Number(event.target.value.replace(/\D/g, ''))) })}
    />
  )
  // A chip is lit when its value equals the bound exactly. Typing 10000 by hand lights '1만+',
  // while 12000 lights none.
  const presets = (bound: Bound, choices: readonly RangePreset[], choose: (value: number) => Partial<FolderFilter>) => (
    <div className={controls.row}>
      {choices.map(({ label, value }) => (
        <Chip key={label} isOn={filter[bound] === value} onClick={() => change(choose(value))}>
          {label}
        </Chip>
      ))}
    </div>
  )
  /** A press on what holds already lifts it. */
  const orNone = (bound: Bound, value: number) => (filter[bound] === value ? 0 : value)
  // Number fields show 0 as empty, so the placeholder appears, and an emptied field is read back
  // as 0. Other characters than digits are dropped before reading: "1,200" becomes 1200. Presets
  // for subscribers and views set the minimum and clear the maximum, since an older maximum could
  // lie below the new minimum and leave nothing to show. The speed presets skip orNone because
  // '전체' already stands for 0.
  return (
    <div className={styles.ranges}>
      <Block title="구독자 수 " hint="(채널)">
        {field('subMin', '최소 구독자 수', '최소')}~{field('subMax', '최대 구독자 수', '최대')}
        {presets('subMin', subscriberPresets, (value) => ({ subMin: orNone('subMin', value), subMax: 0 }))}
      </Block>
      <Block title="조회수 " hint="(영상)">
        {field('viewMin', '최소 조회수', '최소')}~{field('viewMax', '최대 조회수', '최대')}
        {presets('viewMin', viewPresets, (value) => ({ viewMin: orNone('viewMin', value), viewMax: 0 }))}
      </Block>
      <Block title="올라온 지 " hint="(영상)">
        {field('withinH', '올라온 지 몇 시간 이내', '제한 없음')}시간 이내
        {presets('withinH', agePresets, (value) => ({ withinH: orNone('withinH', value) }))}
      </Block>
      <Block title="속도 " hint="(평소의 몇 배 · 쇼츠 3천/시 = 1배)">
        {field('popX', '평소의 몇 배 이상', '0')}배 이상
        {presets('popX', speedPresets, (popX) => ({ popX }))}
      </Block>
    </div>
  )
}
