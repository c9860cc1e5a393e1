import { classNames } from '../../kit/class-names.ts'
import styles from './staff-badges.module.css'

interface StaffBadgeProps {
  readonly compact?: boolean
}

/** Marks desks and tabs that are still being developed. */
export function DevOnlyBadge({ compact }: StaffBadgeProps) {
  return (
    <span
      className={classNames(styles.badge, styles.devOnly, compact && styles.compact)}
      title="관리자에게만 보여요 — 아직 개발 중이라 사용자 화면에는 없습니다"
    >
      개발중
    </span>
  )
}

/** Marks members who are paid by the piece. */
export function FreelanceBadge({ compact }: StaffBadgeProps) {
  return <span className={classNames(styles.badge, styles.freelance, compact && styles.compact)}>외주</span>
}
