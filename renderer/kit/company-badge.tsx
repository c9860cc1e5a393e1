/*
 * Draws a company's initial, logo and brand ring as one badge of a given size. To assistive
 * technology the whole is a single image named after the company, which is why the ring has an
 * empty `alt`.
 */
import type { CSSProperties } from 'react'
import { brandRingSvg, svgDataUrl } from '../../common/brand/brand-mark.ts'
import { classNames } from './class-names.ts'
import styles from './company-badge.module.css'
import { LoadedPicture } from './loaded-picture.tsx'
import { companyDisplayName, companyInitial } from './texts/company-name.ts'

/**
 * Built once when the module loads, since the badges share the same ring.
 */
const ringUrl = svgDataUrl(brandRingSvg)

interface CompanyBadgeProps {
  readonly companyName: string | null | undefined
  readonly logoUrl: string | null | undefined
  readonly size?: number
  readonly className?: string
  readonly style?: CSSProperties
}

/** The company's logo inside the brand ring, or its initial where there is none that loads. */
export function CompanyBadge({ companyName, logoUrl, size = 48, className, style }: CompanyBadgeProps) {
  // The inner measures scale with `size` but have lower limits for small badges. Size 48 gives
  // inset 5, radius 10 and font size 17; size 20 would give 2, 4 and 7, raised to 3, 4 and 11.
  return (
    <div
      className={classNames(styles.badge, className)}
      style={{ width: size, height: size, ...style }}
      role="img"
      aria-label={`${companyDisplayName(companyName)} 회사 로고`}
    >
      <div
        className={styles.inner}
        style={{
          inset: Math.max(3, Math.round(size * 0.11)),
          borderRadius: Math.max(4, Math.round(size * 0.2)),
          fontSize: Math.max(11, Math.round(size * 0.36)),
        }}
      >
        {companyInitial(companyName)}
        <LoadedPicture className={styles.logo} src={logoUrl?.trim()} />
      </div>
      <img className={styles.ring} src={ringUrl} alt="" draggable={false} />
    </div>
  )
}
