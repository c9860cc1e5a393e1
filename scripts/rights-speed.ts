import { type DeletionRecord, isoDay, isSameLifeFeed, type LifeFeed } from '../common/monitor/life-records.ts'
import { buildRightsModel, type RightsItem } from '../common/monitor/rights-model.ts'
import { firstKnownHashtag, workHashtagIndex } from '../common/monitor/work-names.ts'
import { buildWorkCalendar, calendarEntries } from '../renderer/rights/work-calendar.ts'

/** All in milliseconds. */
export interface RightsSpeed {
  /** From the records to everything that the desk draws, in a page that has just opened. */
  readonly tables: number
  /** What a look for new records costs when there are none. */
  readonly poll: number
}

const dayMs = 86_400_000
const words = [
  '촬영장에서',
  '갑자기',
  '회장님의',
  '비밀을',
  '주먹',
  '편의점',
  '냉장고',
  '강아지',
  '할머니의',
  '새벽',
  '버스에서',
]

function makeRecord(index: number, now: number): DeletionRecord {
  const [first, last] = [now - (30 + (index % 270)) * dayMs, now - (index % 9) * dayMs].map(isoDay)
  const gone = index % 6 === 0 ? isoDay(now) : null
  const span = { first: first ?? '', last: last ?? '', gone }
  return {
    ...span,
    videoId: `video${index}`,
    url: '',
    title: `${words[index % 11]} ${words[(index * 7) % 11]} ${index}편 #작품${index % 300} #shorts`,
    channelId: `channel${index % 200}`,
    channelTitle: `채널 ${index % 200}`,
    thumbnailUrl: '',
    publishedAt: new Date(now - (index % 300) * dayMs).toISOString(),
    durationSec: 30,
    form: 'shorts',
    returns: 0,
    episodes: [{ episode: 1, ...span }],
    work: index % 3 ? `작품${index % 300}` : null,
    viewCount: index * 100,
    external: true,
  }
}

/** How 10,000 life records become the tables and the calendar of the desk for takedowns. */
export function measureRights(): RightsSpeed {
  const now = Date.now()
  const makeFeed = (): LifeFeed => ({
    asOf: isoDay(now),
    records: Array.from({ length: 10_000 }, (_, index) => makeRecord(index, now)),
    feed: { got: 10_000, partial: false, failed: false, localFailed: false },
  })
  const feed = makeFeed()
  const next = makeFeed()
  const startedAt = performance.now()
  const works = workHashtagIndex(feed.records.flatMap(({ work }) => work ?? []))
  const workOf = ({ creditWork, title }: RightsItem) => creditWork || firstKnownHashtag(title, works)
  const { rows } = buildRightsModel({
    lifeRecords: feed.records,
    items: [],
    stats: new Map(),
    workOf,
    ratioOf: () => 1,
    channelFolder: {},
    folders: [],
    rightsOff: new Set(),
    rightsFolder: 'all',
    hiddenKeywords: new Set(),
  })
  buildWorkCalendar(calendarEntries(rows, workOf), now, 365)
  const tables = performance.now() - startedAt
  const askedAt = performance.now()
  if (!isSameLifeFeed(feed, next)) throw new Error('the same records were taken for new ones')
  return { tables, poll: performance.now() - askedAt }
}
