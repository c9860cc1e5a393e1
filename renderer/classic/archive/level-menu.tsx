/*
 * Shows a level's value on a button and, while open, a list from which another value can be picked
 * or taken out. Whether it is open, the value and the options all belong to the parent; presses
 * are only reported through the callbacks. While the menu is open, an effect listens for a press
 * outside it or for Escape and then asks the parent to close it.
 */
import { useEffect, useRef } from 'react'
import { taxonomyLevelLabels } from '../../../common/archive/taxonomy.ts'
import type { TaxonomyLevel } from '../../../common/references/reference-records.ts'
import { classNames } from '../../kit/class-names.ts'
import styles from './level-menu.module.css'

interface LevelMenuProps {
  readonly level: TaxonomyLevel
  readonly value: string
  readonly options: readonly string[]
  readonly isOpen: boolean
  /**
   * Gets the state that is wanted, not the present one.
   */
  readonly onToggle: (isOpen: boolean) => void
  /**
   * Nothing here closes the menu after a pick; the parent does that through isOpen.
   */
  readonly onPick: (value: string) => void
  /** Takes the value out of the list. */
  readonly onHide: (value: string) => void
}

/** A level's value, and the menu to choose another one. */
export function LevelMenu({ level, value, options, isOpen, onToggle, onPick, onHide }: LevelMenuProps) {
  const label = taxonomyLevelLabels[level]
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // A closed menu listens to nothing.
    if (!isOpen) return undefined
    const close = (event: Event) => {
      // The test goes by the class, not by this very element, so a press inside another LevelMenu
      // doesn't count as outside either. Closing this one is then up to the parent. A target that
      // isn't an Element counts as outside.
      const isOutside = !(event.target instanceof Element && event.target.closest(`.${styles.place}`))
      const isEscape = event instanceof KeyboardEvent && event.key === 'Escape'
      // Both listeners share this handler: a key closes the menu only if it is Escape, and a press
      // only if it is outside.
      if (event instanceof KeyboardEvent ? isEscape : isOutside) onToggle(false)
    }
    document.addEventListener('pointerdown', close)
    // Listening on the element rather than on the document means that Escape counts only while the
    // focus is within it.
    place.current?.addEventListener('keydown', close)
    // Held for the cleanup, since the ref may already be null by the time that runs.
    const element = place.current
    return () => {
      document.removeEventListener('pointerdown', close)
      element?.removeEventListener('keydown', close)
    }
  }, [isOpen, onToggle])
  return (
    <div ref={place} className={styles.place}>
      <button
        type="button"
        className={styles.trigger}
        aria-expanded={isOpen}
        aria-label={`${label}: ${value || '없음'}`}
        onClick={() => onToggle(!isOpen)}
      >
        <span className={value ? styles.value : styles.empty}>{value || `${label} 선택`}</span>
        <span aria-hidden="true">▾</span>
      </button>
      {isOpen && (
        <ul className={styles.menu}>
          {options.length === 0 && <li className={styles.none}>옵션 없음</li>}
          {options.map((option) => (
            <li key={option} className={classNames(styles.option, option === value && styles.chosen)}>
              <button type="button" className={styles.pick} onClick={() => onPick(option)}>
                {option}
              </button>
              <button
                type="button"
                className={styles.hide}
                aria-label={`${option} 삭제`}
                onClick={() => onHide(option)}
              >
                ✕
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
