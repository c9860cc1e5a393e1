/*
 * Has the user pick an archive, lets the runner look into it and judges the findings. The account
 * and the clearing of work folders are checked before the dialog opens. On success the archive's
 * path, file facts and head are stored as a pending import, and the page gets only a token and a
 * summary. Errors from the runner are sorted by the kind they carry into refusals.
 */
import { join } from 'node:path'
import { type JsonRecord, recordOf, textOrNull } from '../../common/json-fields.ts'
import type { BundleInspection, BundleRefusal } from '../../common/projects/project-bundle.ts'
import { normalizeMemberId } from '../../common/staff/member-kinds.ts'
import type { Call } from '../operations.ts'
import { type BundleParts, zipFilters } from './bundle-parts.ts'
import { bundleRefusal, bundleRefusalMessage, errorTextOf } from './bundle-refusals.ts'
import { bundleIdOf, judgeBundleHead } from './judge-bundle.ts'
import type { PendingImports } from './pending-imports.ts'

/** As long as the name of an import's folder can become. */
const longestFolderName = '20261221_180509_99'

/** Lets the user pick an archive, and tells what taking it in would mean. Nothing is unpacked yet. */
export async function inspectProjectBundle(
  { window }: Call,
  request: { readonly member?: string },
  parts: BundleParts & { readonly pendingImports: PendingImports },
): Promise<BundleInspection> {
  const { platform, projects, jobs, pendingImports } = parts
  const owner = projects.owner()
  if (owner === null) return bundleRefusal('signed_out')
  if (projects.locks.isClearingWorkFolders()) return bundleRefusal('clearing')
  const defaultPath = platform.system.folders.downloads
  const title = '프로젝트 묶음(zip) 고르기'
  // Only the first path is used; an empty list leaves zipPath undefined and counts as cancelled.
  const [zipPath] = await platform.dialogs.open({ title, pick: 'file', filters: zipFilters, defaultPath }, window)
  if (!zipPath) return { status: 'cancelled' }

  let found: JsonRecord
  try {
    found = recordOf(await jobs.look('project.bundle_inspect', { zipPath }))
  } catch (error) {
    return refusalOfArchive(error)
  }
  const bundleId = bundleIdOf(found)
  // The judging itself looks nothing up, so the duplicate and the longest folder length are worked
  // out here and passed in.
  const judged = judgeBundleHead(found, {
    askedBy: normalizeMemberId(request?.member),
    duplicateOf: bundleId === null ? null : await projects.recent.findImportedByBundle(owner, bundleId),
    destLength: join(projects.places.receivedFolder(), longestFolderName).length,
  })
  if (typeof judged === 'string') return bundleRefusal(judged)
  const { head, summary } = judged
  const { needsConfirm } = summary
  // Keeping needsConfirm with the pending import lets the import demand consent without relying on
  // what the page says of the summary.
  const token = pendingImports.add({ owner, zipPath, zip: recordOf(found.zip), head, needsConfirm })
  return { status: 'ready', token, summary }
}

/** What the runner says is wrong with an archive; null for failures that have nothing to do with it. */
export function archiveFaultOf(error: unknown): string | null {
  // An error with data { kind: 'changed' } gives 'changed'; one without data, or whose kind isn't
  // text, gives null.
  return error instanceof Error && 'data' in error ? textOrNull(recordOf(error.data).kind) : null
}

function refusalOfArchive(error: unknown): BundleRefusal {
  const text = errorTextOf(error)
  switch (archiveFaultOf(error)) {
    case null:
      return bundleRefusal('unreadable', text)
    case 'too_new':
      return bundleRefusal('newer_format', text)
    case 'unsupported':
      return bundleRefusal('unsupported', text)
    // Any other kind, 'changed' included, is taken as a fault of the archive, with the runner's
    // text added in brackets.
    default:
      return bundleRefusal('bad_bundle', `${bundleRefusalMessage('bad_bundle')} (${text})`)
  }
}
