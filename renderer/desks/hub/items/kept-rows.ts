import { keepSameList } from '../../../../common/derived.ts'
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { MatchCopy } from '../../../../common/monitor/match-copy.ts'
import type { MonitorMatch } from '../../../../common/monitor/monitor-records.ts'
import type { ReferenceItem } from '../../../../common/references/reference-records.ts'
import type { TextPlace } from '../../../kit/saving/unfinished-texts.ts'
import { unsentText } from '../state/unsent-texts.ts'
import { daysOld, matchToHubItem, referenceToHubItem } from './hub-items.ts'
import { videoNote } from './video-notes.ts'

interface KeptRow<Source> {
  readonly source: Source
  readonly item: HubItem
}

/** With its age in days. */
type KeptMatch = KeptRow<MonitorMatch> & { readonly days: number }

/** Where the note of a saved reference is kept until the archive has it. */
export const notePlace = (referenceId: string): TextPlace => ({ desk: 'tembry', field: `note ${referenceId}` })

const withUnsavedNote = (item: HubItem): HubItem => ({
  ...item,
  note: unsentText(notePlace(item.id), item.note) || item.note,
})

/** What a row shows of a collected video. */
const shownOfMatch = [
  'viewCount',
  'status',
  'title',
  'publishedAt',
  'form',
  'durationSec',
  'channelId',
  'channelTitle',
  'thumbnailUrl',
  'url',
  'creditWork',
] as const satisfies readonly (keyof MonitorMatch)[]

/**
 * A refresh brings all records anew. Here a row stays the same object until the record says something else or the
 * row's age does, so that lists, groups and cards see at a glance that there is nothing to draw.
 */
export class KeptRows {
  /** What the monitor has collected. */
  readonly matches = new MatchCopy()
  #references: readonly ReferenceItem[] = []
  #collected = new Map<string, KeptMatch>()
  #saved = new Map<string, KeptRow<ReferenceItem>>()
  /** Videos filed as long that turned out to be shorts, until the monitor knows it too. */
  readonly #shorts = new Set<string>()
  #items: readonly HubItem[] = []

  takeReferences(references: readonly ReferenceItem[]): void {
    this.#references = references
  }

  /** The references, then the collected videos, as they read now: some have grown a day older. */
  items(now: number): readonly HubItem[] {
    this.#saved = new Map(this.#references.map((reference) => [reference.id, this.#savedRow(reference)]))
    this.#collected = new Map(
      (this.matches.matches ?? []).map((match) => [match.videoId, this.#collectedRow(match, now)]),
    )
    const rows = [...this.#saved.values(), ...this.#collected.values()]
    this.#items = keepSameList(
      rows.map(({ item }) => item),
      this.#items,
    )
    return this.#items
  }

  dropReference(referenceId: string): void {
    this.#references = this.#references.filter(({ id }) => id !== referenceId)
  }

  /** Shows what the user writes beside a video, until its record says something else. */
  showNote(itemId: string, note: string): void {
    const saved = this.#saved.get(itemId)
    if (saved) this.#saved.set(itemId, { ...saved, item: { ...saved.item, note } })
    const collected = this.#collected.get(itemId)
    if (collected) this.#collected.set(itemId, { ...collected, item: { ...collected.item, note } })
  }

  /** Shows these videos as shorts, or as what the monitor says of them. */
  showAsShorts(videoIds: readonly string[], areShorts: boolean): void {
    for (const id of videoIds) {
      if (areShorts) this.#shorts.add(id)
      else this.#shorts.delete(id)
      this.#collected.delete(id)
    }
  }

  #savedRow(reference: ReferenceItem): KeptRow<ReferenceItem> {
    const known = this.#saved.get(reference.id)
    return known && sameJson(known.source, reference)
      ? known
      : { source: reference, item: withUnsavedNote(referenceToHubItem(reference)) }
  }

  #collectedRow(match: MonitorMatch, now: number): KeptMatch {
    const days = daysOld(match.publishedAt, now)
    const known = this.#collected.get(match.videoId)
    const isSame = known?.source === match || shownOfMatch.every((name) => known?.source[name] === match[name])
    if (known?.days === days && isSame) return known
    const item = { ...matchToHubItem(match, now), note: videoNote(match.videoId) }
    return { source: match, days, item: this.#shorts.has(match.videoId) ? { ...item, form: 'shorts' } : item }
  }
}
