import { basename } from 'node:path'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { stampedName } from '../../../common/local-time-stamps.ts'
import { type DeskMemberId, memberKinds, normalizeMemberId } from '../../../common/staff/member-kinds.ts'

/**
 * A remake's folder is named by its member and the time it began. The same name is the runner's job id, by which the
 * screens find what the runner made.
 */
const stampForm = String.raw`\d{4}-\d{2}-\d{2}_\d{2}-\d{2}-\d{2}`
const jobIdMax = 64

/** The member when it makes remakes, else null. */
export function remakeMemberOf(value: unknown): DeskMemberId | null {
  const member = normalizeMemberId(value)
  return member !== null && memberKinds[member] === 'remake' ? member : null
}

export function isRunJobId(member: DeskMemberId, value: unknown): value is string {
  return matches(`${member}_${stampForm}`, value)
}

/** The folder of a job may carry a number when the name was taken. */
function isRunJobFolderName(member: DeskMemberId, value: unknown): value is string {
  return matches(`${member}_${stampForm}(?:_\\d{1,2})?`, value)
}

export function runJobIdFor(member: DeskMemberId, jobId: unknown, now: Date): string {
  return isRunJobId(member, jobId) ? jobId : stampedName(member, now)
}

/** The job id of a project on the disk, from its ledger or else its folder's name. */
function remakeRunJobIdOf(manifest: unknown, folder: string): string | null {
  if (!isRecord(manifest)) return null
  const member = remakeMemberOf(manifest.member)
  if (member === null) return null
  const candidates = [recordOf(manifest.ledger).runJobId, basename(folder)]
  return candidates.find((name) => isRunJobFolderName(member, name)) ?? null
}

/** The manifest as a remake screen needs it: with the job id that is good for this folder. */
export function withRemakeRunJobId(manifest: JsonRecord, folder: string): JsonRecord {
  const ledger = isRecord(manifest.ledger) ? manifest.ledger : { writeJobId: null }
  return { ...manifest, ledger: { ...ledger, runJobId: remakeRunJobIdOf(manifest, folder) } }
}

function matches(form: string, value: unknown): boolean {
  return typeof value === 'string' && value.length <= jobIdMax && new RegExp(`^${form}$`).test(value)
}
