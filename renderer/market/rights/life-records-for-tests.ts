import type { DeletionRecord } from '../../../common/monitor/life-records.ts'
import { buildRightsModel } from '../../../common/monitor/rights-model.ts'

export function lifeRecordForTests(videoId: string, fields: Partial<DeletionRecord> = {}): DeletionRecord {
  return {
    videoId,
    url: `https://example.org/${videoId}`,
    title: videoId,
    channelId: 'UC1',
    channelTitle: '가',
    thumbnailUrl: '',
    publishedAt: null,
    durationSec: 30,
    form: 'shorts',
    first: '2026-12-01',
    last: '2026-12-10',
    gone: null,
    returns: 0,
    episodes: [],
    work: null,
    viewCount: 5,
    ...fields,
  }
}

export const rightsModelForTests = (records: readonly DeletionRecord[]) =>
  buildRightsModel({
    lifeRecords: records,
    items: [],
    stats: new Map(),
    workOf: ({ creditWork }) => creditWork ?? '',
    ratioOf: () => 2,
    channelFolder: {},
    folders: [],
    rightsOff: new Set(),
    rightsFolder: 'all',
    hiddenKeywords: new Set(),
  })
