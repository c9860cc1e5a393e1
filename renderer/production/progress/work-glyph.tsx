import type { ReactNode } from 'react'
import styles from './work-glyph.module.css'

export type WorkKind = 'eq' | 'dl' | 'seek' | 'cut' | 'swap'

const bars = [5, 12, 19, 26, 33]
const sleepers = [
  { x: 8, y: 24, size: 9 },
  { x: 17, y: 18, size: 12 },
  { x: 28, y: 12, size: 15 },
]

const pictures: Readonly<Record<WorkKind, ReactNode>> = {
  eq: bars.map((x, index) => (
    <rect
      key={x}
      className={styles.eq}
      style={{ animationDelay: `${index * 0.13}s` }}
      x={x}
      y="4"
      width="4"
      height="20"
      rx="2"
    />
  )),
  dl: (
    <>
      <path className={styles.dl} d="M23 5v11M18 11.5l5 5 5-5" fill="none" stroke="currentColor" />
      <path d="M15 23.5h16" stroke="currentColor" />
    </>
  ),
  seek: (
    <>
      <path d="M4 9v10l8-5z" />
      <path d="M17 14h26" stroke="currentColor" opacity="0.35" />
      <circle className={styles.seek} cx="18" cy="14" r="3.5" />
    </>
  ),
  cut: (
    <>
      <rect x="4" y="8" width="17" height="12" rx="3" />
      <rect className={styles.cut} x="23" y="8" width="15" height="12" rx="3" opacity="0.6" />
      <path className={styles.cutLine} d="M22 3v22" stroke="currentColor" strokeDasharray="3 4" />
    </>
  ),
  swap: (
    <>
      <rect className={styles.ground} x="3" y="18" width="40" height="5" rx="2.5" />
      <rect className={styles.swapLeft} x="5" y="5" width="15" height="10" rx="3" />
      <rect className={styles.swapRight} x="26" y="5" width="15" height="10" rx="3" opacity="0.6" />
    </>
  ),
}

/** A small moving sign for what somebody is doing; without a kind they are having a rest. */
export function WorkGlyph({ kind }: { readonly kind: WorkKind | null }) {
  return (
    <svg className={styles.glyph} width="46" height="28" viewBox="0 0 46 28" aria-hidden="true">
      {kind
        ? pictures[kind]
        : sleepers.map(({ x, y, size }, index) => (
            <text
              key={x}
              className={styles.zz}
              style={{ animationDelay: `${index * 0.85}s` }}
              x={x}
              y={y}
              fontSize={size}
            >
              z
            </text>
          ))}
    </svg>
  )
}
