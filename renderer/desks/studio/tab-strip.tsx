import { Fragment } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { moveFocusWithArrows } from '../../kit/fields/arrow-focus.ts'
import { dashboardColor, howToColor, type StudioTab, studioTabs, studioZoneColors } from './studio-tabs.ts'
import styles from './tab-strip.module.css'

interface TabStripProps {
  /** The id of the open tab, or "howto". */
  readonly current: string
  readonly isReady: (tab: StudioTab) => boolean
  readonly onOpen: (id: string) => void
}

const zoneNames = { free: '무료', paid: '유료' } as const

export function TabStrip({ current, isReady, onOpen }: TabStripProps) {
  return (
    <nav className={styles.strip} aria-label="녹음실 탭" onKeyDown={moveFocusWithArrows}>
      {studioTabs.map((tab, index) => {
        const { id, zone } = tab
        const isDashboard = zone === ''
        return (
          <Fragment key={id}>
            <TabButton
              {...tab}
              zone={zone && zone !== studioTabs[index - 1]?.zone ? zoneNames[zone] : null}
              color={zone ? studioZoneColors[zone] : dashboardColor}
              isCurrent={id === current}
              ready={isDashboard ? null : isReady(tab)}
              onClick={() => onOpen(id)}
            />
            {isDashboard && (
              <TabButton
                zone={null}
                label="📖 사용 방법"
                sub="처음이라면 여기부터"
                color={howToColor}
                isCurrent={current === 'howto'}
                ready={null}
                onClick={() => onOpen('howto')}
              />
            )}
          </Fragment>
        )
      })}
    </nav>
  )
}

interface TabButtonProps extends Pick<StudioTab, 'label' | 'sub' | 'badge'> {
  /** Names the tabs from here on. */
  readonly zone: string | null
  readonly color: string
  readonly isCurrent: boolean
  /** Null for tabs that need nothing. */
  readonly ready: boolean | null
  readonly onClick: () => void
}

function TabButton({ zone, label, sub, badge, color, isCurrent, ready, onClick }: TabButtonProps) {
  const button = (
    <button
      type="button"
      className={classNames(styles.tab, color === dashboardColor && styles.tinted)}
      style={{ '--tab': color }}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={onClick}
    >
      <span className={styles.name}>
        {ready !== null && <i className={classNames(styles.dot, ready && styles.ready)} aria-hidden="true" />}
        {label}
        {badge && <span className={styles.badge}>{badge}</span>}
      </span>
      <span className={styles.sub}>{sub}</span>
    </button>
  )
  if (!zone) return button
  return (
    <span className={styles.first}>
      <span className={styles.zone} style={{ color }}>
        {zone}
      </span>
      {button}
    </span>
  )
}
