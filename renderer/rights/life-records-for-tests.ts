/*
 * Builds deletion records and rights models for tests by filling in defaults over the shared test
 * helpers; fields passed by a test win, because they are spread last.
 */
import type { DeletionRecord } from '../../common/monitor/life-records.ts'
import * as rights from '../../common/monitor/rights-for-tests.ts'
import { buildRightsModel } from '../../common/monitor/rights-model.ts'

/** A short of a known channel, as the tables list it. */
export const lifeRecordForTests = (videoId: string, fields: Partial<DeletionRecord> = {}): DeletionRecord =>
  rights.lifeRecordForTests(videoId, {
    url: `https://example.org/${videoId}`,
    title: videoId,
    channelId: 'UC1',
    channelTitle: '가',
    durationSec: 30,
    form: 'shorts',
    first: '2026-12-01',
    last: '2026-12-10',
    viewCount: 5,
    ...fields,
  })

/**
 * Runs the real model builder, so tests see figures derived from their records.
 */
export const rightsModelForTests = (records: readonly DeletionRecord[]) =>
  buildRightsModel(rights.rightsInputForTests(records))
