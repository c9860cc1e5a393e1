import { isRecord } from '../json-fields.ts'
import { wholeNumberOrNull } from '../json-shape.ts'
import {
  type DeskMemberId,
  isKnownKind,
  memberKinds,
  normalizeMemberId,
  type ProjectKind,
} from '../staff/member-kinds.ts'
import { kindSchema } from './kind-versions.ts'

/** Version of the manifest file itself, and the newest one that this application reads. */
export const manifestFormat = 1

/** Format, schema and reader numbers above this are no versions but damage. */
const manifestCountMax = 1_000_000

export type CompatRefusal = 'corrupt' | 'newer_format' | 'unknown_kind' | 'member_gone' | 'newer_schema'

/**
 * newer_writer: only a newer application may change the project. newer_schema: it holds things that this application
 * does not know. migrate: it is older and is brought up to date. dev_build: a development build made it.
 */
export type CompatReason = 'newer_writer' | 'newer_schema' | 'migrate' | 'dev_build'

export type ProjectMode = 'edit' | 'view'

export type ManifestCompat = { readonly status: 'refused'; readonly reason: CompatRefusal } | UsableManifest

export interface UsableManifest {
  /** needs_confirm: the user is asked before the project opens. */
  readonly status: 'needs_confirm' | 'ok'
  readonly mode: ProjectMode
  readonly reasons: readonly CompatReason[]
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  /** The file's schema. */
  readonly schema: number
  /** This application's schema for the kind. */
  readonly mine: number
  /** The file's schema when it is older than this application's. */
  readonly migrateFrom: number | null
}

const projectIdPattern = /^[A-Za-z0-9-]{8,64}$/

export function isProjectId(value: unknown): value is string {
  return typeof value === 'string' && projectIdPattern.test(value)
}

/** May this application open, change or only show a project? Judges the manifest's frame, not what the desk keeps in it. */
export function checkManifestCompat(
  manifest: unknown,
  mySchema: (kind: ProjectKind) => number = kindSchema,
  readerFormat: number = manifestFormat,
): ManifestCompat {
  if (!isRecord(manifest) || manifest.tlw !== 'project') return refused('corrupt')
  const format = versionNumber(manifest.format)
  const minReaderFormat = versionNumber(manifest.minReaderFormat, format)
  if (format === null || minReaderFormat === null) return refused('corrupt')
  if (minReaderFormat > readerFormat) return refused('newer_format')

  const { kind } = manifest
  if (!isKnownKind(kind)) return refused('unknown_kind')
  const mine = mySchema(kind)
  const schema = versionNumber(manifest.schema)
  const minReader = versionNumber(manifest.minReader, schema)
  const minWriter = versionNumber(manifest.minWriter, schema)
  if (schema === null || minReader === null || minWriter === null) return refused('corrupt')
  if (!isProjectId(manifest.projectId)) return refused('corrupt')

  const member = normalizeMemberId(manifest.member)
  if (member === null) return refused(schema <= mine ? 'member_gone' : 'newer_schema')
  if (memberKinds[member] !== kind) return refused('corrupt')
  if (minReader > mine) return refused('newer_schema')

  const reasons: CompatReason[] = []
  if (mine < minWriter) reasons.push('newer_writer')
  else if (schema > mine) reasons.push('newer_schema')
  if (schema < mine) reasons.push('migrate')
  if (isRecord(manifest.createdBy) && manifest.createdBy.packaged === false) reasons.push('dev_build')
  return {
    status: reasons.some((reason) => reason !== 'migrate') ? 'needs_confirm' : 'ok',
    mode: mine < minWriter ? 'view' : 'edit',
    reasons,
    kind,
    member,
    schema,
    mine,
    migrateFrom: schema < mine ? schema : null,
  }
}

function refused(reason: CompatRefusal): ManifestCompat {
  return { status: 'refused', reason }
}

/** A sound version number, what stands for a missing one, or null for damage. */
function versionNumber(value: unknown, whenAbsent: number | null = null): number | null {
  if (value === undefined) return whenAbsent
  const version = wholeNumberOrNull(value, 1)
  return version !== null && version <= manifestCountMax ? version : null
}
