/*
 * Draws a tab for each script and reports the place of the clicked one; the caller keeps the
 * selection. Places without a script yet become empty spans that can't be clicked.
 */
import type { PartialVariant, ScriptVariant } from '../../../../common/production/remake-script.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Spinner } from '../../../kit/progress.tsx'
import styles from './variant-tabs.module.css'

interface VariantTabsProps {
  /**
   * Falls back to the number of tabs. A smaller count would cut off the last tabs.
   */
  readonly tabs: readonly (ScriptVariant & Partial<Pick<PartialVariant, 'complete'>>)[]
  /** With those that are still to come. */
  readonly count?: number
  readonly selected: number
  readonly onSelect: (place: number) => void
}

export function VariantTabs({ tabs, count = tabs.length, selected, onSelect }: VariantTabsProps) {
  return (
    <div className={styles.tabs}>
      {Array.from({ length: count }, (_, place) => {
        const tab = tabs[place]
        // biome-ignore lint/suspicious/noArrayIndexKey: a tab is its place
        if (!tab) return <span key={place} className={classNames(styles.tab, styles.toCome)} />
        // The spinner needs complete to be exactly false, because finished variants may lack the
        // field. The label uses the script's own index, while selection goes by place.
        return (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a tab is its place
            key={place}
            type="button"
            className={styles.tab}
            aria-pressed={place === selected}
            onClick={() => onSelect(place)}
          >
            {tab.complete === false && <Spinner small />}
            {`대본 ${tab.index}`}
          </button>
        )
      })}
    </div>
  )
}
