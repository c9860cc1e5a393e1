/*
 * Turns an archive that has been inspected into a project folder with a manifest of its own. The
 * returned function checks token and consent, then hands the work to a job, which makes and locks
 * a folder, has the runner unpack into it, writes the new manifest and lists the project. The
 * folder's marker and the journal entry carry the same token and both stand before unpacking
 * begins, so the next start can recognise a half-filled folder. Foreseen failures come back as
 * answers, not as exceptions.
 */
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { localTimeStamp } from '../../common/local-time-stamps.ts'
import { kindSchema } from '../../common/projects/kind-versions.ts'
import type { BundleImport } from '../../common/projects/project-bundle.ts'
import { jsonSizeLimits, readJsonFile } from '../files/json-read.ts'
import { canonicalPathKey } from '../files/local-paths.ts'
import { createManifestFile, projectDataFolder } from '../projects/manifest/manifest-file.ts'
import { createUniqueWorkFolder } from '../projects/work-root/make-folder.ts'
import { runnerErrorCode } from '../runner/runner-errors.ts'
import type { BundleJob } from './bundle-jobs.ts'
import type { BundleParts } from './bundle-parts.ts'
import { bundleRefusal, errorTextOf, noSpaceToUnpack, unreadableFailure } from './bundle-refusals.ts'
import { ensureWorkspaceFolder, markImporting, rollbackImportFolder, unmarkImporting } from './import-folder.ts'
import { buildImportedManifest } from './imported-manifest.ts'
import { archiveFaultOf } from './inspect-bundle.ts'
import { listImportedProject } from './list-imported.ts'
import type { PendingImport, PendingImports } from './pending-imports.ts'

/**
 * One millisecond. Present-day times in nanoseconds, about 1.7e18, exceed 2^53, so as numbers they
 * are exact only to a few hundred nanoseconds, which is far below this tolerance.
 */
const mtimeToleranceNs = 1_000_000

/** Turns the archive that the user has looked at into a new project. */
export function createBundleImport(parts: BundleParts & { readonly pendingImports: PendingImports }) {
  const { platform, projects, jobs, journal, log, pendingImports } = parts
  const { timers, system } = platform

  const importBundle = async (pending: PendingImport, job: BundleJob): Promise<BundleImport> => {
    const { token, owner, head } = pending
    // Comes before anything is made on the disk, as the file may have been replaced while the user
    // read the summary. The runner also gets the size and hashes to expect.
    if (!(await isUnchanged(pending))) return bundleRefusal('changed')
    const workspace = await ensureWorkspaceFolder(projects.workFolders.workspaceDir())
    if (workspace === 'no_workspace') return bundleRefusal(workspace)
    if (workspace === 'unreadable') return unreadableFailure
    const now = new Date(timers.now())
    let dir: string
    try {
      const name = localTimeStamp(now, 'YYYYMMDD_HHMMSS')
      dir = await createUniqueWorkFolder(projects.places.receivedFolder(), name, timers)
    } catch {
      return unreadableFailure
    }
    const lock = projects.locks.acquireProjectLock(canonicalPathKey(dir, system.id), {
      op: 'import',
      member: head.member,
      owner,
      runToken: job.runToken,
    })
    // The folder exists by now but has neither marker nor journal entry, so it must be removed
    // here: the clean-up at the next start works from the journal and would not find it.
    if (!lock.ok) {
      await rollbackImportFolder(dir)
      return bundleRefusal(lock.reason)
    }
    try {
      const answer = await fillFolder(dir, pending, job, now.toISOString())
      const isSpoilt = answer.status !== 'imported'
      // Deleting waits until the job has settled, because the runner could still be writing into
      // the folder. If it has not settled, or something could not be deleted, the journal entry
      // stays so that the next start can try again.
      const isRolledBack = isSpoilt && (await job.hasSettled()) && (await rollbackImportFolder(dir))
      if (isRolledBack) await journal.removeIoJournalEntry(token)
      return answer
    } finally {
      // The answer does not wait for this. The lock stays held until the job has settled, even
      // when that comes after the answer.
      void job.settled.then(lock.release)
    }
  }

  const fillFolder = async (
    dir: string,
    pending: PendingImport,
    job: BundleJob,
    isoNow: string,
  ): Promise<BundleImport> => {
    const { token, head } = pending
    try {
      // The clean-up compares this marker with the entry's importId and deletes nothing where they
      // differ, so it has to be in place before the first file is unpacked.
      await markImporting(dir, token)
    } catch {
      return unreadableFailure
    }
    const entry = {
      op: 'import',
      token,
      dir,
      importId: token,
      state: 'extracting',
      at: isoNow,
      owner: pending.owner,
    } as const
    if (!(await journal.addIoJournalEntry(entry))) return unreadableFailure
    const failure = await unpack(dir, pending, job)
    if (failure) return failure

    const incoming = await readJsonFile(join(dir, projectDataFolder, 'incoming.json'), {
      maxBytes: jsonSizeLimits.manifest,
    })
    const facts = { head, system, bootId: projects.manifests.currentBootId, isoNow }
    const manifest = incoming.kind === 'ok' ? buildImportedManifest(incoming.value, facts) : null
    const bytes = manifest && Buffer.from(JSON.stringify(manifest, null, 2))
    // An incoming manifest that can't be read, one that contradicts the head and one whose new
    // text exceeds the size limit all end here.
    if (!bytes || bytes.byteLength > jsonSizeLimits.manifest) return bundleRefusal('bad_bundle')
    try {
      await createManifestFile(dir, bytes)
    } catch {
      return unreadableFailure
    }
    // An 'extracting' entry makes the next start delete the folder if the marker matches; a
    // 'committed' one makes it keep the folder and finish the import. Either a committed entry or
    // a removed marker therefore protects the project. Only when both steps have failed is the
    // import given up and rolled back.
    const isCommitted = await journal.setIoJournalState(token, 'committed')
    const isUnmarked = await unmarkImporting(dir)
    if (!isCommitted && !isUnmarked) return unreadableFailure
    await listImportedProject(parts, dir, { owner: pending.owner, member: head.member, manifest }, isoNow)
    // What has not been done by now is done at the next start.
    if (isCommitted && isUnmarked) await journal.removeIoJournalEntry(token)
    const { projectId, title } = manifest
    projects.onChanged({ reason: 'import', projectId })
    return { status: 'imported', projectId, member: head.member, kind: head.kind, title }
  }

  // Null means that unpacking succeeded; anything else is the answer that ends the import. A stop
  // is recognised before other errors, so that cancelling is not reported as a failure.
  const unpack = async (dir: string, pending: PendingImport, job: BundleJob): Promise<BundleImport | null> => {
    const { token, zipPath, zip, head } = pending
    const { size, centralSha256, headSha256 } = zip
    try {
      await job.call('project.bundle_extract', {
        zipPath,
        destDir: dir,
        importToken: token,
        expected: { size, centralSha256, headSha256 },
        mySchema: kindSchema(head.kind),
      })
      return null
    } catch (error) {
      const cancelled = job.wasStoppedBy(error)
      log.info('main', '[projects] 가져오기 실패', { cancelled, code: runnerErrorCode(error) })
      if (cancelled) return { status: 'cancelled' }
      return archiveFaultOf(error) === 'changed'
        ? bundleRefusal('changed')
        : { status: 'failed', message: errorTextOf(error, noSpaceToUnpack) }
    }
  }

  return async (request: { readonly token: string; readonly acceptDegrade?: boolean }): Promise<BundleImport> => {
    const pending = pendingImports.find(request?.token, projects.owner())
    if (pending === null) return bundleRefusal('expired')
    if (pending.needsConfirm && request.acceptDegrade !== true) return bundleRefusal('needs_confirm')
    // Dropped only after the consent check, so that a 'needs_confirm' answer leaves the token
    // usable for a second request with acceptDegrade. From here on it is spent, even if the import
    // fails.
    pendingImports.drop(pending.token)
    if (projects.locks.isClearingWorkFolders()) return bundleRefusal('clearing')
    return jobs.run(pending.token, (job) => importBundle(pending, job))
  }
}

/**
 * A file that can't be looked at counts as changed. The bigint option is needed because stat
 * offers mtimeNs only with it.
 */
async function isUnchanged({ zipPath, zip }: PendingImport): Promise<boolean> {
  try {
    const { size, mtimeNs } = await stat(zipPath, { bigint: true })
    return Number(size) === zip.size && Math.abs(Number(mtimeNs) - Number(zip.mtimeNs)) < mtimeToleranceNs
  } catch {
    return false
  }
}
