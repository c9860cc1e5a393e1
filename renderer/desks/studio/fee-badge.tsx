import { ttsPricingColours } from '../../api-keys/speech-key-providers.ts'
import { classNames } from '../../kit/class-names.ts'
import styles from './fee-badge.module.css'
import { type StudioTab, studioFeeColors } from './studio-tabs.ts'

interface FeeBadgeProps {
  readonly tab: Pick<StudioTab, 'fee' | 'feeCls'>
  /** All equally wide, for rows that stand below each other. */
  readonly fixed?: boolean
}

/** What a speech engine costs. */
export function FeeBadge({ tab: { fee, feeCls }, fixed = false }: FeeBadgeProps) {
  if (!fee) return null
  const { text: color, ground: background } = studioFeeColors[feeCls]
  return (
    <span className={classNames(styles.badge, fixed && styles.fixed)} style={{ color, background }}>
      {fee}
    </span>
  )
}

/** The smaller one of the rows with keys. */
export function FeeChip({ fee }: { readonly fee: string }) {
  const shown = fee === '무료' || fee === '부분유료' ? fee : '유료'
  const { text: color, background, line } = ttsPricingColours[shown]
  return (
    <span className={styles.chip} style={{ color, background, borderColor: line }}>
      {shown}
    </span>
  )
}
