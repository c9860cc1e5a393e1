import { Icon } from '../../kit/icon.tsx'
import styles from './support-button.module.css'

const headsetIconPath =
  'M4 14v-2a8 8 0 0 1 16 0v2M4 14.5A1.5 1.5 0 0 1 5.5 13H7v6H5.5A1.5 1.5 0 0 1 4 17.5zM20 14.5a1.5 1.5 0 0 0-1.5-1.5H17v6h1.5a1.5 1.5 0 0 0 1.5-1.5zM18.5 19c0 1.4-1.6 2.2-4 2.2'

interface SupportButtonProps {
  /** Inquiries with new answers, as far as that is known. */
  readonly unread: number | null
  readonly busy: boolean
  readonly onClick: () => void
}

export function SupportButton({ unread, busy, onClick }: SupportButtonProps) {
  const count = unread ?? 0
  return (
    <button
      type="button"
      className={styles.button}
      title={count > 0 ? `새 답이 온 문의가 ${count}개 있어요` : '고객지원에 문의하기'}
      aria-label={count > 0 ? `고객지원 — 새 답 ${count}개` : '고객지원'}
      disabled={busy}
      onClick={onClick}
    >
      <Icon path={headsetIconPath} size={15} strokeWidth={1.8} />
      고객지원
      {count > 0 && <span className={styles.badge}>{count > 9 ? '9+' : count}</span>}
    </button>
  )
}
