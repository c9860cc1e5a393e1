import { lightTheme } from '../kit/classic/theme.ts'
import { Icon, iconPaths } from '../kit/icon.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { useLoaded } from '../kit/service/use-loaded.ts'
import type { ClassicTab } from './classic-navigation.ts'
import styles from './classic-tab-bar.module.css'

const tabs: readonly { readonly id: ClassicTab; readonly label: string; readonly badge?: 'job' | 'monitor' }[] = [
  { id: 'home', label: '새로 만들기' },
  { id: 'search', label: '라이브러리 검색' },
  { id: 'monitor', label: '채널 모니터', badge: 'monitor' },
  { id: 'history', label: '내 결과물', badge: 'job' },
  { id: 'help', label: '도움말' },
]

interface ClassicTabBarProps {
  readonly active: ClassicTab
  readonly onTabChange: (tab: ClassicTab) => void
  readonly onOpenSettings: () => void
  readonly jobBadge?: number
  readonly monitorBadge?: number
}

/** The first way from one classic page to the others, before there were cards. */
export function ClassicTabBar(props: ClassicTabBarProps) {
  const { active, onTabChange, onOpenSettings, jobBadge = 0, monitorBadge = 0 } = props
  const desktop = useDesktop()
  const version = useLoaded(() => desktop.getAppVersion(), 'version')
  const badges = { job: jobBadge, monitor: monitorBadge }
  const { surface, surfaceSoft, border, text, textSoft, accent, muted } = lightTheme
  return (
    <header className={styles.bar} style={{ background: surface, borderColor: border, color: text }}>
      <span className={styles.mark} style={{ background: `linear-gradient(135deg, ${accent}, #e2725b)` }}>
        TLW
      </span>
      <b>Tallowin(TLW)</b>
      <nav className={styles.tabs}>
        {tabs.map(({ id, label, badge }) => (
          <button
            key={id}
            type="button"
            aria-current={id === active ? 'page' : undefined}
            style={id === active ? { background: surfaceSoft, color: text } : { color: textSoft }}
            onClick={() => onTabChange(id)}
          >
            {label}
            {badge && badges[badge] > 0 && <span style={{ background: accent }}>{badges[badge]}</span>}
          </button>
        ))}
      </nav>
      {version && (
        <code className={styles.version} style={{ color: muted }} title={`TLW Desktop v${version}`}>
          {`v${version}`}
        </code>
      )}
      <button type="button" className={styles.settings} style={{ borderColor: border }} onClick={onOpenSettings}>
        <Icon path={iconPaths.cog} size={16} />
        설정
      </button>
    </header>
  )
}
