/*
 * Keeps an archive of reference videos, made of shared items fixed in the code and items the user
 * saved, together with memos, categories and channel subscriptions. Everything the user does lives
 * in one remembered state. The shared items themselves are never altered: changes to them are
 * stored as overlays, removals as hidden ids, and both are applied when the list is built. Methods
 * that only read go straight to the state, while those that alter it are wrapped so that the state
 * is saved afterwards.
 */
import { createHash, randomUUID } from 'node:crypto'
import { type JsonRecord, listOf, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { RememberedState } from '../data-folder.ts'
import { invalidParams, type MethodTable } from '../work.ts'

interface Memo {
  readonly id: string
  readonly reference_id: string
  readonly text: string
  readonly created_at: string
}

interface ArchiveState {
  /** Saved by the user. */
  own: JsonRecord[]
  /** What the user changed of a shared item, by its id. */
  overlays: Record<string, JsonRecord>
  /**
   * Ids of shared items the user removed; they are left out when the list is built.
   */
  hidden: string[]
  memos: Memo[]
  /**
   * One entry for each pair of kind and value. Hidden pairs stay in the list and carry the flag.
   */
  taxonomy: { kind: string; value: string; hidden: boolean }[]
  channels: { channel_id: string; title: string; channel_url: string; avatar_url: string }[]
}

const archive = new RememberedState<ArchiveState>('references', () => ({
  own: [],
  overlays: {},
  hidden: [],
  memos: [],
  taxonomy: [],
  channels: [],
}))

/**
 * The common facts are spread beneath each item's own, so an item can override one of them by
 * naming it.
 */
const shared: readonly JsonRecord[] = [
  {
    id: 'base-1',
    video_id: 'tlwSampleA1',
    title: '삼십 초에 끝나는 반전',
    yt_type: '쇼츠',
    category: '바이럴쇼츠',
    score: '강추',
  },
  {
    id: 'base-2',
    video_id: 'tlwSampleB2',
    title: '이웃집 강아지의 하루',
    yt_type: '쇼츠',
    category: '바이럴쇼츠',
    score: '좋음',
  },
  {
    id: 'base-3',
    video_id: 'tlwSampleC3',
    title: '바다를 건넌 편지',
    yt_type: '롱폼',
    category: '해외감동사연',
    score: '참고',
  },
].map((item) => ({
  url: `https://video.example/watch?v=${item.video_id}`,
  bucket: '레퍼런스',
  country: '한국',
  subtype: null,
  feature: null,
  comment: null,
  ref_date: '2026-01-05',
  favorite: false,
  origin: 'base',
  created_by: 'TLW',
  created_at: '2026-01-05T00:00:00.000Z',
  updated_at: '2026-01-05T00:00:00.000Z',
  ...item,
}))

function items(): readonly JsonRecord[] {
  const { own, overlays, hidden } = archive.value
  const visible = shared.filter(({ id }) => !hidden.includes(String(id)))
  // The user's items come first, newest on top. The overlay is spread last and so wins over the
  // shared facts; where there is none, spreading undefined adds nothing.
  return [...own, ...visible.map((item) => ({ ...item, ...overlays[String(item.id)] }))]
}

/** An own item is known by its video: saving it again changes it. */
function saveOwn(value: unknown): 'inserted' | 'updated' {
  const item = recordOf(value)
  if (!trimmedText(item.url)) throw invalidParams('영상 주소가 비어 있어요.')
  const now = new Date().toISOString()
  const { own } = archive.value
  const at = own.findIndex(({ video_id }) => video_id === item.video_id)
  // When nothing was found the position is -1, which reads as undefined, so this value also tells
  // whether the item is new.
  const known = own[at]
  // A known item keeps its id, its creation time and any fields the new value does not name; only
  // a new one gets fresh facts.
  const facts = known ?? {
    id: randomUUID(),
    created_at: now,
    created_by: 'me',
    favorite: false,
    ref_date: now.slice(0, 10),
  }
  // Later entries win: the incoming item overrides the kept facts and the default score, while
  // origin and updated_at come last and cannot be set by the caller.
  const saved = { ...facts, score: '참고', ...item, origin: 'mine', updated_at: now }
  if (known) own[at] = saved
  else own.unshift(saved)
  return known ? 'updated' : 'inserted'
}

/**
 * Takes a batch item by item, and a failing one is noted with its position while the rest go on.
 * Three values, of which one is known and another new but without an address, give one inserted,
 * one skipped and one error.
 */
function saveMany(values: unknown) {
  const result = { inserted: 0, skipped: 0, errors: 0, failed: [] as JsonRecord[] }
  for (const [idx, value] of listOf(values).entries()) {
    const { video_id } = recordOf(value)
    try {
      // Known videos are skipped here and not updated, unlike in a single save. The list is read
      // afresh for each value, so a repeat within the same batch is skipped too.
      if (archive.value.own.some((item) => item.video_id === video_id)) result.skipped += 1
      else if (saveOwn(value) === 'inserted') result.inserted += 1
    } catch (error) {
      result.errors += 1
      result.failed.push({ idx, video_id: textOrNull(video_id) ?? '', error: String(error) })
    }
  }
  return result
}

/**
 * Patches an item of the user in place, or merges the patch into the overlay of that id. A second
 * patch keeps those fields of the first that it does not name.
 */
function change(id: unknown, patch: JsonRecord): void {
  const { own, overlays } = archive.value
  const at = own.findIndex((item) => item.id === id)
  if (at >= 0) own[at] = { ...own[at], ...patch }
  else overlays[String(id)] = { ...overlays[String(id)], ...patch }
}

function setTaxonomy(params: JsonRecord, hidden: boolean): void {
  const kind = trimmedText(params.kind)
  const value = trimmedText(params.value)
  // The old entry for the pair is taken out before the new one is added, so a pair appears once.
  // This also means that an upsert shows a hidden pair again.
  const others = archive.value.taxonomy.filter((entry) => entry.kind !== kind || entry.value !== value)
  archive.value.taxonomy = [...others, { kind, value, hidden }]
}

function addMemo(reference: unknown, text: unknown): void {
  const created_at = new Date().toISOString()
  archive.value.memos.push({ id: randomUUID(), reference_id: String(reference), text: trimmedText(text), created_at })
}

const memosOf = (id: unknown) => archive.value.memos.filter(({ reference_id }) => reference_id === id)

/**
 * An item of the user is really deleted, whereas a shared one can only be hidden, because it comes
 * from the code and would be back in the next list.
 */
function remove(params: JsonRecord): void {
  const { own, hidden } = archive.value
  if (own.some(({ id }) => id === params.id)) archive.value.own = own.filter(({ id }) => id !== params.id)
  else hidden.push(String(params.id))
}

function subscribe(params: JsonRecord) {
  const channel_url = trimmedText(params.url)
  // The id is computed from the address, so subscribing to the same address again gives the same
  // id and adds no second entry. Two letters and 22 hex digits make 24 characters.
  const channel_id = `UC${createHash('sha256').update(channel_url).digest('hex').slice(0, 22)}`
  const title = /@([^/?]+)/.exec(channel_url)?.[1] ?? '연습 채널'
  const { channels } = archive.value
  if (!channels.some((channel) => channel.channel_id === channel_id)) {
    channels.push({ channel_id, title, channel_url, avatar_url: '' })
  }
  return { channel_id, title, channel_url }
}

/** Writes the state after the change. */
const changing =
  <T>(work: (params: JsonRecord) => T) =>
  (params: JsonRecord) => {
    // If the work throws, the line that saves is not reached and the caller gets the error.
    const result = work(params)
    archive.save()
    return result
  }

export const referenceMethods: MethodTable = {
  'reference.list': items,
  'reference.list_v2': items,
  'reference.get_memos': (params) => memosOf(params.id),
  'reference.user_memo_list': (params) => memosOf(params.reference_id),
  'reference.taxonomy_list': () => archive.value.taxonomy,
  'reference.list_channel_subs': () => archive.value.channels,
  'reference.channel_fetch_avatar': () => ({ avatar_url: '' }),

  'reference.save': changing((params) => saveOwn(params.item)),
  'reference.user_item_save': changing((params) => saveOwn(params.item)),
  'reference.bulk_import': changing((params) => saveMany(params.items)),
  'reference.user_item_bulk': changing((params) => saveMany(params.items)),
  'reference.delete': changing(remove),
  'reference.item_remove': changing(remove),
  'reference.overlay_upsert': changing((params) => change(params.reference_id, recordOf(params.patch))),
  'reference.favorite_set': changing((params) => change(params.id, { favorite: params.favorite === true })),
  'reference.toggle_favorite': changing((params) => {
    // Read from the merged list, so a mark that sits in an overlay counts. An item without the
    // field counts as unmarked and becomes a favourite.
    const favorite = items().find(({ id }) => id === params.id)?.favorite !== true
    change(params.id, { favorite })
    return { favorite }
  }),
  'reference.append_memo': changing((params) => addMemo(params.id, params.text)),
  'reference.user_memo_append': changing((params) => addMemo(params.reference_id, params.text)),
  'reference.taxonomy_upsert': changing((params) => setTaxonomy(params, false)),
  'reference.taxonomy_hide': changing((params) => setTaxonomy(params, true)),
  'reference.subscribe_channel': changing(subscribe),
  'reference.unsubscribe_channel': changing((params) => {
    archive.value.channels = archive.value.channels.filter(({ channel_id }) => channel_id !== params.channel_id)
  }),
}
