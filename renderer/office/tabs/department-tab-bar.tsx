import { type ReactNode, useEffect, useRef } from 'react'
import { officeConfig } from '../../../common/staff/office-config.ts'
import { type DepartmentTab, isHiddenEntry } from '../../../common/staff/office-tabs.ts'
import { classNames } from '../../kit/class-names.ts'
import { moveFocusWithArrows } from '../../kit/fields/arrow-focus.ts'
import { DevOnlyBadge } from '../desk/staff-badges.tsx'
import styles from './department-tab-bar.module.css'
import { departmentTabRuns, studioRunKey } from './department-tab-runs.ts'
import { tabGroupColor, tintOf } from './tab-colours.ts'

interface DepartmentTabBarProps {
  readonly tabs: readonly DepartmentTab[]
  readonly currentId: string
  readonly studioOpen: boolean
  readonly onSwitch: (tabId: string) => void
  readonly onOpenStudio: () => void
}

/** The company's departments. Colour, not only place, tells which belong together. */
export function DepartmentTabBar({ tabs, currentId, studioOpen, onSwitch, onOpenStudio }: DepartmentTabBarProps) {
  return (
    <nav className={styles.bar} aria-label="부서" onKeyDown={moveFocusWithArrows}>
      {departmentTabRuns(tabs, officeConfig().groups).map((run) => {
        const color = tabGroupColor(run.key)
        return (
          <div key={run.key} className={styles.run} style={{ '--run-color': color, '--run-tint': tintOf(color) }}>
            {run.label && <span className={styles.label}>{run.label}</span>}
            <div className={styles.tabs}>
              {run.key === studioRunKey && <StudioTabButton active={studioOpen} onClick={onOpenStudio} />}
              {run.tabs.map((tab) => (
                <TabButton key={tab.id} active={tab.id === currentId && !studioOpen} onClick={() => onSwitch(tab.id)}>
                  {tab.icon ? `${tab.icon} ${tab.label}` : tab.label}
                  {isHiddenEntry(tab) && <DevOnlyBadge compact />}
                </TabButton>
              ))}
            </div>
          </div>
        )
      })}
    </nav>
  )
}

interface TabButtonProps {
  readonly active: boolean
  readonly onClick: () => void
  readonly title?: string
  readonly children: ReactNode
}

function TabButton({ active, onClick, title, children }: TabButtonProps) {
  const button = useRef<HTMLButtonElement>(null)
  // A narrow window doesn't show all tabs at once.
  useEffect(() => {
    if (active) button.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [active])
  return (
    <button
      ref={button}
      type="button"
      className={classNames(styles.tab, active && styles.active)}
      aria-current={active ? 'page' : undefined}
      title={title}
      onClick={onClick}
    >
      {children}
    </button>
  )
}

function StudioTabButton({ active, onClick }: Pick<TabButtonProps, 'active' | 'onClick'>) {
  return (
    <TabButton active={active} onClick={onClick} title="녹음실 — 대본을 넣으면 원하는 성우·속도로 음성을 만들어요">
      🎙 녹음실
    </TabButton>
  )
}
