/*
 * Keeps the store's snapshots map in step with the channels on show. Each change of sub-tab,
 * channels or owner starts a chain in which a read, once finished, sets the timer for the next,
 * and the cleanup breaks that chain. The reads go out in batches and are merged with what is
 * already stored, so arrays keep their identity when nothing in them changed, and watchers
 * comparing by identity can stay quiet.
 */
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { snapshotBatchSize, snapshotRefreshMs, snapshotRetryMs } from '../../../../common/monitor/hub-choices.ts'
import type { ChannelSnapshot } from '../../../../common/monitor/monitor-records.ts'
import type { Timer } from '../../../../common/races.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from '../state/hub.ts'
import { isChannelDesk, shownSubTab } from '../state/shown-part.ts'
import { whenChanged } from '../state/when-changed.ts'

/** Reads the channels' daily figures: at once, once more soon after, then every few minutes. */
export function followSnapshots(hub: Hub): () => void {
  const { store, office } = hub
  let isReading = false
  const read = async (ids: readonly string[], owner: string) => {
    // A read turned away here resolves at once, so its chain still sets the next timer. New
    // channels that arrive during a running read are therefore read after the retry delay.
    if (isReading) return
    isReading = true
    try {
      await readSnapshots(hub, ids, owner)
    } finally {
      isReading = false
    }
  }
  return whenChanged(
    store,
    (record) => [shownSubTab(record), isChannelDesk(record), record.channels, record.account.owner],
    (_subTab, isShown, channels, owner) => {
      if (!isShown || !owner || channels.length === 0) {
        if (store.get().snapshots.size > 0) patchStore(store, { snapshots: new Map() })
        return
      }
      const ids = channels.map(({ id }) => id)
      let clock: Timer | null = null
      let isWanted = true
      const again = (delay: number) => {
        // The cleanup may run while a read is under way, when there is no timer to cancel yet;
        // without this check that read would set one afterwards.
        if (isWanted)
          clock = office.timers.after(delay, () => void read(ids, owner).then(() => again(snapshotRefreshMs)))
      }
      void read(ids, owner).then(() => again(snapshotRetryMs))
      return () => {
        isWanted = false
        clock?.cancel()
      }
    },
  )
}

async function readSnapshots({ store, office }: Hub, ids: readonly string[], owner: string): Promise<void> {
  const read = new Map<string, readonly ChannelSnapshot[]>()
  for (let from = 0; from < ids.length; from += snapshotBatchSize) {
    const batch = ids.slice(from, from + snapshotBatchSize)
    // A failed batch becomes null and the loop goes on, so the other batches still count.
    const rows = await office.bridge.monitorGetChannelSnapshotsBatch(batch, owner).catch(() => null)
    for (const id of batch) if (rows && Object.hasOwn(rows, id)) read.set(id, rows[id] ?? [])
  }
  const { snapshots, account } = store.get()
  // The owner may have changed during the reads, and these figures belong to the former one.
  if (account.owner !== owner) return
  const next = new Map(
    ids.map((id) => {
      // A channel without an answer keeps its stored figures. An answer equal to them keeps the
      // old array, which is what the identity check below relies on.
      const known = snapshots.get(id) ?? none
      const rows = read.get(id) ?? known
      return [id, sameJson(rows, known) ? known : rows]
    }),
  )
  // The size catches channels that have left: with three stored and two unchanged ids, each id
  // matches but 2 differs from 3, so the map is replaced.
  const isSame = next.size === snapshots.size && ids.every((id) => next.get(id) === snapshots.get(id))
  if (!isSame) patchStore(store, { snapshots: next })
}

const none: readonly ChannelSnapshot[] = []
