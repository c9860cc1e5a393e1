import { type FoundMaterials, type MediaItem, readMediaItem } from '../../../common/production/found-materials.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { MerritBoard } from '../../../common/projects/remake-state.ts'
import { createStore } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'
import { useStore } from '../../kit/use-store.ts'
import { notifyDraftListeners } from '../draft/production-stores.ts'
import {
  assignLinePictures,
  carryLineQueries,
  type LineMedia,
  type MediaSearch,
  mapLineQueries,
  pickLineForPicture,
} from './line-pictures.ts'

/**
 * Pictures and clips that the subtitle-shorts desk lays over the lines of its script, for each reference. The record is
 * replaced by each change.
 */
export interface MediaMatchEntry extends MediaSearch {
  /** restored: a reopened project without any, which waits for the user. */
  readonly status: 'idle' | 'running' | 'done' | 'error' | 'restored'
  readonly startedAt: number | null
  /** What the search said last, as long as it runs. */
  readonly news: SearchNews | null
  readonly error: string | null
  /** The script's lines as the search and the placement know them. */
  readonly basis: readonly string[]
  readonly warnings: readonly string[]
  readonly cut: LineMedia
}

const neverSearched: MediaMatchEntry = {
  status: 'idle',
  startedAt: null,
  news: null,
  error: null,
  items: [],
  queries: [],
  lineQueries: [],
  basis: [],
  warnings: [],
  cut: new Map(),
}

export interface SearchNews {
  readonly percent: number
  readonly detail: string
}

const maxSpareImages = 12

const mediaMatchStore = new WeakMap<ReferenceExtract, MediaMatchEntry>()
const mediaMatchRunning = new Set<ReferenceExtract>()
/** Counts the changes of all records, which can't be listed. */
const changes = createStore(0)

registerAccountReset('media-match', () => {
  // No answer of theirs comes here any more: the account finds its orders again when it is back.
  mediaMatchRunning.clear()
  changes.update((count) => count + 1)
})

const mediaMatchEntry = (extract: ReferenceExtract) => mediaMatchStore.get(extract) ?? neverSearched

/** Null as long as nothing was ever looked for. */
export function peekMediaMatch(extract: ReferenceExtract): MediaMatchEntry | null {
  return mediaMatchStore.get(extract) ?? null
}

export function useMediaMatch(extract: ReferenceExtract | null): MediaMatchEntry {
  useStore(changes)
  return extract ? mediaMatchEntry(extract) : neverSearched
}

export function useAnyMediaMatchRunning(): boolean {
  useStore(changes)
  return mediaMatchRunning.size > 0
}

/** Also tells those who keep the reference's script, for its pictures are part of that. */
function change(extract: ReferenceExtract, patch: Partial<MediaMatchEntry>): void {
  show(extract, patch)
  notifyDraftListeners(extract)
}

function show(extract: ReferenceExtract, patch: Partial<MediaMatchEntry>): void {
  const match = { ...mediaMatchEntry(extract), ...patch }
  mediaMatchStore.set(extract, match)
  if (match.status === 'running') mediaMatchRunning.add(extract)
  else mediaMatchRunning.delete(extract)
  changes.update((count) => count + 1)
}

export function startMediaMatch(extract: ReferenceExtract, now: number): void {
  change(extract, { status: 'running', startedAt: now, news: null, error: null })
}

export function noteMediaSearch(extract: ReferenceExtract, news: SearchNews): void {
  if (mediaMatchEntry(extract).status === 'running') show(extract, { news })
}

export function completeMediaMatch(
  extract: ReferenceExtract,
  { items, queries, line_queries, warnings }: FoundMaterials,
  lines: readonly string[],
): void {
  const search = { items, queries, lineQueries: mapLineQueries(lines, line_queries) }
  change(extract, { status: 'done', ...search, warnings, basis: lines, cut: assignLinePictures(search) })
}

/** What was found before stays. */
export function failMediaMatch(extract: ReferenceExtract, error: string): void {
  change(extract, { status: 'error', error })
}

/** The user goes on without pictures. */
export function setMediaBasis(extract: ReferenceExtract, lines: readonly string[]): void {
  change(extract, { status: 'done', error: null, basis: lines, cut: new Map() })
}

export function removeLineMedia(extract: ReferenceExtract, line: number): void {
  const { cut } = mediaMatchEntry(extract)
  change(extract, { cut: new Map([...cut].filter(([other]) => other !== line)) })
}

/** Returns the line that shows the item now; null when no line is free for it. */
export function placeMediaItem(extract: ReferenceExtract, item: MediaItem, lineCount: number): number | null {
  const match = mediaMatchEntry(extract)
  const line = pickLineForPicture(item, match, lineCount)
  if (line !== null) change(extract, { cut: new Map([...match.cut, [line, item]]) })
  return line
}

/** Lays what was found over the edited script. */
export function remapLineQueries(extract: ReferenceExtract, lines: readonly string[]): void {
  const match = mediaMatchEntry(extract)
  const lineQueries = carryLineQueries(match.basis, match.lineQueries, lines)
  change(extract, { lineQueries, basis: lines, cut: assignLinePictures({ ...match, lineQueries }) })
}

/** The script has changed since its pictures were laid. */
export function isBasisStale(
  { items, basis }: Pick<MediaMatchEntry, 'items' | 'basis'>,
  lines: readonly string[],
): boolean {
  if (items.length === 0 || basis.length === 0) return false
  return basis.length !== lines.length || basis.some((line, index) => line !== lines[index])
}

/** The pictures on the lines, as an export takes them. */
export function mediaCutList(extract: ReferenceExtract) {
  return inOrder(mediaMatchEntry(extract)).map(([index, item]) => {
    const { kind, url, id, title, path, video_id, channel, duration } = item
    const known = Object.entries({ path, video_id, channel, duration }).filter(([, value]) => value)
    return { index, kind, url, id, title, ...Object.fromEntries(known) }
  })
}

/** Pictures that no line shows, for whoever edits the draft. */
export function spareImages(extract: ReferenceExtract, atMost = maxSpareImages) {
  const { items, cut } = mediaMatchEntry(extract)
  const used = new Set([...cut.values()].map(({ id }) => id))
  return items
    .filter(({ kind, url, id }) => kind === 'image' && url && !used.has(id))
    .slice(0, Math.max(0, atMost))
    .map(({ kind, url, id, title }) => ({ kind, url, id, title }))
}

const inOrder = ({ cut }: Pick<MediaMatchEntry, 'cut'>) => [...cut].toSorted(([one], [other]) => one - other)

/** The record as the project keeps it. */
export function mediaMatchBoard(extract: ReferenceExtract): MerritBoard | null {
  const match = peekMediaMatch(extract)
  if (!match) return null
  const { status, items, queries, warnings, lineQueries, basis } = match
  return {
    status: status === 'restored' ? 'idle' : status,
    items,
    queries,
    warnings,
    cut: inOrder(match),
    ...(lineQueries.length > 0 && { lineQueries }),
    ...(basis.length > 0 && { basis }),
  }
}

/** A production that makes itself goes on where a reopened project would wait for the user. */
export function searchUnasked(extract: ReferenceExtract): void {
  if (mediaMatchEntry(extract).status === 'restored') change(extract, { status: 'idle' })
}

/** Brings back what the project kept. A search never starts by itself on a reopened project. */
export function restoreMediaMatch(extract: ReferenceExtract, board: MerritBoard | null): void {
  const items = (board?.items ?? []).map(readMediaItem)
  change(extract, {
    ...neverSearched,
    status: items.length > 0 ? 'done' : 'restored',
    items,
    queries: board?.queries ?? [],
    warnings: board?.warnings ?? [],
    lineQueries: board?.lineQueries ?? [],
    basis: board?.basis ?? [],
    cut: new Map((board?.cut ?? []).map(([line, item]) => [line, readMediaItem(item)])),
  })
}
