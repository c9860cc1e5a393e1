/*
 * Shows the position in a paged list with buttons for the previous and next page, and nothing when
 * one page holds it all. The page number lives in the store; the caller pages its list by it.
 */
import { groupedNumber } from '../../../../common/number-text.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import type { Paged } from '../items/pages.ts'
import { useHub } from '../state/hub.ts'
import styles from './hub-pager.module.css'

interface HubPagerProps {
  readonly paged: Paged<unknown>
  /** What the list is of: "영상", "채널". */
  readonly unit: string
  /** The new page begins at its top. */
  readonly onTurn: () => void
}

export function HubPager({ paged, unit, onTurn }: HubPagerProps) {
  const { store } = useHub()
  // Pages count from 0 and are shown from 1: page 0 of 3 reads "1 / 3".
  const { page, pageCount, total } = paged
  if (pageCount <= 1) return null
  // The store changes first and onTurn waits for the next animation frame, which gives the new
  // page a chance to render before the scrolling.
  const goTo = (next: number) => {
    patchStore(store, { page: next })
    requestAnimationFrame(onTurn)
  }
  return (
    <nav className={styles.pager} aria-label={`${unit} 페이지 이동`}>
      <Button look="quiet" disabled={page === 0} onClick={() => goTo(page - 1)}>
        ← 이전
      </Button>
      <span>{`${page + 1} / ${pageCount} · 전체 ${groupedNumber(total)}개 ${unit}`}</span>
      <Button look="quiet" disabled={page === pageCount - 1} onClick={() => goTo(page + 1)}>
        다음 →
      </Button>
    </nav>
  )
}
