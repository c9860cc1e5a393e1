/*
 * Looks up channels' recent uploads, keeps them in the hub's cache and copies the fresh ones into
 * the store for the lists. Two things share a name: hub.uploads is the cache with its spent
 * budget, while hub.lookups.uploads holds the ids being fetched right now. A stored answer changes
 * the watched uploads, which lets followUploads start on the next channels.
 */
import { endAll } from '../../../../common/end-all.ts'
import {
  dropUploads,
  freshUploads,
  pruneUploads,
  putUploads,
  uploadsLookupBudget,
} from '../../../../common/monitor/uploads-cache.ts'
import type { ChannelVideo } from '../../../../common/references/reference-records.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from '../state/hub.ts'
import { isChannelDesk, shownSubTab } from '../state/shown-part.ts'
import { whenChanged } from '../state/when-changed.ts'

const pruneMs = 300_000
const lookupsAtOnce = 8

function storeUploads(hub: Hub, channelId: string, videos: readonly ChannelVideo[]): void {
  // A lookup may still be running when its channel is forgotten; without this check its answer
  // would put the channel back in the cache.
  if (hub.lookups.forgottenChannels.has(channelId)) return
  putUploads(hub.uploads, channelId, videos, hub.office.now())
  showUploads(hub)
}

/** For a channel that is no longer watched. */
export function forgetUploads(hub: Hub, channelId: string): void {
  hub.lookups.forgottenChannels.add(channelId)
  dropUploads(hub.uploads, channelId)
  showUploads(hub)
}

/** The channel is watched again. */
export function rememberUploads(hub: Hub, channelId: string): void {
  hub.lookups.forgottenChannels.delete(channelId)
}

/** Looks up what a channel has put out lately. Fails quietly: the lists do without. */
export async function fetchUploads(hub: Hub, channelId: string): Promise<void> {
  const { uploads } = hub.lookups
  // The drawer and the managed list can ask for the same channel, so a second call returns at once
  // while the first is running, without waiting for its result.
  if (uploads.has(channelId)) return
  uploads.add(channelId)
  try {
    storeUploads(hub, channelId, await hub.office.bridge.referenceChannelVideos(channelId))
  } catch {
    // Tried again when the lists change.
  } finally {
    uploads.delete(channelId)
  }
}

function showUploads({ store, uploads, office }: Hub): void {
  patchStore(store, { uploads: freshUploads(uploads, office.now()) })
}

/** Channels that have collected nothing yet show their latest uploads, as far as the window's budget goes. */
export function followUploads(hub: Hub): () => void {
  const { store, uploads, lookups, office } = hub
  const prune = () => {
    // The store is touched only when something was dropped. The dropped channels then count as
    // unknown again and may be looked up anew.
    if (pruneUploads(uploads, office.now()).length > 0) showUploads(hub)
  }
  showUploads(hub)
  const clock = office.timers.every(pruneMs, prune)
  window.addEventListener('focus', prune)
  const ends = [
    () => clock.cancel(),
    () => window.removeEventListener('focus', prune),
    whenChanged(
      store,
      (record) => [
        isChannelDesk(record) && shownSubTab(record) === 'manage',
        record.channels,
        record.items,
        record.uploads,
      ],
      (isManaging, channels, items, known) => {
        // With 20 lookups left in the budget a run may start 8, with 3 left it may start 3, and
        // with none left it stops below.
        const left = Math.min(lookupsAtOnce, uploadsLookupBudget - uploads.spent)
        if (!isManaging || left <= 0 || store.get().isFirstLoad) return
        const collected = new Set(items.map(({ channelId }) => channelId))
        // Skips channels that have collected videos, have uploads in the store or are being
        // fetched. A failed lookup leaves none of these marks, so its channel qualifies again on
        // the next run.
        const unknown = channels.filter(({ id }) => !collected.has(id) && !known.has(id) && !lookups.uploads.has(id))
        for (const { id } of unknown.slice(0, left)) {
          // Counted before the answer, so failed lookups use up budget too. Lookups made for the
          // drawer call fetchUploads directly and are not counted.
          uploads.spent += 1
          void fetchUploads(hub, id)
        }
      },
    ),
  ]
  return () => endAll(ends)
}
