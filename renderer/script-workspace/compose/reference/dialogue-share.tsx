import type { LineKind } from '../../../production/script-lines.ts'
import styles from './dialogue-share.module.css'

const minNarrationLines = 5

/** How much of the reference is the original's own sound. With too little narration the short may count as reused. */
export function DialogueShare({ kinds }: { readonly kinds: readonly LineKind[] }) {
  const narration = kinds.filter((kind) => kind === 'na').length
  const share = Math.round(((kinds.length - narration) / kinds.length) * 100)
  const enough = narration >= minNarrationLines
  return (
    <div className={styles.meter} data-enough={enough}>
      <span className={styles.share}>{`원본 대사 ${share}%`}</span>
      <span className={styles.bar} aria-hidden="true">
        <span style={{ width: `${share}%` }} />
      </span>
      <span>{`나레이션 ${narration}줄`}</span>
      {!enough && <span>{`· ${minNarrationLines}줄은 넘기는 걸 권해요 (재사용 판정 위험)`}</span>}
    </div>
  )
}
