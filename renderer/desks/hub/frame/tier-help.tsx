/*
 * Explains the badges in three cards: views, speed, and the two ratios. The chips of the first two
 * are built from the shared tier tables, so a changed threshold shows up here by itself, while the
 * third card is fixed text. tierCount shortens the thresholds, and TierChip shows them on hover.
 */
import { groupedNumber } from '../../../../common/number-text.ts'
import { longBaselineVph, shortsBaselineVph, speedTiers, viewTiers } from '../../../../common/staff/video-tiers.ts'
import { PanelCard } from '../../../kit/panel-card.tsx'
import styles from './tier-help.module.css'

/** "1000만", "2천" */
function tierCount(count: number): string {
  // The larger unit is tried first, or 15,000 would become "15천" instead of "1.5만". Nothing is
  // rounded, so 12,345 would read "1.2345만"; numbers below 1,000 stay as they are.
  if (count >= 10_000) return `${count / 10_000}만`
  return count >= 1_000 ? `${count / 1_000}천` : String(count)
}

/** What the office's words for a video's success mean. */
export function TierHelp() {
  return (
    <>
      <PanelCard title="조회수 등급">
        <div className={styles.chips}>
          {viewTiers.map((tier) => (
            <TierChip
              key={tier.name}
              label={tier.name}
              color={tier.c}
              help={`숏폼 ${tierCount(tier.shorts)}회 이상 · 롱폼 ${tierCount(tier.long)}회 이상`}
            />
          ))}
        </div>
        <p className={styles.note}>조회수가 얼마나 많은가. 롱폼은 기준이 따로예요.</p>
      </PanelCard>
      <PanelCard title="속도 등급">
        <div className={styles.chips}>
          {speedTiers.map((tier) => (
            <TierChip
              key={tier.label}
              label={tier.label}
              color={tier.c}
              help={`보통 영상의 ${tier.min}배 이상 (숏폼 시간당 ${groupedNumber(shortsBaselineVph)}회 · 롱폼 ${groupedNumber(longBaselineVph)}회 = 1배)`}
            />
          ))}
        </div>
        <p className={styles.note}>보통 영상보다 몇 배 빠른가.</p>
      </PanelCard>
      <PanelCard title="VPH · 구독대비">
        <p className={styles.note}>
          <b>VPH</b> — 1시간에 몇 명이 봤나.
          <br />
          <b>구독대비</b> — 구독자보다 몇 배 많이 봤나. <b className={styles.hot}>10배+</b>면 영상이 터진 거예요.
        </p>
      </PanelCard>
    </>
  )
}

interface TierChipProps {
  readonly label: string
  readonly color: string
  readonly help: string
}

/**
 * The colour is handed to the stylesheet as the custom property --tier, which leaves it to the
 * stylesheet where to use it.
 */
function TierChip({ label, color, help }: TierChipProps) {
  return (
    <span className={styles.chip} style={{ '--tier': color }} title={help}>
      {label}
    </span>
  )
}
