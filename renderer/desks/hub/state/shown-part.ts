/*
 * Works out from the hub's record which source, sub-tab and lists a desk has on screen. The
 * functions are pure and ask only for the fields they read. What the record has chosen is checked
 * against what the place offers, so a choice that doesn't fit gives way to a default.
 */
import { showsRightsTab } from '../../../../common/monitor/rights-model.ts'
import { productionCategories } from '../../../../common/staff/office-config.ts'
import type { HubRecord, HubSource, HubSubTab } from './hub-record.ts'

/** Which part of the hub is on screen. */

export const subTabLabels: Readonly<Record<HubSubTab, string>> = {
  manage: '🎯 채널 등록',
  track: '🛰 채널 분석',
  analysis: '📊 영상분석',
  hot: '🔥 오늘 떡상 영상',
  rights: '🛡 저작권 생존 데이터',
}

type Placed = Pick<HubRecord, 'place'>

export const isChannelDesk = ({ place }: Placed): boolean => place?.source === 'channel'

function offersRights({ place }: Placed): boolean {
  const id = place?.category?.id
  // A place without a category, or one whose rights data has a desk of its own, gets no rights
  // tab.
  if (!place || id === undefined || place.hasOwnRightsDesk) return false
  return productionCategories().some((category) => category.id === id) && showsRightsTab(id)
}

export const offeredSubTabs = (record: Placed): readonly HubSubTab[] => [
  'manage',
  'track',
  'analysis',
  'hot',
  ...(offersRights(record) ? (['rights'] as const) : []),
]

/** Only the desk that watches channels has sub-tabs. */
export function shownSubTab(record: Pick<HubRecord, 'place' | 'subTab'>): HubSubTab {
  if (!isChannelDesk(record)) return 'track'
  // The record may still name a tab that this place lacks, such as 'rights' after a change of
  // category; 'manage' is offered everywhere.
  return offeredSubTabs(record).includes(record.subTab) ? record.subTab : 'manage'
}

/** What the desk lists has been read, so that an empty list is really empty. */
export const hasReadLists = ({
  place,
  shownSource,
  known,
}: Pick<HubRecord, 'place' | 'shownSource' | 'known'>): boolean =>
  sourceOf({ place, shownSource }) === 'direct' ? known.references : known.videos && known.channels

/**
 * A source fixed by the place wins; shownSource counts only where the place leaves it open.
 */
export const sourceOf = ({ place, shownSource }: Pick<HubRecord, 'place' | 'shownSource'>): HubSource =>
  place?.source ?? shownSource
