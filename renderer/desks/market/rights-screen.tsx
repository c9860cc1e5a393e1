/*
 * Loads clip life records for a chosen number of days and turns them into the model that the
 * rights panel shows. The records first yield an index of known works, which then names the work
 * of a clip without a credit, and both go into the model. The panel sends a new day count or new
 * hidden keywords back up, and these start the same path again.
 */
import { useMemo, useState } from 'react'
import { parseJson, textsOf } from '../../../common/json-fields.ts'
import { buildRightsModel, type RightsItem } from '../../../common/monitor/rights-model.ts'
import { firstKnownHashtag, workHashtagIndex } from '../../../common/monitor/work-names.ts'
import { speedMultiple, videoVph } from '../../../common/staff/video-tiers.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { setting } from '../../kit/saving/setting.ts'
import { useStore } from '../../kit/use-store.ts'
import { DeskHeader } from '../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { RightsSurvivalPanel } from '../../rights/rights-panel.tsx'
import { useLifeFeed } from '../../rights/use-life-feed.ts'

/** All accounts on this computer share the hidden keywords. */
const hiddenKeywords = setting<readonly string[]>('tlw.rightsShared.kwHide.v1', {
  whose: 'computer',
  read: (stored) => textsOf(parseJson(stored ?? '')),
  write: JSON.stringify,
})

/**
 * The model's inputs that this desk leaves empty: no items, stats or folders of its own, so only
 * the life records bring clips in.
 */
const noFolders = {
  items: [],
  stats: new Map(),
  channelFolder: {},
  folders: [],
  rightsOff: new Set<string>(),
  rightsFolder: 'all',
}

/** The desk that knows which film and series clips survive, out of the records that all accounts share. */
export default function RightsSurvivalScreen({ desk }: { readonly desk: DeskViewModel }) {
  const { session } = useOfficeRoom()
  const [days, setDays] = useState(30)
  const { life, error } = useLifeFeed(days)
  const hidden = useStore(hiddenKeywords)
  const works = useMemo(() => workHashtagIndex((life?.records ?? []).flatMap(({ work }) => work ?? [])), [life])
  // A credited work wins; the title's hashtags are searched only without one. The function is
  // memoised because the model below depends on it, and a new one at each render would rebuild the
  // model each time.
  const workOf = useMemo(
    () =>
      ({ creditWork, title }: RightsItem) =>
        (creditWork || firstKnownHashtag(title, works)).trim(),
    [works],
  )
  const data = useMemo(
    () =>
      buildRightsModel({
        ...noFolders,
        lifeRecords: life?.records ?? [],
        workOf,
        ratioOf: speedOf,
        hiddenKeywords: new Set(hidden),
      }),
    [life, workOf, hidden],
  )
  return (
    <>
      <DeskHeader persona={desk.persona} session={session} />
      <RightsSurvivalPanel
        ownerLabel={desk.persona.name.split(' ')[0] ?? ''}
        data={data}
        life={life}
        lifeError={error}
        workOf={workOf}
        days={days}
        onDaysChange={setDays}
        hiddenKeywords={hidden}
        onHiddenKeywordsChange={hiddenKeywords.set}
      />
    </>
  )
}

/**
 * A speed that can't be worked out counts as 0, so the model gets a number either way.
 */
function speedOf({ viewCount, publishedMs, form }: RightsItem): number {
  const perHour = videoVph(viewCount, publishedMs, null, pageTimers.now())
  return perHour === null ? 0 : speedMultiple(perHour, form === 'long')
}
