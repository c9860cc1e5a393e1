/*
 * Turns the page's export choice into a checked description of a project folder, or into the
 * reason for a refusal. Checks that need no disk come first, then the recent list and the folder,
 * and the manifest last. Refusals are plain strings, so a caller tells them from a project by
 * type. Nothing is locked or written, so the answer holds only for the moment it was made.
 */
import type { JsonRecord } from '../../common/json-fields.ts'
import { checkManifestCompat } from '../../common/projects/manifest-compat.ts'
import {
  type BundleChoice,
  type BundlePurpose,
  type BundleRefusalReason,
  isBundlePurpose,
} from '../../common/projects/project-bundle.ts'
import { type DeskMemberId, isLongformKind, type ProjectKind } from '../../common/staff/member-kinds.ts'
import { isFolder } from '../files/file-presence.ts'
import { canonicalPathKey } from '../files/local-paths.ts'
import type { ManifestStore } from '../projects/manifest/manifest-store.ts'
import type { BundleParts } from './bundle-parts.ts'

export interface ExportableProject {
  readonly owner: string
  readonly dir: string
  readonly dirKey: string
  readonly manifest: JsonRecord
  readonly kind: ProjectKind
  readonly member: DeskMemberId
  readonly purpose: BundlePurpose
  readonly includeSource: boolean
  readonly includeUserMedia: boolean
}

/** The project that the page names, unless it can't be made into a bundle. Whether a job runs in it is not looked at. */
export async function findExportableProject(
  choice: BundleChoice,
  { projects, platform }: BundleParts,
): Promise<ExportableProject | BundleRefusalReason> {
  // A missing choice has to fail this check, since choice.projectId is read below without a guard.
  const purpose: unknown = choice?.purpose
  if (!isBundlePurpose(purpose)) return 'unsupported'
  const owner = projects.owner()
  if (owner === null) return 'signed_out'
  if (projects.locks.isClearingWorkFolders()) return 'clearing'
  const entry = await projects.recent.findRecentEntry(owner, choice.projectId)
  if (entry === null) return 'gone'
  const dir = await projects.places.findFolder(entry.loc)
  if (!(await isFolder(dir))) return 'gone'

  const dirKey = canonicalPathKey(dir, platform.system.id)
  const manifest = await readBundleManifest(dirKey, projects.manifests)
  if (typeof manifest === 'string') return manifest
  const compat = checkManifestCompat(manifest)
  if (compat.status === 'refused') return compat.reason
  if (compat.mode === 'view') return 'view_only'
  if (!isLongformKind(compat.kind)) return 'unsupported'
  // Another project lies in the folder by now.
  if (manifest.projectId !== entry.projectId) return 'gone'
  // An explicit boolean wins; anything else follows the purpose, so 'keep' takes both kinds of
  // media along and another purpose leaves both out. With purpose 'keep' and includeSource false,
  // the source stays out while user media without a setting goes in.
  const chosen = (value: unknown) => (typeof value === 'boolean' ? value : purpose === 'keep')
  return {
    owner,
    dir,
    dirKey,
    manifest,
    purpose,
    kind: compat.kind,
    member: compat.member,
    includeSource: chosen(choice.includeSource),
    includeUserMedia: chosen(choice.includeUserMedia),
  }
}

/** The manifest itself: what could only be recovered from a copy is not sent to anybody. */
export async function readBundleManifest(
  dirKey: string,
  manifests: Pick<ManifestStore, 'readManifest'>,
): Promise<JsonRecord | 'unreadable' | 'corrupt'> {
  const read = await manifests.readManifest(dirKey)
  // A manifest that was read but recovered falls through and ends as 'corrupt', like each kind
  // other than 'unreadable'.
  if (read.kind === 'read' && !read.recovered) return read.manifest
  return read.kind === 'unreadable' ? 'unreadable' : 'corrupt'
}
