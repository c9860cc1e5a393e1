import { describe, expect, it } from 'vitest'
import type { LogEntry } from '../../../common/app/log-entry.ts'
import { utcOffset } from '../../../common/local-time-stamps.ts'
import { debugLogLine, filterEntries } from './log-text.ts'

const entries: readonly LogEntry[] = [
  {
    seq: 1,
    ts: Date.UTC(2025, 0, 2, 3, 4, 5, 6),
    level: 'info',
    source: 'py-rpc',
    message: 'started',
    data: { Job: 7 },
  },
  { seq: 2, ts: 0, level: 'warn', source: 'constructor', message: 'slow' },
  { seq: 3, ts: 0, level: 'error', source: 'main', message: 'broken', data: 'why' },
]
const seqs = (found: readonly LogEntry[]) => found.map(({ seq }) => seq)

describe('filterEntries', () => {
  it('filters by level and by every text a row stands for', () => {
    expect(seqs(filterEntries(entries, 'warn+', ''))).toEqual([2, 3])
    expect(seqs(filterEntries(entries, 'error', 'slow'))).toEqual([])
    expect(seqs(filterEntries(entries, 'all', ' "job" '))).toEqual([1])
    expect(seqs(filterEntries(entries, 'all', 'PY.RPC started'))).toEqual([1])
  })
})

describe('debugLogLine', () => {
  it('carries the local time with its offset, the short source and the data', () => {
    expect(entries.map(debugLogLine)).toEqual([
      '2025-01-02T12:04:05.006+09:00 [info] py.rpc started {"Job":7}',
      '1970-01-01T09:00:00.000+09:00 [warn] constructor slow',
      '1970-01-01T09:00:00.000+09:00 [error] main broken why',
    ])
    expect([utcOffset(-210), utcOffset(0), utcOffset(345)]).toEqual(['-03:30', '+00:00', '+05:45'])
  })
})
