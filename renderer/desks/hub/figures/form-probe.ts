/*
 * Finds channel videos filed as long whose length would fit a short, probes each one's form and
 * has the monitor correct those that are shorts. The book lives as long as the watcher, so what
 * one run learned spares the next from asking again. A video goes from running to confirmed or to
 * a failure count, and a short is shown as such before the monitor has agreed, then put back if
 * the call fails.
 */
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { shortsMaxSeconds } from '../../../../common/monitor/monitor-records.ts'
import type { Hub } from '../state/hub.ts'
import { showItems } from '../state/hub-videos.ts'
import { whenChanged } from '../state/when-changed.ts'

const probesAtOnce = 8
const mostFailures = 3

/** What was found out about videos that are short enough for a short but filed as long. */
interface ProbeBook {
  readonly confirmed: Set<string>
  readonly running: Set<string>
  readonly failures: Map<string, number>
}

/** Asks the platform about such videos, a few at a time, and tells the monitor which of them are shorts. */
export function correctForms(hub: Hub): () => void {
  const book: ProbeBook = { confirmed: new Set(), running: new Set(), failures: new Map() }
  return whenChanged(
    hub.store,
    ({ items, account }) => [items, account.owner],
    (items, owner) => {
      const candidates = owner ? items.flatMap((item) => candidateOf(item, book) ?? []) : []
      if (candidates.length === 0) return
      // Only stops further batches: the batch already sent is still awaited and its answers are
      // used.
      let isWanted = true
      void probeAll(hub, candidates, book, () => isWanted)
      return () => {
        isWanted = false
      }
    },
  )
}

function candidateOf({ src, form, videoId, durationSec = 0 }: HubItem, book: ProbeBook): string | null {
  // A video of unknown length counts as 0 seconds and is passed over; one of exactly
  // shortsMaxSeconds is still probed.
  if (src !== 'channel' || form !== 'long' || !videoId || durationSec <= 0 || durationSec > shortsMaxSeconds)
    return null
  const isOpen = !book.confirmed.has(videoId) && !book.running.has(videoId)
  // Failed probes and failed corrections share one count. A video is asked about at counts 0, 1
  // and 2, and at 3 it is left alone for as long as this book lasts.
  return isOpen && (book.failures.get(videoId) ?? 0) < mostFailures ? videoId : null
}

async function probeAll(hub: Hub, ids: readonly string[], book: ProbeBook, isWanted: () => boolean): Promise<void> {
  for (let from = 0; from < ids.length && isWanted(); from += probesAtOnce) {
    // The candidates were chosen before the earlier batches were awaited, and an overlapping run
    // may have taken some of them since.
    const batch = ids.slice(from, from + probesAtOnce).filter((id) => !book.running.has(id))
    for (const id of batch) book.running.add(id)
    // Each failure is caught on its own, so one bad probe doesn't lose the batch, and the answers
    // stay in the order of the ids.
    const forms = await Promise.all(batch.map((id) => hub.office.bridge.videoProbeForm(id).catch(() => null)))
    for (const id of batch) book.running.delete(id)
    const shorts: string[] = []
    batch.forEach((id, index) => {
      const form = forms[index]
      if (form === 'shorts') shorts.push(id)
      else if (form) book.confirmed.add(id)
      else fail(book, id)
    })
    if (shorts.length > 0) await correct(hub, shorts, book)
  }
}

const fail = (book: ProbeBook, id: string) => book.failures.set(id, (book.failures.get(id) ?? 0) + 1)

async function correct(hub: Hub, shorts: readonly string[], book: ProbeBook): Promise<void> {
  const { office, store } = hub
  // Marked again before the rows change, since showing the items can wake the watcher. Nothing is
  // awaited between the end of the probe and this mark, so no other run can pick them up in
  // between.
  for (const id of shorts) book.running.add(id)
  hub.rows.showAsShorts(shorts, true)
  showItems(hub)
  try {
    const corrections = shorts.map((videoId) => ({ videoId, form: 'shorts' as const }))
    await office.bridge.monitorCorrectMatchForms(corrections, store.get().account.owner)
    // Confirmed means settled, not long: it holds the videos found not to be shorts as well as the
    // corrected ones.
    for (const id of shorts) book.confirmed.add(id)
  } catch {
    // The next refresh shows what the monitor still says, and they are asked about again.
    hub.rows.showAsShorts(shorts, false)
    for (const id of shorts) fail(book, id)
  } finally {
    for (const id of shorts) book.running.delete(id)
  }
}
