import type { MediaItem } from '../../../../common/production/found-materials.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { classNames } from '../../../kit/class-names.ts'
import { pickLineForPicture } from '../../../production/media-match/line-pictures.ts'
import { type MediaMatchEntry, placeMediaItem, removeLineMedia } from '../../../production/media-match/media-match.ts'
import { type MaterialSource, materialSourceLabel } from './board-order.ts'
import styles from './material-tile.module.css'

const sourceColors: Readonly<Record<MaterialSource, string>> = { YouTube: '#ff6b6b', 뉴스: '#6fb0ff', 사진: '#b49bff' }

interface MaterialTileProps {
  readonly item: MediaItem
  readonly match: MediaMatchEntry
  readonly extract: ReferenceExtract
  readonly lines: readonly string[]
}

/** One picture or clip, with the line that shows it or the way there. */
export function MaterialTile({ item, match, extract, lines }: MaterialTileProps) {
  const line = [...match.cut].find(([, { id }]) => id === item.id)?.[0] ?? null
  const isPlaced = line !== null
  const source = materialSourceLabel(item)
  return (
    <li className={classNames(styles.tile, isPlaced && styles.placed)}>
      <div className={styles.frame}>
        {item.thumb ? (
          <img className={styles.picture} src={item.thumb} alt="" draggable={false} />
        ) : (
          <span className={styles.noPicture}>{item.kind === 'video' ? '영상' : '사진'}</span>
        )}
        {isPlaced && <span className={styles.line}>{`${line + 1}번 줄`}</span>}
        <span className={styles.facts}>
          <span style={{ color: sourceColors[source] }}>{source}</span>
          {item.kind === 'video' && item.duration_text}
        </span>
      </div>
      <div className={styles.foot}>
        {isPlaced ? (
          <>
            <p className={styles.caption} title={lines[line]}>{`“${lines[line] ?? ''}”`}</p>
            <button
              type="button"
              className={styles.remove}
              aria-label={`${line + 1}번 줄에서 빼기`}
              title="이 그림 빼기 — 그 줄은 레퍼런스 영상 그대로 나가요"
              onClick={() => removeLineMedia(extract, line)}
            >
              ✕
            </button>
          </>
        ) : (
          <>
            <p className={styles.caption} title={item.title}>
              {item.title}
            </p>
            <PlaceButton item={item} match={match} extract={extract} lines={lines} />
          </>
        )}
      </div>
    </li>
  )
}

function PlaceButton({ item, match, extract, lines }: MaterialTileProps) {
  const line = pickLineForPicture(item, match, lines.length)
  return (
    <button
      type="button"
      className={styles.place}
      disabled={line === null}
      title={
        line === null ? '넣을 빈 줄이 없어요 — 바꾸고 싶은 그림을 먼저 ✕ 로 빼 주세요' : `${line + 1}번 줄에 넣어요`
      }
      onClick={() => placeMediaItem(extract, item, lines.length)}
    >
      ＋ 넣기
    </button>
  )
}
