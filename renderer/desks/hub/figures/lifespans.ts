/*
 * Polls video lifespans while the rights view is shown and an owner is known, and puts the feed or
 * a failure sentence in the store. The timer, the window's focus and a change of the chosen days
 * all call one read function, which lets one request run at a time. Leaving the view or changing
 * the owner ends the polling and clears both fields.
 */
import { isSameLifeFeed, type LifeFeed } from '../../../../common/monitor/life-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import type { Hub } from '../state/hub.ts'
import { shownSubTab } from '../state/shown-part.ts'
import { whenChanged } from '../state/when-changed.ts'

const pollMs = 30_000
const leastDays = 90

/** Chooses the rights view's window. */
export function showLifespanDays({ store }: Hub, lifespanDays: number): void {
  patchStore(store, { lifespanDays })
}

/** Reads how long videos lived, for as long as the rights view is open. The window it reads only grows. */
export function followLifespans(hub: Hub): () => void {
  const { store, office } = hub
  // Kept outside follow, so a window once widened stays wide when the view is closed and opened
  // again.
  let fetchedDays = leastDays
  const follow = (owner: string) => {
    let isReading = false
    let isOpen = true
    const read = async () => {
      if (isReading || !isOpen) return
      isReading = true
      const days = fetchedDays
      try {
        const lifespans = await office.bridge.monitorGetVideoLifespans(owner, days)
        if (!isOpen) return
        // Say 90 days are being read when the user picks 180: that call to read is turned away,
        // the 90-day answer is dropped here, and the check at the end of read starts the one for
        // 180.
        if (days === fetchedDays) show(hub, lifespans)
      } catch (error) {
        // Lifespans already shown stay in place beside the problem.
        if (isOpen) patchStore(store, { lifespanProblem: failureSentence(error, 'company') })
      } finally {
        isReading = false
      }
      if (days !== fetchedDays) void read()
    }
    const clock = office.timers.every(pollMs, () => void read())
    const onFocus = () => void read()
    window.addEventListener('focus', onFocus)
    const leave = whenChanged(
      store,
      ({ lifespanDays }) => [lifespanDays],
      (days) => {
        // Picking 30 after 180 keeps 180, so a narrower choice still reads the wide window.
        fetchedDays = Math.max(fetchedDays, days)
        void read()
      },
    )
    return () => {
      // Set first, so an answer still on its way can't fill the fields again after they are
      // cleared below.
      isOpen = false
      leave()
      clock.cancel()
      window.removeEventListener('focus', onFocus)
      patchStore(store, { lifespans: null, lifespanProblem: null })
    }
  }
  return whenChanged(
    store,
    (record) => [shownSubTab(record) === 'rights', record.account.owner],
    (isShown, owner) => (isShown && owner ? follow(owner) : undefined),
  )
}

function show({ store }: Hub, lifespans: LifeFeed): void {
  const { lifespans: shown } = store.get()
  const isSame = shown && isSameLifeFeed(shown, lifespans)
  // A good answer clears the problem even when the feed is unchanged, while an equal feed keeps
  // its old object in the store.
  patchStore(store, { lifespanProblem: null, ...(!isSame && { lifespans }) })
}
