/*
 * Draws the dialog in which the archive's filter is chosen. It keeps no filter state of its own: a
 * chip works out a whole new choice from the one passed in and hands it to onChange, so a press
 * shows only once the caller has stored that choice and passed it back. The levels' chips come
 * from treeOptions, which is given the levels chosen so far together with the items and the
 * taxonomy. The figures at the foot set counts over the whole archive beside the caller's count of
 * what the filter leaves.
 */
import { useId, useMemo } from 'react'
import { defaultTaxonomy, strongScore, taxonomyLevelLabels } from '../../../common/archive/taxonomy.ts'
import {
  type ReferenceItem,
  type TaxonomyEntry,
  type TaxonomyLevel,
  taxonomyLevels,
} from '../../../common/references/reference-records.ts'
import { CloseButton } from '../../kit/dialogs/close-button.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import styles from './archive-dialogs.module.css'
import {
  type ArchiveChoice,
  everything,
  isFilterClear,
  isLevelOpen,
  pickLevel,
  toggleStrong,
  treeOptions,
} from './archive-filter.ts'

interface FilterDialogProps {
  readonly choice: ArchiveChoice
  /**
   * Gets a complete choice that replaces the old one, not a change to be merged into it.
   */
  readonly onChange: (choice: ArchiveChoice) => void
  readonly items: readonly ReferenceItem[]
  readonly taxonomy: readonly TaxonomyEntry[]
  /**
   * Counted by the caller, because the dialog never applies the filter itself.
   */
  readonly foundCount: number
  readonly onManageTags: () => void
  readonly onClose: () => void
}

/** Which of the archive's videos are shown. */
export function FilterDialog(props: FilterDialogProps) {
  const { choice, onChange, items, taxonomy, foundCount, onManageTags, onClose } = props
  const { levels } = choice
  const titleId = useId()
  // Depends on the levels alone rather than on the whole choice, so a change that keeps the same
  // levels object doesn't work the options out again.
  const options = useMemo(() => treeOptions(levels, items, taxonomy), [levels, items, taxonomy])
  // Spreading the choice keeps its other fields, such as strongOnly. The button that clears a
  // level passes in the value already chosen, so it relies on pickLevel to take a second pick of
  // the same value as letting it go.
  const pick = (level: TaxonomyLevel, value: string) => onChange({ ...choice, levels: pickLevel(levels, level, value) })
  // The first three count every item, whatever the filter is. With 120 items, 8 of them at
  // strongScore, and a filter that leaves 5, they read 120, the favorites, 8 and 5. The names also
  // serve as React keys, so they must differ.
  const figures = [
    ['총 레퍼런스', items.length],
    ['즐겨찾기', items.filter(({ favorite }) => favorite).length],
    ['강추', items.filter(({ score }) => score === strongScore).length],
    ['결과', foundCount],
  ] as const
  return (
    <ModalLayer tone="light" labelledBy={titleId} className={styles.narrow} onClose={onClose}>
      <header className={styles.head}>
        <h2 id={titleId}>필터</h2>
        <CloseButton onClick={onClose} />
      </header>
      <div className={styles.scroll}>
        <section className={styles.card}>
          <h3>빠른 보기</h3>
          <div className={styles.buttons}>
            <Chip text="전체" isOn={isFilterClear(choice)} onClick={() => onChange(everything)} />
            <Chip text="강추" isOn={choice.strongOnly} onClick={() => onChange(toggleStrong(choice))} />
            {defaultTaxonomy.country.map((country) => (
              <Chip
                key={country}
                text={country}
                isOn={levels.country === country}
                onClick={() => pick('country', country)}
              />
            ))}
          </div>
        </section>
        <section className={styles.card}>
          <header className={styles.cardHead}>
            <h3>분류 필터</h3>
            <button type="button" className={styles.small} onClick={onManageTags}>
              태그 관리
            </button>
          </header>
          {taxonomyLevels.map((level) => (
            <div key={level} className={styles.level}>
              <h4>
                {taxonomyLevelLabels[level]}
                {levels[level] && <strong>{` ${levels[level]}`}</strong>}
              </h4>
              {!isLevelOpen(levels, level) ? (
                <p className={styles.help}>상위 분류를 먼저 선택하세요.</p>
              ) : options[level].length === 0 ? (
                <p className={styles.help}>선택 가능한 항목이 없습니다.</p>
              ) : (
                <div className={styles.buttons}>
                  {options[level].map((value) => (
                    <Chip key={value} text={value} isOn={levels[level] === value} onClick={() => pick(level, value)} />
                  ))}
                  {levels[level] && (
                    <button type="button" className={styles.small} onClick={() => pick(level, levels[level])}>
                      선택 해제
                    </button>
                  )}
                </div>
              )}
            </div>
          ))}
        </section>
        <section className={styles.card}>
          <h3>현황</h3>
          <dl className={styles.figures}>
            {figures.map(([name, count]) => (
              <div key={name}>
                <dt>{name}</dt>
                <dd>{count}</dd>
              </div>
            ))}
          </dl>
        </section>
      </div>
    </ModalLayer>
  )
}

interface ChipProps {
  readonly text: string
  readonly isOn: boolean
  readonly onClick: () => void
}

/**
 * The state is told through aria-pressed, so a chip that is on is announced as a pressed button.
 */
function Chip({ text, isOn, onClick }: ChipProps) {
  return (
    <button type="button" className={styles.chip} aria-pressed={isOn} onClick={onClick}>
      {text}
    </button>
  )
}
