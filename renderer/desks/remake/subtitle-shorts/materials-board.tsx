import { useState } from 'react'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { Button } from '../../../kit/button.tsx'
import type { MediaMatchEntry } from '../../../production/media-match/media-match.ts'
import { boardOrder } from './board-order.ts'
import { MaterialTile } from './material-tile.tsx'
import styles from './materials-board.module.css'

interface MaterialsBoardProps {
  readonly match: MediaMatchEntry
  readonly extract: ReferenceExtract
  readonly lines: readonly string[]
  /** Name of the editor. */
  readonly editor: string
}

/** What was found for the script, and which line shows it. */
export function MaterialsBoard({ match, extract, lines, editor }: MaterialsBoardProps) {
  const [showsAll, setShowsAll] = useState(false)
  const { items, shown } = boardOrder(match)
  const folded = items.length - shown.length
  return (
    <>
      {match.warnings.length > 0 && (
        <ul className={styles.warnings}>
          {match.warnings.map((warning) => (
            <li key={warning}>{`· ${warning}`}</li>
          ))}
        </ul>
      )}
      {items.length > 0 && (
        <section className={styles.board}>
          <header className={styles.head}>
            <h2>{`넣을 그림 ${match.cut.size}장`}</h2>
            <p>{`찾은 그림 ${items.length}장 · ${editor}로 만들어요`}</p>
          </header>
          <p className={styles.hint}>
            ✕ 를 누르면 그 줄은 레퍼런스 영상 그대로 나가요 · 흐린 건 <span>「＋ 넣기」로</span> 빈 줄에 넣어요 · 그림
            없는 줄은 레퍼런스 그대로예요
          </p>
          <ul className={styles.tiles}>
            {(showsAll ? items : shown).map((item) => (
              <MaterialTile key={item.id} item={item} match={match} extract={extract} lines={lines} />
            ))}
          </ul>
          {folded > 0 && !showsAll && (
            <Button look="quiet" onClick={() => setShowsAll(true)}>
              {`다른 후보 ${folded}장 더 보기`}
            </Button>
          )}
        </section>
      )}
    </>
  )
}
