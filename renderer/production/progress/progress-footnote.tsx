import styles from './progress-footnote.module.css'

/** Stands under a card that makes the user wait. */
export function ProgressFootnote() {
  return (
    <p className={styles.note}>
      창을 닫지 않으셔도 돼요 — 다른 탭을 보고 오셔도 계속 만들어집니다. 걸리는 시간은 컴퓨터 사양에 따라 달라져요 —
      「보통 N분」은 이 컴퓨터에서 걸린 시간입니다.
    </p>
  )
}
