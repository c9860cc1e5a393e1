/*
 * Builds a new project's manifest from the one unpacked out of a bundle, without touching the
 * disk. Kind, member and schema come from the judged head and the id is new, while much of the
 * rest is taken from a sanitized copy. Work that was still running is marked as ended, and the
 * sender's writing cost moves from the state into the origin. The finished manifest passes the
 * compatibility check once more before it is handed back.
 */
import { randomUUID } from 'node:crypto'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import { numberOrNull, wholeNumberOrNull } from '../../common/json-shape.ts'
import { kindSchema } from '../../common/projects/kind-versions.ts'
import { checkManifestCompat } from '../../common/projects/manifest-compat.ts'
import { type ProjectOrigin, sanitizeTitle } from '../../common/projects/project-manifest.ts'
import { memberKinds } from '../../common/staff/member-kinds.ts'
import type { SystemFacts } from '../platform/platform.ts'
import type { BundleHead } from './judge-bundle.ts'
import { sanitizeBundleManifest } from './manifest-copy.ts'

export interface ImportFacts {
  readonly head: BundleHead
  readonly system: Pick<SystemFacts, 'version' | 'packaged'>
  readonly bootId: string
  readonly isoNow: string
}

export type ImportedManifest = JsonRecord & { readonly projectId: string; readonly title: string }

/**
 * A new project's manifest, made of the one that came with the bundle. Null when that one contradicts the bundle's head,
 * by which the user and this application have judged it.
 */
export function buildImportedManifest(
  incoming: JsonRecord,
  { head, system, bootId, isoNow }: ImportFacts,
): ImportedManifest | null {
  const { kind, member, schema } = head
  const isSame = incoming.tlw === 'project' && incoming.kind === kind && incoming.schema === schema
  if (!isSame || memberKinds[member] !== kind) return null
  // Sanitized as for a 'report' even when the head's purpose is 'keep'; the text callback returns
  // its input unchanged.
  const copy = sanitizeBundleManifest(incoming, 'report', (text) => text)
  // Where no usable whole number is found, the schema stands in: with schema 3, a missing
  // minReader becomes 3.
  const version = (value: unknown) => wholeNumberOrNull(value, 1) ?? schema
  // The copy is spread first so that the fields after it win over copied ones of the same name.
  const manifest = {
    ...copy,
    format: version(copy.format),
    minReaderFormat: version(copy.minReaderFormat),
    minReader: version(copy.minReader),
    minWriter: version(copy.minWriter),
    kind,
    member,
    schema,
    projectId: randomUUID(),
    rev: 1,
    title: sanitizeTitle(incoming.title),
    stage: textOrNull(copy.stage) ?? 'created',
    status: copy.status === 'running' ? 'stopped' : (textOrNull(copy.status) ?? 'stopped'),
    createdAt: textOrNull(copy.createdAt) ?? isoNow,
    updatedAt: isoNow,
    createdBy: recordOf(copy.createdBy),
    lastWrittenBy: { app: system.version, packaged: system.packaged, bootId, schema: kindSchema(kind) },
    ledger: { writeJobId: null, runJobId: null },
    origin: originOf(head, recordOf(incoming.state).write, isoNow),
    state: endedWork(recordOf(copy.state)),
  }
  return checkManifestCompat(manifest).status === 'refused' ? null : manifest
}

/**
 * The write record comes from the incoming state, not from the result of endedWork, which sets usd
 * to null; this is where the sender's cost is kept.
 */
function originOf({ purpose, schema, bundleId, fromApp }: BundleHead, write: unknown, at: string): ProjectOrigin {
  const inheritedWrite = {
    usd: numberOrNull(recordOf(write).usd),
    at: textOrNull(recordOf(write).endedAt),
  }
  // One known value is enough: an end time without a cost still gives inheritedWrite, with usd
  // null. Spreading false adds nothing, so unknown parts are absent from the origin instead of
  // null.
  const hasInherited = inheritedWrite.usd !== null || inheritedWrite.at !== null
  return {
    type: 'imported',
    at,
    purpose,
    fromSchema: schema,
    ...(bundleId !== null && { bundleId }),
    ...(fromApp !== null && { fromApp }),
    ...(hasInherited && { inheritedWrite }),
  }
}

/** Nothing of the sender's work goes on here, and it cost this account nothing. */
function endedWork(state: JsonRecord): JsonRecord {
  const ended = (work: JsonRecord) => ({
    ...work,
    status: work.status === 'running' ? 'aborted' : work.status,
    bootId: null,
  })
  // A state without write or runs gets neither, and items in runs that aren't records are dropped.
  return {
    ...state,
    ...(isRecord(state.write) && { write: { ...ended(state.write), usd: null } }),
    ...(Array.isArray(state.runs) && { runs: listOf(state.runs).filter(isRecord).map(ended) }),
  }
}
