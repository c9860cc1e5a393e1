/*
 * Draws a variant's metrics as labelled bars in a fixed order, turning each share into a whole
 * percent and a colour of the current theme.
 */
import { useContext } from 'react'
import type { VariantMetrics } from '../../../../common/production/remake-variants.ts'
import { ThemeContext } from '../../../kit/classic/theme.ts'
import styles from './variant-card.module.css'

/**
 * The order here is the order on screen, and keyof ties each name to a real metric.
 */
const metricLabels: readonly (readonly [keyof VariantMetrics, string])[] = [
  ['keyword_variance', '키워드 변형률'],
  ['order_similarity', '순서 유사도'],
  ['structure_similarity', '구조 유사도'],
  ['text_coverage', '텍스트 일치도'],
]

/** How far a variant is from the short that it was made of. */
export function SimilarityMetrics({ metrics }: { readonly metrics: VariantMetrics }) {
  return (
    <div className={styles.metrics}>
      {metricLabels.map(([name, label]) => (
        <MetricBar key={name} label={label} share={metrics[name]} />
      ))}
    </div>
  )
}

function MetricBar({ label, share }: { readonly label: string; readonly share: number }) {
  const { ok, warn, err } = useContext(ThemeContext)
  const percent = Math.round(share * 100)
  // Goes by the rounded percent, so 0.666 counts as 67 and gets ok, while 0.334 counts as 33 and
  // gets err. A share above 1 keeps its number, but its bar stops at full width.
  const colour = percent >= 67 ? ok : percent >= 34 ? warn : err
  return (
    <p className={styles.metric}>
      <span>{label}</span>
      <b>{`${percent}%`}</b>
      <span className={styles.bar}>
        <span style={{ width: `${Math.min(100, percent)}%`, background: colour }} />
      </span>
    </p>
  )
}
