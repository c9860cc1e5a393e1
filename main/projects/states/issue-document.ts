/*
 * Rebuilds an untyped issue record field by field into a typed `IssueDocument`, without touching
 * the disk. `normalizeIssueDocument` first checks the frame and gives null for the whole record
 * when that fails; past this point a bad value costs only itself and becomes null, an empty value
 * or a dropped list item. The helpers below it take unknown values and return new objects, so the
 * input is never changed. Paths are checked here only as texts; whether a file exists is not
 * asked.
 */
import { createHash } from 'node:crypto'
import { isRecord, type JsonRecord, listOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import {
  exportPathFields,
  type IssueDocument,
  type IssueExportResult,
  type IssueExportStyle,
  type IssueState,
  issueStages,
  type SoundEffect,
  type WithPath,
} from '../../../common/projects/issue-state.ts'
import {
  countOf,
  cutText,
  cutTextOrNull,
  cutTexts,
  errorText,
  hasSegments,
  isDraft,
  recordIf,
  recordsOf,
  recordsOrNull,
  type Scrub,
} from './document-fields.ts'

/**
 * Without a scrubber error texts keep their wording, though `errorText` still cuts them to length.
 */
const asIs: Scrub = (text) => text

/** The issue screen's record in order, or null when it is none. */
export function normalizeIssueDocument(document: unknown, scrub: Scrub = asIs): IssueDocument | null {
  if (!isRecord(document) || document.kind !== 'issue' || !isRecord(document.state)) return null
  // Searching the known stages, not just testing for one, gives the value its narrow type; an
  // unknown stage comes out undefined and is refused below.
  const stage = issueStages.find((known) => known === document.stage)
  const { input, board, material, lastExport } = document.state
  if (!stage || !isRecord(input) || !isRecord(board) || !isRecord(material) || !isRecord(lastExport)) return null
  const { mode, tone } = input
  const targetSec = numberOrNull(input.targetSec)
  // These three inputs have no fallback: one unknown mode or tone, or a `targetSec` that is no
  // number, refuses the whole document and not just the field.
  if ((mode !== 'reference' && mode !== 'arlith') || (tone !== 'story' && tone !== 'news') || targetSec === null) {
    return null
  }
  // Named fields are picked one by one, so unknown keys of the state, its input and its board do
  // not get through. `cardShape` is computed from the card each time; a stored one is ignored.
  const state: IssueState = {
    input: { url: cutText(input.url, 4_000), addText: cutText(input.addText, 4_000), mode, tone, targetSec },
    board: {
      reference: recordIf(board.reference),
      card: recordIf(board.card),
      extract: recordIf(board.extract, hasSegments),
      compose: recordIf(board.compose, isDraft),
      cardShape: isRecord(board.card) ? cardShape(board.card) : null,
    },
    material: normalizeMaterial(material),
    lastExport: {
      result: normalizeExportResult(lastExport.result),
      style: normalizeExportStyle(lastExport.style),
      error: errorText(lastExport.error, scrub),
    },
  }
  return { kind: 'issue', stage, title: cutText(document.title, 2_000), state }
}

/**
 * A fingerprint of the card's top-level key names alone. Sorting makes key order irrelevant: `{ b:
 * 1, a: 2 }` and `{ a: 9, b: 0 }` both hash `["a","b"]`. Changed values or nested keys leave it as
 * it was.
 */
function cardShape(card: JsonRecord): string {
  return createHash('sha256')
    .update(JSON.stringify(Object.keys(card).sort()))
    .digest('hex')
    .slice(0, 16)
}

/**
 * `photos`, `clipPool` and `materials` are null when there is no list, which stays distinct from
 * an empty list; the other lists fall back to empty. `confirmed` needs a literal true, so 1 or
 * "true" count as not confirmed.
 */
function normalizeMaterial(material: JsonRecord): IssueState['material'] {
  return {
    confirmed: material.confirmed === true,
    script: recordIf(material.script, (script) => Array.isArray(script.lines)),
    photos: withPaths(material.photos, (path) => path !== ''),
    photoQuery: cutText(material.photoQuery, 2_000),
    photoOff: cutTexts(material.photoOff, 4_000).filter((path) => path !== ''),
    photoCands: recordsOf(material.photoCands, (photo) => typeof photo.image_url === 'string'),
    candPath: normalizeCandPath(material.candPath),
    clipPool: recordsOrNull(material.clipPool, (clip) => typeof clip.video_id === 'string'),
    clipOn: cutTexts(material.clipOn, 200),
    clipSplit: countOf(material.clipSplit),
    clipQueries: cutTexts(material.clipQueries),
    materials: withPaths(material.materials, () => true),
    warnPrepare: cutTexts(material.warnPrepare),
    warnPhotos: cutTexts(material.warnPhotos),
    warnClips: cutTexts(material.warnClips),
  }
}

/**
 * Items keep their other keys unchecked; only `path` must be a text that passes `isSound`. It is
 * kept at full length, since a shortened path would name another file.
 */
function withPaths(value: unknown, isSound: (path: string) => boolean): readonly WithPath<string>[] | null {
  if (!Array.isArray(value)) return null
  return listOf(value).flatMap((item) => {
    if (!isRecord(item)) return []
    const { path } = item
    return typeof path === 'string' && isSound(path) ? [{ ...item, path }] : []
  })
}

function normalizeCandPath(value: unknown): Readonly<Record<string, string>> {
  if (!isRecord(value)) return {}
  // Each callback returns a list of pairs because `flatMap` removes one level: `[[key, path]]`
  // adds one pair, `[]` none. Keys equal in their first 4,000 characters fall together, and the
  // last one wins.
  const paths = Object.entries(value).flatMap(([key, path]): [string, string][] =>
    typeof path === 'string' && path !== '' ? [[key.slice(0, 4_000), path]] : [],
  )
  return Object.fromEntries(paths)
}

/**
 * A result without a known target is dropped whole, since nothing else in it is read before that
 * check.
 */
function normalizeExportResult(value: unknown): IssueExportResult | null {
  if (!isRecord(value) || (value.target !== 'capcut' && value.target !== 'premiere')) return null
  const { target, installed, native_status, sfx_count } = value
  const paths = exportPathFields.map((field) => [field, value[field]] as const)
  const installError = cutText(value.install_error, 2_000)
  const nativeError = cutTextOrNull(value.native_error, 2_000)
  const effects = numberOrNull(sfx_count)
  // Optional fields are left out when unusable, not set to null: spreading false adds no key. The
  // tests differ on purpose of the value: `installed: false` stays because its type is tested, an
  // empty `install_error` goes, an empty `native_error` stays.
  return {
    target,
    duration_sec: numberOrNull(value.duration_sec) ?? 0,
    warnings: cutTexts(value.warnings),
    missing_lines: listOf(value.missing_lines).flatMap((line) => numberOrNull(line) ?? []),
    ...Object.fromEntries(paths.filter(([, path]) => typeof path === 'string' && path !== '')),
    ...(typeof installed === 'boolean' && { installed }),
    ...(installError !== '' && { install_error: installError }),
    ...(effects !== null && { sfx_count: effects }),
    ...((native_status === 'opened' || native_status === 'error') && { native_status }),
    ...(nativeError !== null && { native_error: nativeError }),
  }
}

/**
 * `sfx` is null when no list was stored and `[]` when the list held nothing usable, so the two can
 * be told apart later.
 */
function normalizeExportStyle(value: unknown): IssueExportStyle | null {
  if (!isRecord(value)) return null
  return {
    ttsProvider: cutTextOrNull(value.ttsProvider, 200),
    ttsVoice: cutTextOrNull(value.ttsVoice, 500),
    ttsSpeed: numberOrNull(value.ttsSpeed),
    sfx: Array.isArray(value.sfx) ? listOf(value.sfx).flatMap((effect) => normalizeSoundEffect(effect) ?? []) : null,
    hasLogo: value.hasLogo === true,
  }
}

/**
 * A sound is either built in or a file; when both are given, `builtin` wins and `file` is dropped.
 * A missing gain counts as 0, while a reference with neither gives null and the caller leaves the
 * sound out.
 */
function normalizeSoundEffect(value: unknown): SoundEffect | null {
  if (!isRecord(value) || !isRecord(value.ref)) return null
  const gainDb = numberOrNull(value.gainDb) ?? 0
  const { builtin, file } = value.ref
  if (typeof builtin === 'string' && builtin !== '') return { gainDb, ref: { builtin: builtin.slice(0, 200) } }
  return typeof file === 'string' && file !== '' ? { gainDb, ref: { file } } : null
}
