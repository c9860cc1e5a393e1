/*
 * Takes a pasted channel link from the button press to a watched channel with a folder. The press
 * becomes an order, kept in storage while the work runs, so that a page loaded anew can pass it
 * through the same steps. The service's answer decides the path: a new channel joins the store and
 * is placed, while for a known one the user may be asked about moving it. `isBusy` holds back a
 * second order meanwhile, and failures end up as `problem` in the registration state.
 */
import { takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { type ChannelPlacement, channelPlacement, newFolderId } from '../../../../common/monitor/hub-folders.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { fetchUploads, rememberUploads } from '../figures/channel-uploads.ts'
import { type HubCategory, moveChannels, placeChannelInCategory } from '../folders/folder-changes.ts'
import { folderOf, selectedFolder } from '../folders/folder-choice.ts'
import { whileRegistering } from '../folders/folder-repairs.ts'
import type { Hub } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { countRegistration } from '../state/stored-choices.ts'
import { whenChanged } from '../state/when-changed.ts'
import { keptOrder, type RegistrationOrder, whileKept } from './registration-order.ts'
import { linkTaken } from './registration-state.ts'

/** The tab on which the user registers, as it is when they press the button: they may leave it before the answer comes. */
interface RegistrationPlace {
  readonly category: HubCategory
  readonly folderId: string
}

/** Puts the channel of the typed link under watch, and into a folder. */
export async function registerChannel(hub: Hub): Promise<void> {
  const registration = hub.registration
  const typed = registration.get().link
  const record = hub.store.get()
  // The text stays untrimmed in the order: `whileKept` and `linkTaken` get it exactly as typed,
  // and only the request trims it.
  if (!typed.trim() || registration.get().isBusy || !canEditHub(record)) return
  const category = record.place?.category ?? null
  // On a category's tab the folder selected there counts, elsewhere the one chosen in the row,
  // where an empty string means no folder.
  const folderId = category ? selectedFolder(record) : record.registrationFolder
  await carryOut(hub, { typed, category, folderId })
}

/** A page that was loaded anew goes on with what the one before had begun, or the channel would lie in no folder. */
export function takeUpRegistration(hub: Hub): () => void {
  return whenChanged(
    hub.store,
    (record) => [canEditHub(record)],
    (isEditable) => {
      // `keptOrder` gives null while this page is at an order of its own, so it can't take up the
      // one it has just stored.
      const order = isEditable && !hub.registration.get().isBusy && keptOrder(hub)
      if (order) void carryOut(hub, order, true)
    },
  )
}

async function carryOut(hub: Hub, order: RegistrationOrder, isTakenUp = false): Promise<void> {
  const registration = hub.registration
  const { typed, category, folderId } = order
  // Read before the request, since the new channel will change the list. An empty list counts as
  // the first registration only once `known.channels` says that it has been read.
  const { known, channels, account } = hub.store.get()
  const place = category && { category, folderId }
  const isFirst = known.channels && channels.length === 0
  patchStore(registration, { isBusy: true, problem: null })
  try {
    const register = async () => {
      const { status, channel } = await hub.office.bridge.monitorAddChannel(typed.trim(), account.owner)
      const current = folderOf(hub.store.get().hub, channel.id)
      // The page before had come to its end, and only not heard of it.
      if (isTakenUp && current !== undefined && (!folderId || current === folderId)) return linkTaken(hub, typed)
      // An order taken up again may find its channel registered but in no folder, because the
      // earlier page got only halfway. That goes on as a new channel. If it lies in a folder other
      // than the ordered one, it is treated as known.
      if (status === 'already_exists' && !(isTakenUp && current === undefined)) {
        return takeKnownChannel(hub, channel, place, typed)
      }
      await takeNewChannel(hub, channel, order, isFirst)
      linkTaken(hub, typed)
    }
    // The stored order goes when the work ends, also by an error. Only an order cut off by the
    // page's end is left to take up; after a failure the user presses again.
    await whileKept(hub, order, () => whileRegistering(hub, register))
  } catch (error) {
    patchStore(registration, { problem: failureSentence(error, 'company') })
  } finally {
    // The question about moving isn't awaited, so the row is free again while it is still open.
    patchStore(registration, { isBusy: false })
  }
}

async function takeKnownChannel(
  hub: Hub,
  channel: MonitoredChannel,
  place: RegistrationPlace | null,
  typed: string,
): Promise<void> {
  const registration = hub.registration
  if (!place) return patchStore(registration, { problem: `이미 등록된 채널입니다: ${channel.title}` })
  const placement = await placeOnTab(hub, channel.id, place)
  if (placement.kind === 'other') {
    // The user may take their time, and register others meanwhile.
    void offerToMove(hub, channel, place, { typed, folder: placement.folder.name })
    return
  }
  // Thrown for `carryOut` to show; `linkTaken` hasn't run by then.
  if (placement.kind !== 'category') throw new Error('채널 폴더를 배정하지 못했습니다.')
  linkTaken(hub, typed)
  showToast({ kind: 'info', text: `「${channel.title}」는 이미 이 탭에 있어요.` })
}

async function offerToMove(
  hub: Hub,
  { id, title }: MonitoredChannel,
  place: RegistrationPlace,
  { typed, folder }: { readonly typed: string; readonly folder: string },
): Promise<void> {
  const registration = hub.registration
  const isWanted = await hub.office.confirm({
    title: `「${title}」는 이미 「${folder}」에 있어요`,
    description: `여기로 옮기면 「${folder}」에서는 사라져요. 지금은 한 채널이 한 곳에만 있을 수 있어요 — 양쪽에 두기는 준비 중이에요.`,
    confirmLabel: '여기로 옮기기',
    danger: false,
  })
  if (!isWanted) return
  // Nobody awaits this function, so a failed move has to be caught here; `carryOut` has long
  // returned.
  try {
    // With `false` the channel may leave the folder it lies in, which the user has just agreed to.
    const { kind } = await placeOnTab(hub, id, place, false)
    if (kind !== 'category') throw new Error('채널 폴더를 이동하지 못했습니다.')
    linkTaken(hub, typed)
    showToast({ kind: 'info', text: `「${title}」를 여기로 옮겼어요.` })
  } catch (error) {
    patchStore(registration, { problem: failureSentence(error, 'company') })
  }
}

async function takeNewChannel(
  hub: Hub,
  channel: MonitoredChannel,
  order: RegistrationOrder,
  isFirst: boolean,
): Promise<void> {
  const { store } = hub
  rememberUploads(hub, channel.id)
  const { channels } = store.get()
  // The list is read again after the request, and a channel already in it isn't added twice.
  if (!channels.some(({ id }) => id === channel.id)) patchStore(store, { channels: [...channels, channel] })
  const isPlaced = await putIntoFolder(hub, channel.id, order)
  // Counts even when the folder couldn't be stored, since the channel itself is registered.
  countRegistration(hub)
  void fetchUploads(hub, channel.id)
  if (isFirst) {
    showToast({ kind: 'info', text: '이제 새 영상을 알아서 담아둘게요. 버튼 안 눌러도 계속 확인해요.' })
  }
  if (!isPlaced) {
    const problem = '채널 등록은 완료됐지만 폴더 배치만 저장하지 못했습니다. 연결 후 채널을 원하는 폴더로 옮겨 주세요.'
    patchStore(hub.registration, { problem })
  }
}

/**
 * Turns a failure into `false` so that the registration still counts as done. With neither
 * category nor folder there is nothing to store, and the answer is `true`.
 */
async function putIntoFolder(hub: Hub, channelId: string, { category, folderId }: RegistrationOrder): Promise<boolean> {
  try {
    if (category) return (await placeOnTab(hub, channelId, { category, folderId })).kind === 'category'
    if (folderId) await hub.folders.change((state) => moveChannels(state, [channelId], folderId, null))
    return true
  } catch {
    // The channel is watched; the caller says what is still to be done.
    return false
  }
}

/** Into the selected folder when it is the category's, else into its home folder. Says where the channel is then. */
async function placeOnTab(
  hub: Hub,
  channelId: string,
  { category, folderId }: RegistrationPlace,
  preserveExisting = true,
): Promise<ChannelPlacement> {
  const newId = () => newFolderId(hub.office.now())
  const stored = await hub.folders.change((state) =>
    placeChannelInCategory(state, channelId, category, newId, {
      preserveExisting,
      // The names that stand for no folder match none.
      preferredFolderId: folderId,
      initialRules: takeAllCriteria,
    }),
  )
  // Judged by the state that `change` hands back, not by what was asked for, so callers notice a
  // channel that stayed elsewhere.
  return channelPlacement(stored, channelId, category)
}
