import { collectorStatusLine } from '../../../../common/monitor/collector-status.ts'
import { cancelledAll } from '../../../../common/monitor/hub-choices.ts'
import { allChannels, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { toldReason } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { type Hub, useHub } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { cooldownLeft, dispatchCooldownMs, trackTime } from './dispatch-cooldown.ts'

/**
 * Sends the monitor through a folder at once. The account service keeps the folder for this computer, so that no other
 * one does the same; as long as no channel has been looked at, all of it can be taken back.
 */

/** What this computer has set off in a folder. */
export interface Dispatch {
  readonly reservedAt: number
  readonly channelIds: readonly string[]
  /** The channels are due as before; only the folder isn't free again. */
  readonly isCancelled: boolean
}

export interface DispatchState {
  readonly busy: 'start' | 'stop' | null
  readonly byFolder: ReadonlyMap<string, Dispatch>
}

export const noDispatches = (): Store<DispatchState> => createStore<DispatchState>({ busy: null, byFolder: new Map() })

export const useDispatches = (): DispatchState => useStore(useHub().dispatches)

function remember(hub: Hub, folderId: string, dispatch: Dispatch | null): void {
  const byFolder = new Map(hub.dispatches.get().byFolder)
  if (dispatch) byFolder.set(folderId, dispatch)
  else byFolder.delete(folderId)
  patchStore(hub.dispatches, { byFolder })
}

const failedStart = '채널 수집을 시작하지 못했어요. 잠시 후 다시 시도해 주세요.'
const tell = (text: string) => showToast({ kind: 'info', text })
const tellFailure = (text: string) => showToast({ kind: 'error', text })

/** The label is how the user's notice names the folder. */
export async function dispatchFolder(
  hub: Hub,
  folderId: string,
  channelIds: readonly string[],
  label: string,
): Promise<void> {
  const { store, office } = hub
  const own = hub.dispatches
  const ids = [...new Set(channelIds)]
  const isFolder = folderId !== allChannels && folderId !== unassignedChannels
  const isFree = cooldownLeft(store.get(), folderId, office.now()) === 0
  if (!canEditHub(store.get()) || !isFolder || ids.length === 0 || !isFree || own.get().busy) return
  patchStore(own, { busy: 'start' })
  const { owner } = store.get().account
  let reservedAt: number | null = null
  try {
    // Its twelve hours would be gone for nothing. The answer comes behind news of how the collection stands now.
    await office.bridge.monitorGetConfig(owner)
    const { collector } = store.get()
    if (hub.isOver) return
    if (collector?.pauseReason) return tellFailure(`⚠ ${collectorStatusLine(collector, office.now())}`)
    const claim = await office.bridge.monitorClaimHubTrack(folderId, dispatchCooldownMs / 1_000, owner)
    reservedAt = claim.applied ? claim.reservedAt : null
    if (hub.isOver) return await release(hub, folderId, reservedAt, owner)
    hub.folders.accept(claim)
    if (reservedAt === null) {
      const isGone = !claim.state.folders.some(({ id }) => id === folderId)
      if (isGone) return tellFailure('이 폴더가 다른 PC에서 삭제됐어요. 최신 폴더 목록을 확인해 주세요.')
      const now = claim.serverNow ?? office.now() + store.get().clockOffset
      const minutes = Math.max(1, Math.ceil(Math.max(0, (claim.nextAllowedAt ?? now) - now) / 60_000))
      return tell(`다른 PC에서 이미 이 폴더를 출동시켰어요. 약 ${minutes}분 뒤 다시 부를 수 있어요.`)
    }
    const sent = await office.bridge.monitorNudgeChannels(ids, owner)
    if (sent.length === 0) throw new Error('no channel could be sent for')
    if (hub.isOver) {
      const restored = await office.bridge.monitorCancelNudge(sent, owner).catch(() => 0)
      if (cancelledAll(restored, sent.length)) await release(hub, folderId, reservedAt, owner)
      return
    }
    remember(hub, folderId, { reservedAt, channelIds: sent, isCancelled: false })
    tell(`Kivra 출동! ${label} ${sent.length}개 채널을 훑는 중이에요. 이 폴더는 12시간 뒤에 또 부를 수 있어요 🙏`)
  } catch (error) {
    await release(hub, folderId, reservedAt, owner)
    if (!hub.isOver) tellFailure(toldReason(error, failedStart))
  } finally {
    patchStore(own, { busy: null })
  }
}

/** Gives the folder back; it comes free by itself later when that fails. */
async function release(hub: Hub, folderId: string, reservedAt: number | null, owner: string): Promise<void> {
  if (reservedAt === null) return
  try {
    const released = await hub.office.bridge.monitorReleaseHubTrack(folderId, reservedAt, owner)
    if (!hub.isOver) hub.folders.accept(released)
  } catch {
    // The reservation ends with its twelve hours.
  }
}

export async function stopDispatch(hub: Hub, folderId: string): Promise<void> {
  const { store, office } = hub
  const own = hub.dispatches
  if (!canEditHub(store.get()) || own.get().busy) return
  const dispatch = own.get().byFolder.get(folderId)
  if (!dispatch || dispatch.reservedAt !== trackTime(store.get(), folderId)) {
    remember(hub, folderId, null)
    return tell('이 출동은 다른 PC에서 시작했거나 이미 바뀌어 이 PC에서는 중단할 수 없어요.')
  }
  patchStore(own, { busy: 'stop' })
  const { owner } = store.get().account
  const { reservedAt, channelIds, isCancelled } = dispatch
  const total = channelIds.length
  try {
    const restored = isCancelled ? total : await office.bridge.monitorCancelNudge(channelIds, owner)
    if (!cancelledAll(restored, total)) {
      remember(hub, folderId, null)
      if (hub.isOver) return
      return tell(
        restored > 0
          ? `${restored}개 채널의 대기는 취소했어요. 이미 출동한 ${total - restored}개가 있어 재출동 대기시간은 유지돼요.`
          : '이미 모두 출동했어요 — 재출동 대기시간은 유지돼요.',
      )
    }
    // Another try has only the folder left to give back.
    remember(hub, folderId, { ...dispatch, isCancelled: true })
    const released = await office.bridge.monitorReleaseHubTrack(folderId, reservedAt, owner)
    remember(hub, folderId, null)
    if (hub.isOver) return
    hub.folders.accept(released)
    tell(
      released.applied
        ? `출동 중단 — 대기 중이던 ${restored}개 채널을 모두 되돌렸어요.`
        : `대기 중이던 ${restored}개 채널은 모두 되돌렸지만, 다른 PC의 출동 기록이 있어 재출동 대기시간은 유지돼요.`,
    )
  } catch (error) {
    if (!hub.isOver) tellFailure(toldReason(error, '출동을 중단하지 못했어요. 잠시 후 다시 시도해 주세요.'))
  } finally {
    patchStore(own, { busy: null })
  }
}
