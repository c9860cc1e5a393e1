import type { MediaItem } from '../../../../common/production/found-materials.ts'
import { assignLinePictures, type MediaSearch } from '../../../production/media-match/line-pictures.ts'
import type { MediaMatchEntry } from '../../../production/media-match/media-match.ts'

const materialsPreviewCount = 12

/** What was found, in the order of the lines that it suits best; what suits none comes last. */
export function boardOrder(match: MediaSearch & Pick<MediaMatchEntry, 'cut'>): {
  readonly items: readonly MediaItem[]
  /** The first to be shown: everything that has a line or may get one, and some to choose from. */
  readonly shown: readonly MediaItem[]
} {
  const bestLines = new Map([...assignLinePictures(match)].map(([line, { id }]) => [id, line]))
  const placed = new Set([...match.cut.values()].map(({ id }) => id))
  const lineOf = ({ id }: MediaItem) => bestLines.get(id) ?? Number.MAX_SAFE_INTEGER
  const items = match.items.toSorted((one, other) => lineOf(one) - lineOf(other))
  const shown = items.filter(({ id }, index) => placed.has(id) || index < bestLines.size + materialsPreviewCount)
  return { items, shown }
}

export type MaterialSource = 'YouTube' | '뉴스' | '사진'

const newsPattern = /뉴스|news|일보|신문|연합|kbs|mbc|sbs|jtbc|ytn/i

export function materialSourceLabel({
  kind,
  source,
  domain,
}: Pick<MediaItem, 'kind' | 'source' | 'domain'>): MaterialSource {
  if (kind === 'video') return 'YouTube'
  return newsPattern.test(`${source} ${domain}`) ? '뉴스' : '사진'
}
