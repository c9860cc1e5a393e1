import { referenceBucket } from '../../../../common/archive/taxonomy.ts'
import type { ReferenceItemAction } from '../../../../common/monitor/hub-choices.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import type { ReferenceItem } from '../../../../common/references/reference-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account/account-resets.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { noteSaved, noteUnsaved } from '../../../kit/saving/unsaved-work.tsx'
import { isRefusedForGood } from '../../../kit/texts/error-text.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { referenceToHubItem } from '../items/hub-items.ts'
import { notePlace } from '../items/kept-rows.ts'
import { keepVideoNote } from '../items/video-notes.ts'
import { refusedForGoodText } from '../registration/channel-settings.ts'
import { type Hub, useHub } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { showItems } from '../state/hub-videos.ts'
import { keepUnsent, unsentTaken, unsentText } from '../state/unsent-texts.ts'

/** What the user does with references that are already saved. */

export const isFavorite = ({ favorites }: Pick<HubRecord, 'favorites'>, item: HubItem): boolean =>
  favorites[item.id] ?? item.fav

/** The star follows at once, and goes back when it can't be stored. */
export async function toggleFavorite({ store, office }: Hub, item: HubItem): Promise<void> {
  const next = !isFavorite(store.get(), item)
  const show = (isSet: boolean) => patchStore(store, { favorites: { ...store.get().favorites, [item.id]: isSet } })
  show(next)
  if (!item.ref) return
  try {
    await office.bridge.referenceFavoriteSet(item.ref.id, next)
  } catch {
    // Unless the user has pressed it again meanwhile.
    if (store.get().favorites[item.id] === next) show(!next)
  }
}

/** Why the last note could not be stored. */
export interface NoteProblem {
  readonly itemId: string
  readonly text: string
}

export function useSaveProblem(itemId: string): string | null {
  const problem = useStore(useHub().noteProblem)
  return problem?.itemId === itemId ? problem.text : null
}

/** Notes that were stored since their record was read. */
const storedNotes = new WeakMap<ReferenceItem, string>()
const storedNote = (ref: ReferenceItem): string => storedNotes.get(ref) ?? referenceToHubItem(ref).note

/** Shows what the user writes; it is stored when they are done. */
export function writeNote(hub: Hub, item: HubItem, note: string): void {
  if (item.ref) keepUnsent(notePlace(item.id), note, storedNote(item.ref))
  else keepVideoNote(item.id, note)
  hub.rows.showNote(item.id, note)
  showItems(hub)
}

/** It was written earlier, perhaps before the page was loaded anew, and the archive hasn't taken it yet. */
export const hasUnsavedNote = ({ id, ref }: HubItem): boolean =>
  ref !== undefined && unsentText(notePlace(id), storedNote(ref)) !== ''

/** Stores the note of a saved reference. Those on collected videos are kept as they are written. */
export async function saveReference(hub: Hub, itemId: string): Promise<void> {
  const { store, office } = hub
  const item = store.get().items.find(({ id }) => id === itemId)
  const unsavedKey = `reference-note ${itemId}`
  // Nothing is left to write beside a reference that has been removed meanwhile.
  if (!item?.ref) return noteSaved(unsavedKey)
  const { ref } = item
  const whose = accountScope()
  const comment = commentOf(item, ref)
  try {
    if (ref.origin === 'mine') {
      await office.bridge.referenceUserItemSave({
        video_id: ref.video_id,
        url: ref.url,
        title: ref.title,
        ref_date: ref.ref_date,
        country: ref.country,
        feature: ref.feature,
        score: ref.score,
        favorite: isFavorite(store.get(), item),
        bucket: ref.bucket || referenceBucket,
        yt_type: ref.yt_type,
        category: ref.category,
        subtype: ref.subtype,
        comment,
      })
    } else {
      const { yt_type, category, subtype, score } = ref
      await office.bridge.referenceOverlayUpsert(ref.id, { yt_type, category, subtype, score, comment })
    }
    storedNotes.set(ref, referenceToHubItem({ ...ref, comment }).note)
    unsentTaken(notePlace(itemId), item.note, storedNote(ref))
    noteSaved(unsavedKey)
    hub.noteProblem.set(null)
  } catch (error) {
    // The next account must neither hear of it nor store it as its own. What was typed waits for whoever wrote it.
    if (accountScope() !== whose) return
    const what = `「${item.title}」 메모`
    if (isRefusedForGood(error)) {
      const text = refusedForGoodText(what, error)
      hub.noteProblem.set({ itemId, text })
      noteSaved(unsavedKey)
      return showToast({ kind: 'error', text })
    }
    hub.noteProblem.set({ itemId, text: failureSentence(error, 'company') })
    noteUnsaved(unsavedKey, {
      what,
      advice: '인터넷 연결을 확인해 주세요.',
      retry: () => void saveReference(hub, itemId),
    })
  }
}

/** A reference without a comment shows what is particular about it: that is no comment of the user's. */
function commentOf({ note }: HubItem, ref: ReferenceItem): string | null {
  return note === referenceToHubItem(ref).note ? ref.comment : note.trim() || null
}

/** Hides or deletes a reference; fails with a sentence for the user. */
export async function removeReference(hub: Hub, item: HubItem, action: ReferenceItemAction): Promise<void> {
  const { store, office, rows } = hub
  if (!item.ref) return
  const { referenceDelete, referenceItemRemove } = office.bridge
  await (action === 'delete-base' ? referenceDelete : referenceItemRemove)(item.ref.id)
  rows.dropReference(item.ref.id)
  showItems(hub)
  if (store.get().openItemId === item.id) patchStore(store, { openItemId: null })
}
