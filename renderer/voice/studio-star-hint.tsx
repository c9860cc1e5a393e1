import styles from './studio-star-hint.module.css'

/** Tells where more voices come from. */
export function StudioStarHint() {
  return (
    <p className={styles.hint}>
      ⭐ 내 별(녹음실 즐겨찾기) + 무료만 들어와요 — 유료 목소리는 <b>녹음실</b>에서 듣고 튜닝해서 ⭐ 담아 오세요.
    </p>
  )
}
