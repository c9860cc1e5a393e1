/*
 * Draws a button that names the sort choices in force and opens a menu to change them. The choices
 * come from the hub record and are changed through `toggleChannelSort`, so the button and the
 * menu's check marks follow the same list. Whether the menu is open is kept in the manager store
 * instead, and choosing an entry doesn't close it, so that several can be combined in one go.
 */
import { useRef } from 'react'
import { channelSortOptions, sortOptionLabel } from '../../../../common/monitor/hub-choices.ts'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { PopUpMenu } from '../../../kit/dialogs/pop-up-menu.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import { toggleChannelSort } from '../state/stored-choices.ts'
import { useManager } from './manager-state.ts'
import styles from './sort-menu.module.css'

/** How the channel list is grouped and ordered; each group of choices has one in force at most. */
export function SortMenu() {
  const hub = useHub()
  const chosen = useHubRecord(({ channelSort }) => channelSort)
  const { isSortOpen } = useManager()
  const button = useRef<HTMLButtonElement>(null)
  const open = (isOpen: boolean) => patchStore(hub.manager, { isSortOpen: isOpen })
  // Measures the button when called rather than when drawn, so the menu gets its current position:
  // a button whose bottom edge is at 120 puts the menu's top at 124. Before the button is mounted
  // there is nothing to measure, and no position is given.
  const below = () => {
    const box = button.current?.getBoundingClientRect()
    return box ? { left: box.left, top: box.bottom + 4 } : {}
  }
  return (
    <>
      <button
        ref={button}
        type="button"
        className={classNames(styles.button, (isSortOpen || chosen.length > 0) && styles.active)}
        title="목록 정렬 — 묶기·형식·순서를 겹쳐 고를 수 있어요"
        aria-expanded={isSortOpen}
        onClick={() => open(!isSortOpen)}
      >
        {`↕ 정렬 · ${chosen.map(sortOptionLabel).join(' + ') || '기본'} ${isSortOpen ? '▲' : '▼'}`}
      </button>
      {isSortOpen && (
        <PopUpMenu label="목록 정렬" minWidth={250} place={below} onClose={() => open(false)}>
          <p className={styles.hint}>
            겹쳐 고를 수 있어요 (묶음마다 하나씩)
            {chosen.length > 0 && (
              <button
                type="button"
                className={styles.clear}
                onClick={() => {
                  // Every key here is in force, so toggling each one once switches it off.
                  // Toggling a key that isn't chosen would switch it on, so the loop must run over
                  // `chosen` and not over all options.
                  for (const key of chosen) toggleChannelSort(hub, key)
                }}
              >
                전체 해제
              </button>
            )}
          </p>
          {channelSortOptions.map((group) => (
            <div key={group.id} className={styles.group}>
              <p>
                <b>{group.title}</b>
                <small>{group.hint}</small>
              </p>
              {group.items.map(({ key, label, ready }) => (
                <button
                  key={key}
                  type="button"
                  role="menuitemcheckbox"
                  aria-checked={chosen.includes(key)}
                  className={classNames(styles.entry, chosen.includes(key) && styles.chosen)}
                  disabled={!ready}
                  title={ready ? '다시 누르면 해제' : '아직 준비 중인 지표예요'}
                  onClick={() => toggleChannelSort(hub, key)}
                >
                  {label}
                  {!ready && <small>준비중</small>}
                  {chosen.includes(key) && <span aria-hidden="true">✓</span>}
                </button>
              ))}
            </div>
          ))}
        </PopUpMenu>
      )}
    </>
  )
}
