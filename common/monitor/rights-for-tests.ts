import type { DeletionRecord } from './life-records.ts'
import type { RightsInput } from './rights-model.ts'

/** A video that was seen for ten days and of which little else is known. */
export const lifeRecordForTests = (videoId: string, change: Partial<DeletionRecord> = {}): DeletionRecord => ({
  videoId,
  url: `https://www.youtube.com/watch?v=${videoId}`,
  title: '',
  channelId: '',
  channelTitle: '',
  thumbnailUrl: '',
  publishedAt: null,
  durationSec: 0,
  form: null,
  first: '2024-01-01',
  last: '2024-01-10',
  gone: null,
  returns: 0,
  episodes: [],
  work: null,
  viewCount: null,
  ...change,
})

/** Nothing but life records. */
export const rightsInputForTests = (
  lifeRecords: readonly DeletionRecord[],
  change: Partial<RightsInput> = {},
): RightsInput => ({
  lifeRecords,
  items: [],
  stats: new Map(),
  workOf: ({ creditWork }) => creditWork ?? '',
  ratioOf: () => 2,
  channelFolder: {},
  folders: [],
  rightsOff: new Set(),
  rightsFolder: 'all',
  hiddenKeywords: new Set(),
  ...change,
})
