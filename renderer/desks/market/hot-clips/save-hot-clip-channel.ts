import { accountScopeId } from '../../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../../common/account/account-session.ts'
import { takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { channelPlacement, isFolderInCategory, newFolderId } from '../../../../common/monitor/hub-folders.ts'
import type { HubDocument } from '../../../../common/monitor/hub-state.ts'
import { productionCategories } from '../../../../common/staff/office-config.ts'
import type { ProductionCategory } from '../../../../common/staff/production-categories.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { placeChannelInCategory } from '../../hub/folders/folder-changes.ts'
import { bootstrapOrUpdateHubState } from '../../hub/folders/revision-loop.ts'
import { whileKept } from '../../hub/registration/registration-order.ts'
import { HubStorage, hasLegacyHubSettings } from '../../hub/state/hub-storage.ts'

export interface ChannelSaving {
  readonly desktop: Desktop
  readonly session: AccountSession
  readonly owner: string
  /** The open tab's; null for tabs that produce nothing. */
  readonly category: ProductionCategory | null
  /** Opens the desk that watches channels. */
  readonly showMonitor: () => void
}

/** Has the channel watched, among those of the open tab. Returns a note for the user where it lies elsewhere. */
export async function saveHotClipChannel(channelId: string, saving: ChannelSaving): Promise<string | null> {
  const { desktop, session, owner, category } = saving
  const storage = new HubStorage(accountScopeId(session))
  const document = await desktop.monitorGetHubState(owner)
  if (!document.initialized && hasLegacyHubSettings(storage)) {
    saving.showMonitor()
    throw new Error('기존 폴더를 가져올지 먼저 선택해 주세요. Kivra 화면으로 이동했습니다.')
  }
  // The hub goes on with it when the page is loaded anew before the channel lies in its folder.
  return whileKept({ storage, office: { bridge: desktop } }, { typed: channelId, category, folderId: '' }, async () => {
    const { channel } = await desktop.monitorAddChannel(channelId, owner)
    return saveChannelToCategoryTab(channel.id, document, saving)
  })
}

async function saveChannelToCategoryTab(
  channelId: string,
  document: HubDocument,
  { desktop, owner, category }: ChannelSaving,
): Promise<string | null> {
  if (!category || !owner) return null
  const place = channelPlacement(document.state, channelId, category)
  if (place.kind === 'category') return '이 채널은 이미 이 탭 Kivra한테 저장돼 있어요.'
  if (place.kind === 'other') {
    const { folder } = place
    const home = productionCategories().find(({ id, hubFolder }) => isFolderInCategory(folder, id, hubFolder))
    return home
      ? `이 채널은 이미 「${home.label}」 탭 Kivra한테 저장돼 있어요 — 거기 그대로 뒀어요.`
      : `이 채널은 이미 「${folder.name}」 폴더에 저장돼 있어요 — 그대로 뒀어요.`
  }
  const stored = await bootstrapOrUpdateHubState({
    document,
    change: (state) =>
      placeChannelInCategory(state, channelId, category, newFolderId, {
        preserveExisting: true,
        initialRules: takeAllCriteria,
      }),
    bootstrap: (state) => desktop.monitorBootstrapHubState(state, owner),
    update: (state, revision) => desktop.monitorUpdateHubState(state, revision, owner),
  })
  const now = channelPlacement(stored.state, channelId, category)
  if (now.kind === 'other') {
    throw new Error(`채널이 이미 「${now.folder.name}」 폴더에 있어 현재 탭으로 저장하지 않았습니다.`)
  }
  if (now.kind !== 'category') throw new Error('채널의 카테고리 폴더 배정을 저장하지 못했습니다.')
  return null
}
