/*
 * Brings a project's manifest in line once CapCut holds a draft that had been waiting in the
 * project's "_build" folder. A first read of the manifest decides whether there is anything to
 * correct: the machine-local draft path, or a finished run with an old name or an install warning.
 * The patch then applies the same tests to the manifest it is handed, so its outcome does not rest
 * on the earlier read. Listeners hear of it only after a patch that succeeded.
 */
import { basename, dirname, isAbsolute } from 'node:path'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { hasRecentProjects, normalizeMemberId } from '../../../common/staff/member-kinds.ts'
import { canonicalPathKey, samePath } from '../../files/local-paths.ts'
import { dropCapcutInstallWarnings, isBuildDraftPath, isCapcutInstallWarning } from '../editors/capcut-drafts.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import { draftNameLimit } from './longform-run-record.ts'
import type { ProjectRecords } from './project-records.ts'
import { runsOf, withRuns } from './run-results.ts'

export interface InstalledDraft {
  /** The draft in the project's "_build" folder. */
  readonly buildDraftPath: string
  /** Where CapCut holds it now. */
  readonly installedPath: string
  readonly draftName: string
}

export interface InstalledDraftParts {
  readonly manifests: ManifestStore
  readonly records: ProjectRecords
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

const draftMembers: readonly unknown[] = ['marlo', 'kembo', 'teodin']

/** Corrects the project after CapCut took a draft that had been waiting. True when there was something to correct. */
export async function noteDraftInstalled(
  { buildDraftPath, installedPath, draftName }: InstalledDraft,
  { manifests, records, onChanged }: InstalledDraftParts,
): Promise<boolean> {
  if (!isAbsolute(buildDraftPath) || !isBuildDraftPath(buildDraftPath)) return false
  // The project folder lies two levels above the draft: for /p/_build/Draft the key is made from
  // /p.
  const dirKey = canonicalPathKey(dirname(dirname(buildDraftPath)))
  const buildName = basename(buildDraftPath)
  const read = await manifests.readManifest(dirKey)
  if (read.kind !== 'read') return false
  const { projectId, member, kind } = read.manifest
  // The id is needed twice below, as the patch's condition and in the event, so a manifest without
  // one is left alone.
  if (typeof projectId !== 'string' || projectId === '') return false
  if (!draftMembers.includes(normalizeMemberId(member)) || !hasRecentProjects(String(kind))) return false

  // An empty name falls back to the folder's own. Cut to the limit that run records use, or a long
  // name would never equal the stored one.
  const newName = (draftName || buildName).slice(0, draftNameLimit)
  const isThisDraft = (path: unknown) => typeof path === 'string' && samePath(path, buildDraftPath)
  const isStale = (run: unknown): run is JsonRecord => isRecord(run) && isStaleRun(run, buildName, newName)
  const pointsHere = isThisDraft(recordOf(read.manifest.machineLocal).draftPath)
  // Neither the path nor a run needs correcting, so nothing is written and no event goes out.
  if (!pointsHere && !runsOf(read.manifest).some(isStale)) return false

  const patch = await manifests.patchProjectManifest(
    dirKey,
    (manifest) => {
      const machineLocal = recordOf(manifest.machineLocal)
      return {
        ...withRuns(manifest, (runs) => runs.map((run) => (isStale(run) ? withInstalledName(run, newName) : run))),
        ...(isThisDraft(machineLocal.draftPath) && { machineLocal: { ...machineLocal, draftPath: installedPath } }),
      }
    },
    { projectId },
  )
  // Reported whether or not the write succeeded; the event below needs success.
  records.reportRecordWrite(patch, 'draft.installed')
  if (patch.ok) onChanged({ reason: 'updated', projectId })
  return patch.ok
}

/** A finished run of the draft that still shows its old name, or that CapCut did not take it. */
function isStaleRun(run: JsonRecord, buildName: string, newName: string): boolean {
  const result = recordOf(run.result)
  // The name in the result wins over the run's own, which serves only where the result has none.
  const name = textOrNull(result.draftName) ?? run.draftName
  if (run.status !== 'ok' || name !== buildName) return false
  // With build name "A" and new name "B", a finished run named "A" is stale. If the new name is
  // also "A", only a leftover install warning makes it so. A run without a result is judged by its
  // own name.
  const isRenamed = run.draftName !== newName || (isRecord(run.result) && result.draftName !== newName)
  return isRenamed || listOf(result.warnings).some(isCapcutInstallWarning)
}

function withInstalledName(run: JsonRecord, draftName: string): JsonRecord {
  // No result is made up for a run that has none.
  if (!isRecord(run.result)) return { ...run, draftName }
  const warnings = dropCapcutInstallWarnings(run.result.warnings)
  return { ...run, draftName, result: { ...run.result, draftName, warnings } }
}
