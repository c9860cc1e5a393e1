import type { MatchesView, MatchNews, MonitorMatch } from './monitor-records.ts'

/** What has to be said to somebody who knows the older list. Videos that stayed the same are the same objects. */
export function matchChanges(
  before: readonly MonitorMatch[],
  now: readonly MonitorMatch[],
): Pick<MatchNews, 'changed' | 'gone'> {
  if (before === now) return { changed: [], gone: [] }
  const known = new Map(before.map((match) => [match.videoId, match]))
  const changed = now.filter((match) => {
    const isKnown = known.get(match.videoId) === match
    known.delete(match.videoId)
    return !isKnown
  })
  return { changed, gone: [...known.keys()] }
}

/**
 * A screen's copy of the list of collected videos: read whole once, then kept up to date by news. Both may overtake each
 * other on their way, so each says which revision it is of.
 */
export class MatchCopy {
  #matches = new Map<string, MonitorMatch>()
  #revision: number | null = null
  /** News of a newer list than this one, which must be on its way. */
  #early: MatchNews[] = []

  /** Null until the list has been read. */
  get matches(): readonly MonitorMatch[] | null {
    return this.#revision === null ? null : [...this.#matches.values()]
  }

  takeList({ matches, revision }: Pick<MatchesView, 'matches' | 'revision'>): void {
    // News has brought the copy further already.
    if (this.#revision !== null && revision < this.#revision) return
    this.#matches = new Map(matches.map((match) => [match.videoId, match]))
    this.#revision = revision
    const early = this.#early
    this.#early = []
    for (const news of early) this.takeNews(news)
  }

  /** False when something is missing in between: the list has to be read anew. */
  takeNews(news: MatchNews): boolean {
    const { since, revision, changed, gone } = news
    if (this.#revision === null || since > this.#revision) {
      this.#early.push(news)
      return false
    }
    if (revision <= this.#revision) return true
    this.#revision = revision
    for (const id of gone) this.#matches.delete(id)
    const added = changed.filter(({ videoId }) => !this.#matches.has(videoId))
    for (const match of changed) if (this.#matches.has(match.videoId)) this.#matches.set(match.videoId, match)
    // The newest finds come first.
    if (added.length > 0)
      this.#matches = new Map([...added.map((match) => [match.videoId, match] as const), ...this.#matches])
    return true
  }

  /** The channel is no longer watched. */
  dropChannel(channelId: string): void {
    for (const match of this.#matches.values()) if (match.channelId === channelId) this.#matches.delete(match.videoId)
  }
}
