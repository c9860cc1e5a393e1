/*
 * Rebuilds a project's origin and its longform state from values of unknown shape, so that callers
 * get every required field with a usable type. The two exported functions each open one
 * DegradedNotes collector, hand it down through the helpers, and return what it gathered beside
 * the rebuilt value. Helpers read through that collector under a dotted path such as
 * state.write.usd, so a note names the very field it concerns. Apart from passing an invoice
 * record on as it is, they build new objects from known names, and unknown keys fall away.
 */
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type { DegradedNote } from '../../../common/projects/degraded-note.ts'
import {
  editorKinds,
  type LongformRun,
  type LongformRunResult,
  type LongformSource,
  type LongformState,
  type LongformWriteState,
  type PinnedSettings,
  runStatuses,
  runsKept,
  sourceOrigins,
  writeModes,
  writeStatuses,
} from '../../../common/projects/longform-state.ts'
import { isProjectFileName } from '../../../common/projects/project-files.ts'
import type { ProjectOrigin } from '../../../common/projects/project-manifest.ts'
import { DegradedNotes } from './degraded-notes.ts'

/**
 * A manifest may come from another version, another computer or a text editor. These give screens a project they can rely
 * on, field by field, and tell what had to be replaced on the way.
 */

export function normalizeProjectOrigin(value: unknown): {
  readonly origin: ProjectOrigin | null
  readonly degraded: readonly DegradedNote[]
} {
  // A project without an origin is an ordinary case: it gives null and leaves no note.
  if (value === undefined || value === null) return { origin: null, degraded: [] }
  const notes = new DegradedNotes()
  // Something is stored here but can't be read, so the project still counts as imported. An origin
  // of "x" gives type imported, an empty date, purpose report and one note, where null would claim
  // that there was no origin.
  if (!isRecord(value)) {
    notes.add('origin', 'bad_object')
    return { origin: { type: 'imported', at: '', purpose: 'report' }, degraded: notes.notes }
  }
  // An unknown type is noted here and becomes imported in the object below, while the other origin
  // fields are still read.
  const known = (['imported', 'adopted'] as const).find((type) => type === value.type)
  if (!known) notes.add('origin.type', 'unknown_enum')
  // Gives name and text pairs for the texts that are there. A null yields no pair, so
  // Object.fromEntries below leaves the key out altogether instead of storing null under it.
  const texts = (['bundleId', 'fromApp', 'originalFolder', 'copyOf'] as const).flatMap((name) => {
    const text = notes.textOrNull(value[name], `origin.${name}`, 512)
    return text === null ? [] : [[name, text] as const]
  })
  const fromSchema = notes.numberOrNull(value.fromSchema, 'origin.fromSchema')
  const inheritedWrite = inheritedWriteOf(value.inheritedWrite, notes)
  // Spreading false or undefined adds nothing, which keeps optional keys absent. A missing purpose
  // therefore stays missing, and only one that is present but unknown turns into report.
  // fromSchema is compared with null and not tested for truth, so a 0 is kept.
  const origin: ProjectOrigin = {
    type: known ?? 'imported',
    at: notes.text(value.at, 'origin.at'),
    ...(value.purpose !== undefined && {
      purpose: notes.choice(value.purpose, 'origin.purpose', ['keep', 'report'], 'report'),
    }),
    ...Object.fromEntries(texts),
    ...(fromSchema !== null && { fromSchema }),
    ...(inheritedWrite && { inheritedWrite }),
  }
  return { origin, degraded: notes.notes }
}

/**
 * Only undefined passes without a note here; a stored null counts as a bad object. Both return
 * undefined, and the caller then leaves the key out.
 */
function inheritedWriteOf(value: unknown, notes: DegradedNotes): ProjectOrigin['inheritedWrite'] {
  if (value === undefined) return undefined
  if (!isRecord(value)) {
    notes.add('origin.inheritedWrite', 'bad_object')
    return undefined
  }
  return {
    usd: notes.numberOrNull(value.usd, 'origin.inheritedWrite.usd'),
    at: notes.textOrNull(value.at, 'origin.inheritedWrite.at', 64),
  }
}

export function normalizeLongformState(value: unknown): {
  readonly state: LongformState
  readonly degraded: readonly DegradedNote[]
} {
  const notes = new DegradedNotes()
  // A state that is no object gets this one note and is then read as an empty record, so the parts
  // below are built in the same way and the caller still receives a complete state.
  if (!isRecord(value)) notes.add('state', 'bad_object')
  const state = isRecord(value) ? value : {}
  // Source and write are made records first because their helpers read fields straight away. Runs,
  // pinned and thumb go on as stored, since their helpers judge the raw value themselves.
  const source = notes.record(state.source, 'state.source')
  const write = notes.record(state.write, 'state.write')
  // Properties are evaluated in the order they are written, so degraded has to stay behind state:
  // the helpers add their notes while state is being built.
  return {
    state: {
      source: normalizeSource(source, notes),
      write: normalizeWrite(write, notes),
      runs: normalizeLongformRuns(state.runs, notes),
      pinned: normalizePinned(state.pinned, notes),
      thumb: normalizeThumb(state.thumb, notes),
    },
    degraded: notes.notes,
  }
}

function normalizeSource(source: JsonRecord, notes: DegradedNotes): LongformSource {
  const field = (name: string) => `state.source.${name}`
  return {
    url: notes.textOrNull(source.url, field('url'), 2_048),
    videoId: notes.textOrNull(source.videoId, field('videoId'), 64),
    origin: notes.choice(source.origin, field('origin'), sourceOrigins, 'unknown'),
    file: fileNameOf(source.file, field('file'), 'sourceFile', notes),
    sizeBytes: notes.numberOrNull(source.sizeBytes, field('sizeBytes')),
    durationSec: notes.numberOrNull(source.durationSec, field('durationSec')),
    height: notes.numberOrNull(source.height, field('height')),
    fingerprint: notes.textOrNull(source.fingerprint, field('fingerprint'), 128),
  }
}

function normalizeWrite(write: JsonRecord, notes: DegradedNotes): LongformWriteState {
  const field = (name: string) => `state.write.${name}`
  // Value and path come from the same name, so a note can't point at another field than the one
  // that was read.
  const text = (name: string, limit?: number) => notes.textOrNull(write[name], field(name), limit)
  const number = (name: string) => notes.numberOrNull(write[name], field(name))
  return {
    status: notes.status(write.status, field('status'), writeStatuses),
    mode: notes.choice(write.mode, field('mode'), writeModes, 'oneshot'),
    startedAt: text('startedAt'),
    endedAt: text('endedAt'),
    bootId: text('bootId', 128),
    filesAt: text('filesAt'),
    backupRev: number('backupRev'),
    usd: number('usd'),
    tokensIn: number('tokensIn'),
    tokensOut: number('tokensOut'),
    turns: number('turns'),
    model: text('model', 128),
    writeMs: number('writeMs'),
    names: normalizeNames(write.names, notes),
    summary: text('summary', 1_000),
    revisions: notes.number(write.revisions, field('revisions')),
  }
}

/**
 * Both names or neither: a record with only a channelName gives null and a note, because half a
 * pair would not fit the type. Empty texts are accepted.
 */
function normalizeNames(value: unknown, notes: DegradedNotes): LongformWriteState['names'] {
  if (value === undefined || value === null) return null
  if (isRecord(value)) {
    const { channelName, personaName } = value
    if (typeof channelName === 'string' && typeof personaName === 'string') return { channelName, personaName }
  }
  notes.add('state.write.names', 'bad_object')
  return null
}

function normalizePinned(value: unknown, notes: DegradedNotes): PinnedSettings | null {
  if (value === undefined || value === null) return null
  // The voice is what makes a pin: without a text for voiceId the speed, engine and editor beside
  // it are given up too. Any other field that doesn't fit is dealt with alone, and the pin stays.
  if (!isRecord(value) || typeof value.voiceId !== 'string') {
    notes.add('state.pinned', 'bad_object', true)
    return null
  }
  const field = (name: string) => `state.pinned.${name}`
  return {
    voiceId: value.voiceId,
    voiceProvider: notes.textOrNull(value.voiceProvider, field('voiceProvider'), 64),
    ttsSpeed: notes.numberOrNull(value.ttsSpeed, field('ttsSpeed')),
    ttsEngine: notes.textOrNull(value.ttsEngine, field('ttsEngine'), 128),
    editor: notes.choice(value.editor, field('editor'), editorKinds, 'capcut'),
    targetMinutes: notes.numberOrNull(value.targetMinutes, field('targetMinutes')),
  }
}

function normalizeThumb(value: unknown, notes: DegradedNotes): LongformState['thumb'] {
  // TypeScript carries this check over to the last line through the constant, which works only
  // while the parameter is never assigned anew. A missing thumb is not noted, but null or a saved
  // of "true" is, and both then count as not saved.
  const isSound = isRecord(value) && typeof value.saved === 'boolean'
  if (value !== undefined && !isSound) notes.add('state.thumb', 'bad_object')
  return { saved: isSound && value.saved === true }
}

function normalizeLongformRuns(value: unknown, notes: DegradedNotes): readonly LongformRun[] {
  // Every run is normalized before the list is cut, so notes may also name fields of runs that are
  // dropped afterwards.
  const runs = notes.list(value, 'state.runs', (run, field) => normalizeRun(run, field, notes))
  // The length must be looked at before the slice, which hides the surplus. The first runs in
  // stored order stay, with no sorting by date, and one note stands for however many are cut.
  if (runs.length > runsKept) notes.add('state.runs', 'too_many')
  return runs.slice(0, runsKept)
}

function normalizeRun(run: unknown, at: string, notes: DegradedNotes): LongformRun | null {
  if (!isRecord(run)) return null
  const { runId, startedAt, bootId } = run
  // A run can't do without its id and start, and null gives it up as a whole. The remaining fields
  // each have a replacement, so damage there doesn't cost the run.
  if (typeof runId !== 'string' || typeof startedAt !== 'string') return null
  const field = (name: string) => `${at}.${name}`
  // A missing or null bootId becomes an empty text without a note; a number, say, becomes the same
  // empty text but is noted.
  if (bootId !== undefined && bootId !== null && typeof bootId !== 'string') notes.add(field('bootId'), 'bad_type')
  return {
    runId,
    status: notes.status(run.status, field('status'), runStatuses),
    startedAt,
    endedAt: notes.textOrNull(run.endedAt, field('endedAt')),
    bootId: typeof bootId === 'string' ? bootId : '',
    draftName: notes.text(run.draftName, field('draftName'), 512),
    editor: notes.choice(run.editor, field('editor'), editorKinds, 'capcut'),
    voiceId: notes.text(run.voiceId, field('voiceId'), 256),
    voiceProvider: notes.textOrNull(run.voiceProvider, field('voiceProvider'), 64),
    ttsSpeed: notes.numberOrNull(run.ttsSpeed, field('ttsSpeed')),
    approvedNewChars: notes.numberOrNull(run.approvedNewChars, field('approvedNewChars')),
    result: normalizeRunResult(run.result, field('result'), notes),
    error: notes.textOrNull(run.error, field('error'), 2_000),
    durationMs: notes.numberOrNull(run.durationMs, field('durationMs')),
  }
}

function normalizeRunResult(value: unknown, at: string, notes: DegradedNotes): LongformRunResult | null {
  if (value === undefined || value === null) return null
  if (!isRecord(value)) {
    notes.add(at, 'bad_object')
    return null
  }
  const field = (name: string) => `${at}.${name}`
  // Answers with the accepted name or null, the form the list call below expects of its callback.
  const thumbnailName = (name: unknown) => isProjectFileName('thumbnail', name)
  // These three are worked out ahead of the object because each decides whether its key appears at
  // all. Their notes therefore come before those of the other result fields.
  const scriptUsd = notes.numberOrNull(value.scriptUsd, field('scriptUsd'))
  const source = runSourceOf(value.source, field('source'), notes)
  const invoice = invoiceOf(value.invoice, field('invoice'), notes)
  // The fields up to warnings are always set. Those behind them appear only if something usable
  // was stored, so a result without a lead or an invoice doesn't gain an empty one.
  return {
    thumbnails: notes.list(value.thumbnails, field('thumbnails'), thumbnailName, 'bad_path'),
    packagingRel: fileNameOf(value.packagingRel, field('packagingRel'), 'packaging', notes),
    draftName: notes.text(value.draftName, field('draftName'), 512),
    durationSec: notes.number(value.durationSec, field('durationSec')),
    blocks: notes.number(value.blocks, field('blocks')),
    subtitles: notes.number(value.subtitles, field('subtitles')),
    titles: notes.texts(value.titles, field('titles')),
    warnings: notes.texts(value.warnings, field('warnings')),
    ...(scriptUsd !== null && { scriptUsd }),
    ...(value.editor !== undefined && { editor: notes.choice(value.editor, field('editor'), editorKinds, 'capcut') }),
    ...(value.lead !== undefined && { lead: notes.texts(value.lead, field('lead')) }),
    ...(value.thumbTexts !== undefined && {
      thumbTexts: notes.list(value.thumbTexts, field('thumbTexts'), thumbTextOf),
    }),
    ...(source !== undefined && { source }),
    ...(invoice !== undefined && { invoice }),
  }
}

function thumbTextOf(value: unknown): { readonly top: string; readonly bottom: string } | null {
  if (!isRecord(value)) return null
  const { top, bottom } = value
  // Both lines must be texts, though either may be empty; one line alone gives up the pair.
  return typeof top === 'string' && typeof bottom === 'string' ? { top, bottom } : null
}

/** Undefined leaves the field out. */
function runSourceOf(value: unknown, field: string, notes: DegradedNotes): LongformRunResult['source'] {
  // Null is handed on as null, and the result then holds source: null; only undefined removes the
  // key.
  if (value === undefined || value === null) return value
  if (!isRecord(value)) {
    notes.add(field, 'bad_object')
    return undefined
  }
  const { channel, url } = value
  // A part of the wrong type is left out without a note: a channel of 5 beside a url of "u" gives
  // just the url.
  return { ...(typeof channel === 'string' && { channel }), ...(typeof url === 'string' && { url }) }
}

function invoiceOf(value: unknown, field: string, notes: DegradedNotes): JsonRecord | null | undefined {
  // The record goes on as the same object with its contents unchecked, so whoever reads an invoice
  // has to test its fields.
  if (value === undefined || value === null || isRecord(value)) return value
  notes.add(field, 'bad_object')
  return undefined
}

function fileNameOf(
  value: unknown,
  field: string,
  pattern: Parameters<typeof isProjectFileName>[0],
  notes: DegradedNotes,
): string | null {
  const name = isProjectFileName(pattern, value)
  // Only a value that was present and refused is noted; a missing or null name is no damage.
  if (name === null && value !== undefined && value !== null) notes.add(field, 'bad_path')
  return name
}
