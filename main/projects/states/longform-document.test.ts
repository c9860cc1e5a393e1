/*
 * Checks that longform states and project origins are read without ever being refused outright:
 * each bad value is replaced or dropped, and a note names its field and fault. The tests therefore
 * look at two things together, the usable value that comes back and the `degraded` list beside it.
 * They work on plain objects alone and touch no files.
 */
import { expect, it } from 'vitest'
import { defaultLongformState } from '../../../common/projects/longform-state.ts'
import { normalizeLongformState, normalizeProjectOrigin } from './longform-document.ts'

/**
 * Turns each note into one line such as `state.runs too_many`. `userData` is left out and has to
 * be checked separately.
 */
const notesOf = ({ degraded }: { readonly degraded: readonly { readonly field: string; readonly note: string }[] }) =>
  degraded.map(({ field, note }) => `${field} ${note}`)

it('takes a sound state as it is', () => {
  const run = { runId: 'a', startedAt: 'then', status: 'ok', result: { thumbnails: ['thumbnail_2.png'], lead: ['x'] } }
  const state = { ...defaultLongformState(), runs: [run] }
  const read = normalizeLongformState(state)
  expect(read).toMatchObject({ state, degraded: [] })
})

it('makes something usable of anything', () => {
  // A list is no record, so the state is noted once and then read as if empty. Of the missing
  // fields only the status adds a note, as nothing can stand in for it.
  expect(notesOf(normalizeLongformState([]))).toEqual(['state bad_object', 'state.write.status unknown_status'])
  // Eight entries: the number at index 0 is a bad element, then come `r0` to `r6`. Five sound runs
  // are kept, so `r5` and `r6` cause the `too_many` note.
  const runs = [1, ...Array.from({ length: 7 }, (_, at) => ({ runId: `r${at}`, startedAt: '', status: 'ok' }))]
  const read = normalizeLongformState({
    write: { status: 'ok', usd: -1, names: {}, summary: 'x'.repeat(1_001) },
    source: { file: '../secret.mp4', origin: 'moon' },
    runs,
    pinned: { voiceId: 5 },
    thumb: {},
  })
  expect(read.state.runs.map(({ runId }) => runId)).toEqual(['r0', 'r1', 'r2', 'r3', 'r4'])
  // Sorted on both sides, so the order in which fields are read does not matter here.
  expect(notesOf(read).sort()).toEqual([
    'state.pinned bad_object',
    'state.runs too_many',
    'state.runs[0] bad_element',
    'state.source.file bad_path',
    'state.source.origin unknown_enum',
    'state.thumb bad_object',
    'state.write.names bad_object',
    'state.write.summary bad_string',
    'state.write.usd bad_number',
  ])
  // The list must match in length, so `pinned` is the single fault marked as the user's own data.
  expect(read.degraded.filter(({ userData }) => userData)).toMatchObject([{ field: 'state.pinned' }])
})

it('keeps files of a run inside the project', () => {
  // One absolute path and one that climbs out of the folder are refused, each on its own: the good
  // thumbnail beside the bad one stays. A null `source` is allowed and gives no note.
  const result = { thumbnails: ['thumbnail.png', '/etc/passwd'], packagingRel: '../packaging.json', source: null }
  const read = normalizeLongformState({
    write: { status: 'ok' },
    runs: [{ runId: '', startedAt: '', status: 'ok', result }],
  })
  expect(read.state.runs[0]?.result).toMatchObject({ thumbnails: ['thumbnail.png'], packagingRel: null, source: null })
  expect(notesOf(read)).toEqual([
    'state.runs[0].result.thumbnails[1] bad_path',
    'state.runs[0].result.packagingRel bad_path',
  ])
})

it('reads where a project came from', () => {
  // A missing origin stays null without a note, whereas a present but unreadable one becomes an
  // import with default values.
  expect(normalizeProjectOrigin(undefined)).toEqual({ origin: null, degraded: [] })
  expect(normalizeProjectOrigin('x').origin).toEqual({ type: 'imported', at: '', purpose: 'report' })
  // The unknown type falls back to `imported`, and `copyOf` is left out with a note. The missing
  // `at` inside `inheritedWrite` becomes null without one.
  const read = normalizeProjectOrigin({
    type: 'found',
    at: 'then',
    bundleId: 'b',
    copyOf: 5,
    inheritedWrite: { usd: 1 },
  })
  expect(read.origin).toEqual({ type: 'imported', at: 'then', bundleId: 'b', inheritedWrite: { usd: 1, at: null } })
  expect(notesOf(read)).toEqual(['origin.type unknown_enum', 'origin.copyOf bad_string'])
})
