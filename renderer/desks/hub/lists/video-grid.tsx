/*
 * Draws one list of video cards. What holds for the whole list, such as the clock, the figures and
 * the stars, is read from the hub record here and handed down, so each card gets just what belongs
 * to its item. The component is memoised on its props, yet renders again when one of the values it
 * selects from the record changes.
 */
import { memo } from 'react'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import type { VideoForm } from '../../../../common/monitor/monitor-records.ts'
import { classNames } from '../../../kit/class-names.ts'
import { VideoCard } from '../../../video-cards/video-card.tsx'
import { channelGrades } from '../items/channel-figures.ts'
import { useHubRecord } from '../state/hub.ts'
import { useCardActions } from './use-card-actions.ts'
import styles from './video-grid.module.css'

interface VideoGridProps {
  readonly items: readonly HubItem[]
  /** The shape of all cards. */
  readonly form: VideoForm
  /** grid: of the desk that watches channels. saved: references, which share the width. row: side by side. */
  readonly look: 'grid' | 'saved' | 'row'
}

/**
 * Looked up by look first and then by form: `looks.row.long` is the class for long videos side by
 * side. A new look or form needs its entry here.
 */
const looks = {
  grid: { shorts: styles.shorts, long: styles.long },
  saved: { shorts: styles.savedShorts, long: styles.savedLong },
  row: { shorts: styles.rowShorts, long: styles.rowLong },
} as const

/** One page of videos. */
export const VideoGrid = memo(function VideoGrid({ items, form, look }: VideoGridProps) {
  const actions = useCardActions()
  const now = useHubRecord((record) => record.now)
  const stats = useHubRecord((record) => record.stats)
  const channels = useHubRecord((record) => record.channels)
  // Goes before the item's own `fav`. A stored false counts too, because the fallback steps in
  // only for null and undefined.
  const favorites = useHubRecord((record) => record.favorites)
  const previewed = useHubRecord((record) => record.previewItemId)
  const hasSound = useHubRecord((record) => record.previewHasSound)
  const marksOwn = useHubRecord((record) => record.direct.origin === 'all')
  const grades = useHubRecord(channelGrades)
  // Indexed once per render, which spares a search through all channels for each card.
  const channelOf = new Map(channels.map((channel) => [channel.id, channel]))
  return (
    <ul className={classNames(styles.list, looks[look][form])}>
      {items.map((item) => (
        <li key={item.id}>
          <VideoCard
            item={item}
            form={form}
            stat={stats.get(item.videoId ?? '')}
            channel={channelOf.get(item.channelId ?? '')}
            grade={grades.get(item.channelId ?? '')}
            favorite={favorites[item.id] ?? item.fav}
            showsChannel={look !== 'row'}
            marksOwn={marksOwn}
            preview={item.id === previewed ? (hasSound ? 'sound' : 'silent') : 'none'}
            now={now}
            actions={actions}
          />
        </li>
      ))}
    </ul>
  )
})
