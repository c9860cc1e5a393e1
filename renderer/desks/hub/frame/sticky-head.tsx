import type { ReactNode } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { Chip } from './chip.tsx'
import styles from './sticky-head.module.css'
import { SubTabBar } from './sub-tab-bar.tsx'

interface StickyHeadProps {
  /** Says what the part below is narrowed to. */
  readonly showsSearch?: boolean
  readonly children?: ReactNode
}

const gapBelowHead = 16

/** Brings a part of the desk to the top, but not under the head, which lies over it while it sticks. */
export function scrollBelowHead(part: HTMLElement): void {
  const head = part.parentElement?.querySelector(`:scope > .${styles.head}`)
  const covered = head && getComputedStyle(head).position === 'sticky' ? head.getBoundingClientRect().height : 0
  part.style.scrollMarginTop = `${covered + gapBelowHead}px`
  part.scrollIntoView({ block: 'start' })
}

/** Stays in sight above each part of the data planner's desk. */
export function StickyHead({ showsSearch = false, children }: StickyHeadProps) {
  const { store } = useHub()
  const search = useHubRecord((record) => record.search)
  return (
    <header className={styles.head}>
      <div className={styles.line}>
        <SubTabBar />
        {showsSearch && search && (
          <Chip title="검색어 지우기" onClick={() => patchStore(store, { search: '' })}>
            {`「${search}」만 보는 중 ✕`}
          </Chip>
        )}
      </div>
      {children}
    </header>
  )
}
