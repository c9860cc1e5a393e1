import { linkVideoId } from '../../../../common/archive/reference-link.ts'
import { isVideoId } from '../../../../common/projects/video-id.ts'
import type { ReferenceDraft } from '../../../../common/references/reference-records.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account/account-resets.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { keepText, type TextPlace, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { type Hub, useHub } from '../state/hub.ts'
import { refreshHubData } from '../state/hub-videos.ts'

/** Saves references by hand: one link, or all that a pasted chat holds. */
export interface AddForm {
  readonly mode: 'single' | 'bulk'
  readonly link: string
  readonly tags: readonly string[]
  readonly memo: string
  readonly pasted: string
  readonly isSaving: boolean
  readonly problem: string | null
}

const emptyForm: Omit<AddForm, 'mode'> = {
  link: '',
  tags: [],
  memo: '',
  pasted: '',
  isSaving: false,
  problem: null,
}

const mostTags = 2

const typedFields = ['link', 'memo', 'pasted'] as const
type TypedField = (typeof typedFields)[number]

const placeOf = (field: TypedField): TextPlace => ({ desk: 'tembry', field: `new-reference ${field}` })

/** With what was typed before the page was loaded. */
export function newAddForm(): Store<AddForm> {
  const typed = Object.fromEntries(typedFields.map((field) => [field, unfinishedText(placeOf(field))]))
  return createStore<AddForm>({ ...emptyForm, ...typed, mode: 'single' })
}

export const useAddForm = (): AddForm => useStore(useHub().addForm)

export function openAddDialog(hub: Hub): void {
  patchStore(hub.addForm, { problem: null })
  patchStore(hub.referenceLayers, { isAdding: true })
}

/** A press beside the dialog closes it too, so it finds everything again when it opens. */
export function closeAddDialog(hub: Hub): void {
  patchStore(hub.referenceLayers, { isAdding: false })
}

/** The user has thought better of it. */
export function emptyAddDialog(hub: Hub): void {
  for (const field of typedFields) keepText(placeOf(field), '')
  patchStore(hub.addForm, emptyForm)
  closeAddDialog(hub)
}

/** What was sent is in the archive. What stands on the other side of the dialog waits for its turn. */
function emptySent(hub: Hub, mode: AddForm['mode']): void {
  const waiting: readonly TypedField[] = mode === 'single' ? ['pasted'] : ['link', 'memo']
  for (const field of typedFields) if (!waiting.includes(field)) keepText(placeOf(field), '')
  const { link, memo, tags, pasted } = hub.addForm.get()
  patchStore(hub.addForm, { ...emptyForm, ...(mode === 'single' ? { pasted } : { link, memo, tags }) })
  closeAddDialog(hub)
}

export function typeInAddDialog(hub: Hub, field: TypedField, text: string): void {
  keepText(placeOf(field), text)
  patchStore(hub.addForm, { [field]: text })
}

export function addTag(hub: Hub, text: string): void {
  const form = hub.addForm
  const { tags } = form.get()
  const tag = text.trim()
  if (tag && !tags.includes(tag) && tags.length < mostTags) patchStore(form, { tags: [...tags, tag] })
}

export interface FoundLink {
  readonly videoId: string
  readonly url: string
}

const linkPattern = /https?:\/\/(?:www\.|m\.)?(?:youtube\.com|youtu\.be)\/[^\s<>"']+/g

/** Each video of a pasted chat once, by the link that came first. */
export function chatExportLinks(pasted: string): readonly FoundLink[] {
  const found = new Map<string, FoundLink>()
  for (const [url] of pasted.matchAll(linkPattern)) {
    const videoId = linkVideoId(url)
    if (videoId && !found.has(videoId)) found.set(videoId, { videoId, url })
  }
  return [...found.values()]
}

/** What the platform says of the video. Nothing of it is needed to save one. */
async function describe(
  { office }: Hub,
  { videoId, url }: FoundLink,
): Promise<Pick<ReferenceDraft, 'video_id' | 'url' | 'title' | 'yt_type'>> {
  const { searchYoutubeStatus, videoProbeForm } = office.bridge
  const [status, form] = await Promise.all([
    searchYoutubeStatus(url).catch(() => null),
    isVideoId(videoId) ? videoProbeForm(videoId).catch(() => null) : null,
  ])
  return {
    video_id: videoId,
    url,
    title: status?.title?.trim() || `유튜브 영상 ${videoId}`,
    ...(form && { yt_type: form === 'long' ? '롱폼' : '쇼츠' }),
  }
}

export async function saveReferenceLink(hub: Hub): Promise<void> {
  const { link, tags, memo } = hub.addForm.get()
  const url = link.trim()
  const videoId = linkVideoId(url)
  if (!videoId) return patchStore(hub.addForm, { problem: '유튜브 링크를 확인해 주세요.' })
  const [category, subtype = null] = tags
  const look = () => describe(hub, { videoId, url })
  await whileSaving(hub, 'single', look, async (described) => {
    await hub.office.bridge.referenceUserItemSave({
      ...described,
      ...(memo.trim() && { comment: memo.trim() }),
      ...(category !== undefined && { category, subtype }),
    })
    return null
  })
}

export async function saveReferenceLinks(hub: Hub): Promise<void> {
  const links = chatExportLinks(hub.addForm.get().pasted)
  if (links.length === 0) return patchStore(hub.addForm, { problem: '담을 유튜브 링크를 찾지 못했어요.' })
  const look = () => Promise.all(links.map((link) => describe(hub, link)))
  await whileSaving(hub, 'bulk', look, async (drafts) => {
    const { inserted, errors, failed } = await hub.office.bridge.referenceUserItemBulk(drafts)
    if (errors === 0) return null
    const ids = failed.map(({ video_id }) => video_id || '(id 없음)').join(', ')
    return `${inserted}개 담음 · 실패 ${errors} — ${ids}`
  })
}

/** The fields wait meanwhile, also when the dialog is closed. What went wrong stands in them, and in a notice then. */
async function whileSaving<Described>(
  hub: Hub,
  mode: AddForm['mode'],
  look: () => Promise<Described>,
  save: (described: Described) => Promise<string | null>,
): Promise<void> {
  const form = hub.addForm
  if (form.get().isSaving) return
  const whose = accountScope()
  const finish = (problem: string | null) => {
    // The next account has fields of its own, and has asked for nothing.
    if (accountScope() !== whose) return
    if (problem === null) return emptySent(hub, mode)
    patchStore(form, { isSaving: false, problem })
    if (!hub.referenceLayers.get().isAdding) showToast({ kind: 'error', text: `영상을 담지 못했어요 — ${problem}` })
  }
  patchStore(form, { isSaving: true, problem: null })
  try {
    const described = await look()
    // It would be saved in the archive of whoever is signed in by now. What was typed waits for its own account.
    if (accountScope() !== whose) return
    finish(await save(described))
    await refreshHubData(hub, { inBackground: true })
  } catch (error) {
    finish(failureSentence(error, 'company'))
  }
}
