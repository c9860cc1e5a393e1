/*
 * Gathers what the analysis needs from the record and hands the result to its view. The derived
 * function joins the channel groups with the folder's channels, statistics and subscriber counts,
 * and passes lookups that videoAnalysis can call per item or channel. The component adds the
 * folder's label and the search text, and supplies the notice for an empty result.
 */
import { derived } from '../../../../common/derived.ts'
import { titleKeywords } from '../../../../common/monitor/title-words.ts'
import { patchStore } from '../../../../common/store.ts'
import { currentViews, measuresOf } from '../../../video-cards/video-measures.ts'
import { type VideoAnalysis, videoAnalysis } from '../analysis/video-analysis.ts'
import { VideoAnalysisView } from '../analysis/video-analysis-view.tsx'
import { openChannel } from '../figures/channel-drawer.ts'
import { folderLabel, isInFolder, selectedFolder } from '../folders/folder-choice.ts'
import { channelCounts } from '../items/channel-figures.ts'
import { channelGroups } from '../items/channel-groups.ts'
import { useHub, useHubLists, useHubRecord } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { FilteredEmptyNotice } from './filtered-empty-notice.tsx'

/**
 * The second function receives the listed values by position, so both lists must keep the same
 * order. Anything more that the analysis reads from the record has to be added to both.
 */
const folderAnalysis: (record: HubRecord) => VideoAnalysis = derived(
  (record: HubRecord) => [
    channelGroups(record),
    record.channels,
    record.hub,
    selectedFolder(record),
    record.stats,
    channelCounts(record),
    record.now,
  ],
  (groups, channels, hub, folderId, stats, counts, now) =>
    videoAnalysis({
      groups: groups.map(({ title, channel, items }) => ({ title, ch: channel, items })),
      channels: channels.filter(({ id }) => isInFolder(hub, folderId, id)),
      viewsOf: (item) => currentViews(item, stats.get(item.videoId ?? '')),
      // A video without a measurable ratio counts as 0, so the analysis gets a number for each
      // item.
      ratioOf: (item) => measuresOf(item, stats.get(item.videoId ?? ''), now).ratio ?? 0,
      // Unlike the ratio, an unknown subscriber count stays null and isn't mistaken for a channel
      // with 0 subscribers.
      subscribersOf: ({ id }) => counts.get(id)?.subscriberCount ?? null,
      keywordsOf: titleKeywords,
      now,
    }),
)

/** What works in the selected folder, as far as its filter shows it. */
export function FolderAnalysis() {
  const hub = useHub()
  const analysis = useHubLists(folderAnalysis)
  const folder = useHubRecord(folderLabel)
  // The search lives in the store, not in the view, so the toolbar's search chip shows and clears
  // the same text.
  const search = useHubRecord((record) => record.search)
  return (
    <VideoAnalysisView
      analysis={analysis}
      folder={folder}
      search={search}
      onSearch={(text) => patchStore(hub.store, { search: text })}
      onOpenChannel={({ id }) => openChannel(hub, id)}
      empty={<FilteredEmptyNotice />}
    />
  )
}
