/*
 * Keeps the open channel's drawer in the store: opening sets an empty one, and the watchers
 * started by followDrawer fill it as answers come in. Daily figures arrive by two ways, a read of
 * this one channel and the shared snapshots map, and the later one stands. Uploads and current
 * video figures are asked for here too, but they land in their own parts of the store, not in the
 * drawer.
 */
import { endAll } from '../../../../common/end-all.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from '../state/hub.ts'
import type { ChannelDrawer } from '../state/hub-record.ts'
import { whenChanged } from '../state/when-changed.ts'
import { fetchUploads } from './channel-uploads.ts'
import { requestVideoStats } from './video-stats.ts'

/** Videos of the open channel whose figures are looked up beside its collected ones. */
const mostUploads = 50

/** Opens a channel's analysis; null closes it. */
export function openChannel({ store }: Hub, channelId: string | null): void {
  // Starting empty keeps the previous channel's figures from showing under the new one.
  patchStore(store, { drawer: channelId === null ? null : { channelId, days: [], videoDays: {} } })
}

/** Reads the daily figures of the channel that is open, and of its videos. */
export function followDrawer(hub: Hub): () => void {
  const { store, office } = hub
  const { bridge } = office
  // An answer may come after the user has moved on, so it is merged only while its own channel is
  // still open; otherwise it is dropped.
  const show = (channelId: string, change: Partial<ChannelDrawer>) => {
    const { drawer } = store.get()
    if (drawer?.channelId === channelId) patchStore(store, { drawer: { ...drawer, ...change } })
  }
  const videosOf = (channelId: string) =>
    store.get().items.flatMap((item) => (item.channelId === channelId && item.videoId ? [item.videoId] : []))
  const ends = [
    whenChanged(
      store,
      ({ drawer, account }) => [drawer?.channelId, account.owner],
      (channelId, owner) => {
        if (channelId === undefined) return
        const quietly = () => undefined
        // This read and the one for the videos stand apart: if either fails, its part of the
        // drawer stays as it was and the other still shows.
        bridge.monitorGetChannelSnapshots(channelId, owner).then((days) => show(channelId, { days }), quietly)
        const ids = videosOf(channelId)
        if (ids.length === 0) return
        bridge.monitorGetVideoSnapshots(ids, owner).then((videoDays) => show(channelId, { videoDays }), quietly)
      },
    ),
    whenChanged(
      store,
      ({ drawer, snapshots }) => [drawer?.channelId, snapshots],
      (channelId, snapshots) => {
        const days = channelId === undefined ? undefined : snapshots.get(channelId)
        if (channelId !== undefined && days) show(channelId, { days })
      },
    ),
    whenChanged(
      store,
      ({ drawer, uploads }) => [drawer?.channelId, uploads],
      (channelId, uploads) => {
        if (channelId === undefined) return
        const known = uploads.get(channelId)
        // The list is still empty on this run, so only the collected videos are asked about. Once
        // the uploads reach the store, the watched map changes and the newest of them get their
        // turn.
        if (!known) void fetchUploads(hub, channelId)
        const latest = (known ?? []).slice(0, mostUploads).map(({ videoId }) => videoId)
        // A video may be in both lists; requestVideoStats drops duplicates and those already being
        // looked up.
        void requestVideoStats(hub, [...latest, ...videosOf(channelId)])
      },
    ),
  ]
  return () => endAll(ends)
}
