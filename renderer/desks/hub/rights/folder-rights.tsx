/*
 * Draws the rights view of the hub from the shared record and passes the user's choices back to
 * it. Derived functions first find the work each video shows, then build the panel's model from
 * lifespans, videos, figures and folder choices. The component reads these through useHubRecord,
 * and most callbacks write to the hub's store, from where changes come back as new props. Only the
 * chosen rights folder is the component's own state. Opening a keyword leaves this view for the
 * list of videos.
 */
import { useState } from 'react'
import { derived } from '../../../../common/derived.ts'
import { allChannels } from '../../../../common/monitor/hub-state.ts'
import { buildRightsModel, type RightsItem, type RightsModel } from '../../../../common/monitor/rights-model.ts'
import { firstKnownHashtag, workHashtagIndex } from '../../../../common/monitor/work-names.ts'
import { patchStore } from '../../../../common/store.ts'
import { RightsSurvivalPanel } from '../../../rights/rights-panel.tsx'
import { measuresOf } from '../../../video-cards/video-measures.ts'
import { showLifespanDays } from '../figures/lifespans.ts'
import { categoryView } from '../folders/folder-choice.ts'
import { changeFilter } from '../folders/folder-filter.ts'
import { SubTabBar } from '../frame/sub-tab-bar.tsx'
import { type Hub, useHub, useHubRecord } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { hideKeywords, selectFolder, toggleRightsFolder } from '../state/stored-choices.ts'

/** The work that a video shows, by all that the hub has heard of it. Empty when nobody knows. */
const workFinder: (record: HubRecord) => (item: RightsItem) => string = derived(
  ({ stats, items, lifespans }: HubRecord) => [stats, items, lifespans],
  (stats, items, lifespans) => {
    // Collects the known works from all three sources, leaving out missing and empty names, so
    // that a title's hashtag can be matched against works credited anywhere.
    const works = workHashtagIndex(
      [
        ...[...stats.values()].map(({ creditWork }) => creditWork),
        ...items.map(({ creditWork }) => creditWork),
        ...(lifespans?.records ?? []).map(({ work }) => work),
      ].flatMap((work) => work || []),
    )
    // The looked-up figures come first, then the video's own credit, then a known hashtag in its
    // title. An empty credit falls through to the next source just like a missing one.
    return ({ videoId, creditWork, title }) =>
      (stats.get(videoId)?.creditWork || creditWork || firstKnownHashtag(title, works)).trim()
  },
)

/**
 * The model takes the time in whole hours, though the record's clock moves each minute. A now of
 * 7,250,000 gives hour 2 and is computed as 7,200,000, so the minutes between don't change its
 * inputs.
 */
const hourMs = 3_600_000

const rightsModel: (record: HubRecord, rightsFolder: string) => RightsModel = (record, rightsFolder) =>
  modelOf({ record, rightsFolder })

const modelOf: (whole: { readonly record: HubRecord; readonly rightsFolder: string }) => RightsModel = derived(
  ({ record, rightsFolder }: { readonly record: HubRecord; readonly rightsFolder: string }) => [
    record.lifespans,
    record.items,
    record.stats,
    workFinder(record),
    record.hub,
    categoryView(record),
    record.rightsFoldersOff,
    record.hiddenKeywords,
    rightsFolder,
    Math.floor(record.now / hourMs),
  ],
  (lifespans, items, stats, workOf, hub, { category, folders }, off, hidden, rightsFolder, hour) =>
    buildRightsModel({
      lifeRecords: lifespans?.records ?? [],
      items: items.filter(({ src }) => src === 'channel'),
      stats,
      workOf,
      // A video whose ratio can't be told counts as 0.
      ratioOf: (item) => measuresOf(item, stats.get(item.videoId), hour * hourMs).ratio ?? 0,
      channelFolder: hub.channelFolder,
      ...(category && { categoryFolders: folders }),
      folders: hub.folders,
      rightsOff: new Set(off),
      rightsFolder,
      hiddenKeywords: new Set(hidden),
    }),
)

/** Which of the watched film and series clips survive, with the account's own channels among them. */
export function FolderRights() {
  const hub = useHub()
  // Starts at every channel whenever the view is mounted and isn't stored, unlike the folders
  // switched off, which live in the record.
  const [rightsFolder, setRightsFolder] = useState(allChannels)
  const data = useHubRecord((record) => rightsModel(record, rightsFolder))
  const workOf = useHubRecord(workFinder)
  const life = useHubRecord((record) => record.lifespans)
  const lifeError = useHubRecord((record) => record.lifespanProblem)
  const days = useHubRecord((record) => record.lifespanDays)
  const hidden = useHubRecord((record) => record.hiddenKeywords)
  const off = useHubRecord((record) => record.rightsFoldersOff)
  const { category, folders, nameOf } = useHubRecord(categoryView)
  const all = useHubRecord((record) => record.hub.folders)
  return (
    <RightsSurvivalPanel
      ownerLabel="Kivra"
      data={data}
      life={life}
      lifeError={lifeError}
      workOf={workOf}
      days={days}
      onDaysChange={(next) => showLifespanDays(hub, next)}
      hiddenKeywords={hidden}
      onHiddenKeywordsChange={(words) => hideKeywords(hub, words)}
      hub={{
        tabBar: <SubTabBar />,
        folders: all,
        scopeActive: category !== null,
        scopeFolders: folders,
        rightsOff: new Set(off),
        onToggleFolder: (id) => toggleRightsFolder(hub, id),
        rightsFolder,
        onRightsFolderChange: setRightsFolder,
        // The panel knows just the name, but nameOf takes a folder, so the other fields are filled
        // in only to satisfy it.
        shortFolderName: (name) => nameOf({ id: '', name, form: 'mixed' }),
        onOpenKeyword: (word) => openKeyword(hub, word),
        onOpenDetail: (openItemId) => patchStore(hub.store, { openItemId }),
      }}
    />
  )
}

/** Lists the videos that speak of it. */
function openKeyword(hub: Hub, search: string): void {
  const { store } = hub
  // On a tab without a category the choice is widened to every channel, so a folder chosen earlier
  // can't hide matches. A tab confined to a category keeps its choice.
  if (!store.get().place?.category) selectFolder(hub, allChannels)
  patchStore(store, { search, subTab: 'track' })
  changeFilter(hub, { view: 'video' })
}
