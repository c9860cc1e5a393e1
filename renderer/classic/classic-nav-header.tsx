import { classNames } from '../kit/class-names.ts'
import styles from './classic-nav-header.module.css'

const classicNavItems = [
  { key: 'reference', label: '레퍼런스 탐색', meta: '참고할 레퍼런스를 탐색·선별' },
  { key: 'video', label: '영상 제작', meta: '레퍼런스 기반으로 영상 제작' },
  { key: 'search', label: '라이브러리 검색', meta: '내 라이브러리에서 영상 검색' },
  { key: 'monitor', label: '채널 모니터', meta: '구독 채널 새 영상 모니터링' },
  { key: 'history', label: '내 결과물', meta: '만든 결과물 보기·이어 편집' },
] as const
export type ClassicNavKey = (typeof classicNavItems)[number]['key']

interface ClassicNavHeaderProps {
  /** The page that shows; null for one that has no card. */
  readonly active: ClassicNavKey | null
  readonly onNavigate: (key: ClassicNavKey) => void
  /** New videos that the channel monitor has found. */
  readonly monitorBadge: number
}

/** Leads from one classic page to the others. */
export function ClassicNavHeader({ active, onNavigate, monitorBadge }: ClassicNavHeaderProps) {
  return (
    <nav className={styles.panel} aria-label="클래식 메뉴">
      {classicNavItems.map(({ key, label, meta }) => (
        <button
          key={key}
          type="button"
          className={classNames(styles.card, key === active && styles.active)}
          aria-current={key === active ? 'page' : undefined}
          onClick={() => {
            if (key !== active) onNavigate(key)
          }}
        >
          <span className={styles.label}>{label}</span>
          <span className={styles.meta}>{meta}</span>
          {key === 'monitor' && monitorBadge > 0 && <span className={styles.badge}>{monitorBadge}</span>}
        </button>
      ))}
    </nav>
  )
}
