import { channelPlacement } from '../../../../common/monitor/hub-folders.ts'
import { formOfItem, type HubItem } from '../../../../common/monitor/hub-item.ts'
import { type HubState, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { productionCategories } from '../../../../common/staff/office-config.ts'
import { staffById } from '../../../../common/staff/staff-roster.ts'
import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { explainBusyMember } from '../../../office/actions/busy-member.ts'
import { handOff } from '../../../office/actions/hand-off.ts'
import { isAtWork } from '../../../office/desk/desk-kind.ts'
import { folderOf } from '../folders/folder-choice.ts'
import { type HandoffPd, handoffPdById } from '../state/handoff-pds.ts'
import type { Hub } from '../state/hub.ts'
import type { HubPlace } from '../state/hub-record.ts'

/** Who makes a video of an item, and why. */
export interface HandoverTarget {
  /** Missing only when nobody is left to choose from. */
  readonly pd: HandoffPd | undefined
  /** The user has chosen this one for the folder. */
  readonly fromFolder: boolean
  /** Null for what belongs to no channel: nobody can be chosen for it. */
  readonly folderId: string | null
  readonly folderName: string
}

export function resolveHandoverTarget(hub: HubState, item: HubItem): HandoverTarget {
  const folderId = item.channelId === undefined ? null : (folderOf(hub, item.channelId) ?? unassignedChannels)
  const folder = hub.folders.find(({ id }) => id === folderId)
  const folderName = folderId === null ? '직접 담은 영상' : (folder?.name ?? '미분류')
  const assigned =
    folderId !== null && Object.hasOwn(hub.folderAssignee, folderId) ? hub.folderAssignee[folderId] : undefined
  const chosen = handoffPdById(assigned ?? '')
  const usual = formOfItem(item) === 'long' ? 'marlo' : 'merrit'
  return { pd: chosen ?? handoffPdById(usual), fromFolder: chosen !== undefined, folderId, folderName }
}

/** On a category's tab its own producer makes the videos. */
export function producerOf(place: HubPlace | null): HandoffPd | undefined {
  const category = productionCategories().find(({ id }) => id === place?.category?.id)
  return handoffPdById(category?.producer ?? '')
}

/** Gives the video to a PD, whose desk opens with the link. */
export async function handOverVideo(hub: Hub, pd: string, item: HubItem): Promise<void> {
  const { store, office } = hub
  const { place, accepted } = store.get()
  const category = place?.category
  if (item.src === 'channel' && category) {
    // By the folders as they are now: another computer may have moved the channel since the video was opened.
    const placement = accepted && item.channelId ? channelPlacement(accepted.state, item.channelId, category) : null
    if (placement?.kind !== 'category') {
      patchStore(store, { openItemId: null })
      return showToast({
        kind: 'error',
        text: '채널 위치가 바뀌어 이 영상 전달을 취소했습니다. 현재 탭에서 다시 골라 주세요.',
      })
    }
  }
  // What the PD is making must not be thrown away for the next video.
  if (isAtWork(office, pd)) return explainBusyMember(office, pd)
  const collector = staffById(place?.member ?? '')?.name ?? ''
  handOff(office, pd, `${collector} 영상 모으기 · ${item.title}`, item.url)
}
