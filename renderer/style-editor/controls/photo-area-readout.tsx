/*
 * Turns the four band widths, in per cent, into the height and width left between them.
 */
import styles from './photo-area-readout.module.css'

interface PhotoAreaReadoutProps {
  readonly top: number
  readonly bottom: number
  readonly left: number
  readonly right: number
}

/** What the bands leave for the picture. */
export function PhotoAreaReadout({ top, bottom, left, right }: PhotoAreaReadoutProps) {
  // Rounds to one decimal: bands of 12.5 and 20.25 leave 67.3%. Bands that exceed 100 together
  // give 0%.
  const rest = (a: number, b: number) => `${Math.round(Math.max(0, 100 - a - b) * 10) / 10}%`
  return (
    <p className={styles.readout}>
      사진이 보이는 칸 높이 <b>{rest(top, bottom)}</b> · 폭 <b>{rest(left, right)}</b> — 숫자는 띠 두께라 키울수록 칸이
      작아져요
    </p>
  )
}
