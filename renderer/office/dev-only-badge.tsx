import { classNames } from '../kit/class-names.ts'
import styles from './dev-only-badge.module.css'

/** Marks desks and tabs that are still being developed. */
export function DevOnlyBadge({ compact = false }: { readonly compact?: boolean }) {
  return (
    <span
      className={classNames(styles.badge, compact && styles.compact)}
      title="관리자에게만 보여요 — 아직 개발 중이라 사용자 화면에는 없습니다"
    >
      개발중
    </span>
  )
}
