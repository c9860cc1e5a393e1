import { endAll } from '../../../../common/end-all.ts'
import { patchStore } from '../../../../common/store.ts'
import { keepHomeTakingAll } from '../criteria/folder-criteria.ts'
import { followDrawer } from '../figures/channel-drawer.ts'
import { followSnapshots } from '../figures/channel-snapshots.ts'
import { followUploads } from '../figures/channel-uploads.ts'
import { correctForms } from '../figures/form-probe.ts'
import { followLifespans } from '../figures/lifespans.ts'
import { followFilter, shownFilter } from '../folders/folder-filter.ts'
import { repairFolders } from '../folders/folder-repairs.ts'
import { followPreview } from '../lists/card-actions.ts'
import { dropVanishedTags } from '../lists/vanished-tags.ts'
import { takeUpRegistration } from '../registration/register-channel.ts'
import { forgetProblems } from '../registration/registration-state.ts'
import type { Hub } from './hub.ts'
import { freshChoices, type HubPlace, type HubRecord } from './hub-record.ts'
import { followMonitor, markNewVideosSeen, requestAllStats, showItems } from './hub-videos.ts'
import { followLastMoment } from './last-moment.ts'
import { shownSubTab, sourceOf } from './shown-part.ts'
import { readStoredChoices, registrationsOfDay } from './stored-choices.ts'
import { whenChanged } from './when-changed.ts'

const minuteMs = 60_000
const countsMs = 15 * minuteMs

/**
 * A desk of the hub opens: everything that it shows is brought up to date and followed. Returns the function that ends
 * this; what the user has set off goes on.
 */
export function openHub(hub: Hub, place: HubPlace): () => void {
  const { store, storage, folders, office } = hub
  const now = office.now()
  patchStore(store, {
    ...freshChoices,
    ...readStoredChoices(storage, now),
    place,
    now,
    drawer: null,
    shownSource: place.source ?? 'direct',
  })
  folders.enter()
  const onFocus = () => void folders.poll()
  window.addEventListener('focus', onFocus)
  // Ages and speeds follow the clock, and so does what counts as today.
  const clock = office.timers.every(minuteMs, () => {
    const time = office.now()
    patchStore(store, { now: time, registrationsToday: registrationsOfDay(storage, time) })
    showItems(hub)
  })
  // How often the videos are seen changes also while nothing new comes in.
  const counts = office.timers.every(countsMs, () => requestAllStats(hub))
  let isFirstAccount = true
  const ends = [
    () => folders.leave(),
    () => window.removeEventListener('focus', onFocus),
    () => clock.cancel(),
    () => counts.cancel(),
    whenChanged(
      store,
      ({ account }) => [account],
      () => {
        if (!isFirstAccount) void folders.load()
        isFirstAccount = false
      },
    ),
    followMonitor(hub),
    markNewVideosSeen(hub, (record) => sourceOf(record) === 'channel' && shownSubTab(record) === 'track'),
    // Before the repairs, which would put its channel elsewhere.
    takeUpRegistration(hub),
    () => forgetProblems(hub),
    repairFolders(hub),
    keepHomeTakingAll(hub),
    followFilter(hub),
    followLastMoment(hub),
    dropVanishedTags(hub),
    followPreview(hub),
    backToFirstPage(hub),
    correctForms(hub),
    followUploads(hub),
    followSnapshots(hub),
    followDrawer(hub),
    followLifespans(hub),
  ]
  return () => {
    endAll(ends.toReversed())
    patchStore(store, { place: null })
  }
}

/** Another list begins at its beginning. New videos don't make it another one: they come while the user is reading. */
function backToFirstPage({ store }: Hub): () => void {
  const choices = (record: HubRecord) => [
    record.subTab,
    record.shownSource,
    record.search,
    record.folderChoice,
    shownFilter(record),
    record.hub.folderCriteria,
    record.hub.channelFolder,
    record.direct,
    record.channels.length,
  ]
  return whenChanged(store, choices, () => {
    const { page, rowPages } = store.get()
    if (page !== 0 || Object.keys(rowPages).length > 0) patchStore(store, { page: 0, rowPages: {} })
  })
}
