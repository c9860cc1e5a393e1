import type { JsonRecord } from '../../../common/json-fields.ts'
import { manifestMigrations } from '../../../common/projects/kind-versions.ts'
import { checkManifestCompat } from '../../../common/projects/manifest-compat.ts'
import type { OpenResult, ProjectRefusalReason } from '../../../common/projects/open-result.ts'
import { isProjectStatus } from '../../../common/projects/project-manifest.ts'
import type { RecentCheck } from '../../../common/projects/recent-card.ts'
import { isLongformKind } from '../../../common/staff/member-kinds.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { errorCode } from '../../files/patience.ts'
import type { SystemId } from '../../platform/platform.ts'
import { migrateManifest } from '../manifest/manifest-migrations.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import type { RecentFolderCheck } from '../recent/folder-check.ts'
import type { ProjectPlaces } from '../recent/project-places.ts'
import type { RecentIndexes } from '../recent/recent-index.ts'
import { recoverInterruptedScript } from '../records/script-backup.ts'
import type { RunLocks } from '../running/run-locks.ts'
import { withRemakeRunJobId } from '../saving/run-job-id.ts'
import { normalizeProjectOrigin } from '../states/longform-document.ts'
import type { OpenTokens } from './open-tokens.ts'
import { cleanProjectState, findProjectFiles, keepsItsOwnData, machineLocalValidity } from './project-contents.ts'
import { refusedResult } from './refusals.ts'

export interface OpenParts {
  readonly system: SystemId
  readonly manifests: ManifestStore
  readonly locks: RunLocks
  readonly tokens: OpenTokens
  readonly recent: RecentIndexes
  readonly places: ProjectPlaces
  readonly folderCheck: RecentFolderCheck
  readonly owner: () => string | null
  readonly deviceId: () => string
}

const folderCheckRefusals: Readonly<Record<Exclude<RecentCheck, 'ok'>, ProjectRefusalReason>> = {
  no_manifest: 'corrupt',
  missing: 'gone',
  root_missing: 'offline',
  unreadable: 'unreadable',
  newer: 'newer_schema',
  checking: 'offline',
}

/** Returns a screen all it needs to go on with a project. Changes nothing but a script whose rewrite was cut off. */
export async function openProject(projectId: unknown, parts: OpenParts): Promise<OpenResult> {
  const { manifests, locks, tokens, recent, places, system } = parts
  const owner = parts.owner()
  if (owner === null) return refusedResult('signed_out')
  if (locks.isClearingWorkFolders()) return refusedResult('clearing')
  const entry = await recent.findRecentEntry(owner, projectId)
  if (entry === null) return refusedResult('gone')
  const check = await parts.folderCheck.checkRecentFolder(entry).catch((): RecentCheck => 'unreadable')
  if (check !== 'ok') return refusedResult(folderCheckRefusals[check])

  const dir = places.resolveRecentLocation(entry.loc)
  const dirKey = canonicalPathKey(dir, system)
  if (!(await keepsItsOwnData(dirKey, system))) return refusedResult('corrupt')
  const read = await manifests.readManifest(dirKey)
  if (read.kind === 'unreadable') return refusedResult('unreadable', { code: read.code })
  if (read.kind !== 'read') return refusedResult('corrupt')
  // Another project lies in the folder by now.
  if (read.manifest.projectId !== entry.projectId) return refusedResult('gone')
  const compat = checkManifestCompat(read.manifest)
  if (compat.status === 'refused') return refusedResult(compat.reason)
  const { kind, member, mode } = compat

  const runsHere = locks.projectRunningInfo(dirKey, read.manifest, member, entry.projectId)
  if (runsHere) return refusedResult('busy_project', { running: runsHere })
  const runsElsewhere = locks.memberRunningInfo(dirKey, member)
  if (runsElsewhere) return refusedResult('busy_member', { running: runsElsewhere })

  let stored = read.manifest
  if (mode === 'edit') {
    try {
      stored = await recoverInterruptedScript(dirKey, read.manifest, manifests)
    } catch (error) {
      return refusedResult('unreadable', { code: errorCode(error) })
    }
  }
  const current =
    compat.migrateFrom === null
      ? stored
      : migrateManifest(stored, { from: compat.migrateFrom, to: compat.mine }, manifestMigrations(kind))
  const clean = current && (await cleanProjectState(kind, current.state, dir))
  if (!clean) return refusedResult('corrupt')
  const origin = normalizeProjectOrigin(current.origin)
  const degraded = [...clean.degraded, ...origin.degraded]
  const manifest: JsonRecord = {
    ...current,
    member,
    state: clean.state,
    // The list knows best how a received project came here.
    origin: entry.origin?.type === 'imported' ? { ...origin.origin, ...entry.origin } : origin.origin,
  }

  const hasLostUserData = degraded.some((note) => note.userData)
  const needsConfirm = compat.status === 'needs_confirm' || read.recovered || hasLostUserData
  const [files, machineLocalValid] = await Promise.all([
    isLongformKind(kind) ? findProjectFiles(dir) : {},
    machineLocalValidity(manifest, parts.deviceId()),
  ])
  const token = tokens.issueOpenToken({ projectId: entry.projectId, ownerKey: owner, dirKey, mode, kind, member })
  const { stage, status } = stored
  const isRecovered = stored !== read.manifest && typeof stage === 'string' && isProjectStatus(status)
  await recent.touchRecentEntry(owner, entry.projectId, isRecovered ? { stage, status } : {})
  return {
    status: needsConfirm ? 'needs_confirm' : 'ok',
    mode,
    openToken: token.t,
    projectId: entry.projectId,
    kind,
    member,
    dir,
    manifest: kind === 'remake' ? withRemakeRunJobId(manifest, dir) : manifest,
    ...(manifests.isUnwritten(dirKey) && { isUnwritten: true }),
    compat: {
      reasons: [
        ...compat.reasons,
        ...(read.recovered ? (['recovered'] as const) : []),
        ...(hasLostUserData ? (['degraded'] as const) : []),
      ],
      degraded,
    },
    files,
    machineLocalValid,
  }
}
