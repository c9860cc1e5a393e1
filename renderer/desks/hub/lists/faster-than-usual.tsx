/*
 * Picks the videos of the selected folder whose speed is at least their usual one and shows them
 * as a ranked list of buttons. The selection is derived from the record, so the component only
 * reads the result and draws it. It looks at the last 24 hours first and turns to 72 hours when
 * that gives nothing, which the list then says above itself. Pressing a row writes the item's id
 * to the store as openItemId.
 */
import { derived } from '../../../../common/derived.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { speedTiers } from '../../../../common/staff/video-tiers.ts'
import { patchStore } from '../../../../common/store.ts'
import { hoursAgoText } from '../../../kit/texts/time-texts.ts'
import { measuresOf, type VideoMeasures } from '../../../video-cards/video-measures.ts'
import { isInFolder, selectedFolder } from '../folders/folder-choice.ts'
import { collectedItems } from '../items/source-items.ts'
import { useHub, useHubLists } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import styles from './faster-than-usual.module.css'
import notices from './notices.module.css'

const hourMs = 3_600_000
/**
 * Applied after sorting, so the cut drops the slowest rows.
 */
const mostRows = 60

interface FastVideo extends VideoMeasures {
  readonly item: HubItem
  /**
   * Narrows the ratio of VideoMeasures, which can be null, to a plain number; sorting and toFixed
   * below rely on that.
   */
  readonly ratio: number
}

interface FastVideos {
  readonly videos: readonly FastVideo[]
  /** Nothing of today was fast, so the last three days are shown. */
  readonly isWidened: boolean
}

/** The selected folder's videos that grow faster than usual, the fastest first. */
const fastVideos: (record: HubRecord) => FastVideos = derived(
  (record: HubRecord) => [collectedItems(record), record.hub, selectedFolder(record), record.stats, record.now],
  (items, hub, folderId, stats, now) => {
    // An item without publishedMs counts as published at 0, which makes it far too old for either
    // window. With 24 hours the limit is 86,400,000 ms, and an item exactly that old is already
    // out.
    const youngerThan = (hours: number) => items.filter(({ publishedMs = 0 }) => now - publishedMs < hours * hourMs)
    // Items without a channelId can't be matched to a folder, so they pass in whichever folder is
    // selected.
    const fastOf = (young: readonly HubItem[]) =>
      young
        .filter(({ channelId }) => !channelId || isInFolder(hub, folderId, channelId))
        .flatMap((item): readonly FastVideo[] => {
          const measures = measuresOf(item, stats.get(item.videoId ?? ''), now)
          // Filters and narrows in one step: an empty array drops the video, a single entry keeps
          // it. A ratio of exactly 1 stays, 0.9 goes, and so does a video whose ratio is null.
          return measures.ratio !== null && measures.ratio >= 1 ? [{ ...measures, item, ratio: measures.ratio }] : []
        })
        .sort((one, other) => other.ratio - one.ratio)
        .slice(0, mostRows)
    const today = fastOf(youngerThan(24))
    // The wider window includes today again, but today has just proved empty, so these rows are
    // between one and three days old. If they are empty too, isWidened is still true, and the
    // component shows its notice before reading it.
    return today.length > 0 ? { videos: today, isWidened: false } : { videos: fastOf(youngerThan(72)), isWidened: true }
  },
)

/** What takes off today. */
export function FasterThanUsualList() {
  const { store } = useHub()
  const { videos, isWidened } = useHubLists(fastVideos)
  const now = useHubLists((record) => record.now)
  if (videos.length === 0) {
    return (
      <section className={notices.notice}>
        <h2>아직 평소보다 빠른 영상이 없어요</h2>
        <p>Kivra가 계속 지켜보고 있어요. 새 영상이 들어오면 여기 뜹니다.</p>
      </section>
    )
  }
  return (
    <>
      {isWidened && (
        <p className={styles.widened}>
          오늘 올라온 것 중엔 아직 없어서 <b>최근 3일</b>로 넓혀 보여드려요.
        </p>
      )}
      <ul className={styles.list}>
        {videos.map(({ item, ratio, perHour, speed }) => (
          <li key={item.id}>
            <button
              type="button"
              className={styles.video}
              title={`${item.title}\n${item.channelTitle || '채널 미상'} · 평소의 ${ratio.toFixed(1)}배 속도`}
              onClick={() => patchStore(store, { openItemId: item.id })}
            >
              <span className={styles.tier} style={{ '--tier': (speed ?? usual)?.c }}>
                {(speed ?? usual)?.label}
              </span>
              <span className={styles.words}>
                <b>{item.title}</b>
                <small>{`${item.channelTitle || '채널 미상'} · ${hoursAgoText(item.publishedMs ?? 0, now)}`}</small>
              </span>
              <span className={styles.speed}>{perHour === null ? '—' : `${compactCount(Math.round(perHour))}/시`}</span>
              <b className={styles.ratio}>{`평소의 ${ratio.toFixed(1)}배`}</b>
            </button>
          </li>
        ))}
      </ul>
    </>
  )
}

/**
 * The last tier stands in for videos whose speed is null. It may be declared below the component
 * because it is read only while rendering, after the module has run.
 */
const usual = speedTiers.at(-1)
