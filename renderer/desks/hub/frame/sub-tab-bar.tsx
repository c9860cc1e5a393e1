import { patchStore } from '../../../../common/store.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { offeredSubTabs, shownSubTab, subTabLabels } from '../state/shown-part.ts'
import { Segments } from './segments.tsx'

/** Leads from one part of the data planner's desk to the others. Heads each of them. */
export function SubTabBar() {
  const { store } = useHub()
  const shown = useHubRecord(shownSubTab)
  const place = useHubRecord((record) => record.place)
  return (
    <Segments
      label="채널 데이터 화면"
      value={shown}
      options={offeredSubTabs({ place }).map((value) => ({ value, label: subTabLabels[value] }))}
      onChoose={(subTab) => patchStore(store, { subTab })}
    />
  )
}
