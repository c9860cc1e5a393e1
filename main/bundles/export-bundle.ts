/*
 * Takes a chosen project from the first checks through the save dialog to a finished zip. The
 * runner writes the archive under an unfinished name, and only then is it moved to the name the
 * user picked. The project lock and the job's token span that flow, while a journal entry covers
 * the unfinished file from just before the runner starts. Exports share one set of claimed
 * unfinished paths, so two running at once cannot write to the same file. Refusals, cancellation
 * and runner failures come back as a status.
 */
import { randomUUID } from 'node:crypto'
import { basename, dirname, join } from 'node:path'
import { type JsonRecord, recordOf, textOrNull } from '../../common/json-fields.ts'
import { number } from '../../common/json-shape.ts'
import type { BundleChoice, BundleExport } from '../../common/projects/project-bundle.ts'
import { exists } from '../files/file-presence.ts'
import type { Call } from '../operations.ts'
import { runnerErrorCode } from '../runner/runner-errors.ts'
import type { BundleJob } from './bundle-jobs.ts'
import { bundleFileName } from './bundle-names.ts'
import { type BundleParts, zipFilters } from './bundle-parts.ts'
import { bundleRefusal, errorTextOf, unreadableFailure } from './bundle-refusals.ts'
import { scanProject } from './export-preview.ts'
import { checkExportTarget, checkVolumeRoom, readVolume } from './export-target.ts'
import { type ExportableProject, findExportableProject } from './exportable-project.ts'
import { sanitizeBundleManifest } from './manifest-copy.ts'
import { candidatePaths, partPathOf, placeFinalZip, removeBundlePart } from './place-zip.ts'

const oneDriveNote = 'OneDrive 폴더에 저장했어요 — 동기화가 끝나기 전에 끄거나 옮기면 파일이 덜 올라갈 수 있어요.'
/**
 * Letters, digits and hyphens, 8 to 64 of them: a 36-character UUID fits, while "abc" does not.
 */
const ioTokenPattern = /^[A-Za-z0-9-]{8,64}$/

/** Writes a project into one zip file that another computer can take in. */
export function createBundleExport(parts: BundleParts) {
  const { platform, log, projects, jobs, journal } = parts
  const { timers, system } = platform
  const redact = (value: string) => parts.redactor.redact(value)
  /** Unfinished archives that are being written. */
  const openParts = new Set<string>()

  const exportProjectBundle = async (
    { window }: Call,
    choice: BundleChoice & { readonly ioToken?: string },
  ): Promise<BundleExport> => {
    const project = await findExportableProject(choice, parts)
    if (typeof project === 'string') return bundleRefusal(project)
    const asked: unknown = choice.ioToken
    // A missing or malformed token does not stop the export. It runs under a random one instead,
    // so a cancel request that carries the rejected text will not match it.
    const ioToken = typeof asked === 'string' && ioTokenPattern.test(asked) ? asked : randomUUID()
    const { owner, dirKey, member, manifest, purpose } = project
    // Half a script would go into the archive.
    const isBeingWritten = projects.locks.isScriptWriteRunning(manifest, member)
    // The same answer covers a token that is already in use, because a cancel request finds its
    // job by token alone.
    if (isBeingWritten || jobs.isRunning(ioToken)) return bundleRefusal('busy_project')

    return jobs.run(ioToken, async (job) => {
      // Taken before the dialog opens, so the project stays locked while the user is still
      // choosing a place.
      const lock = projects.locks.acquireProjectLock(dirKey, { op: 'export', member, owner, runToken: job.runToken })
      if (!lock.ok) return bundleRefusal(lock.reason)
      try {
        const name = bundleFileName(purpose, member, manifest.title, new Date(timers.now()))
        const defaultPath = join(system.folders.downloads, name)
        const title = '프로젝트 묶음(zip) 저장'
        const picked = await platform.dialogs.save({ title, defaultPath, filters: zipFilters }, window)
        if (!picked) return { status: 'cancelled' }
        // "a.ZIP" stays as it is, "a" becomes "a.zip" and "a.zip.bak" becomes "a.zip.bak.zip".
        const zip = /\.zip$/i.test(picked) ? picked : `${picked}.zip`
        // The folder is judged, not the file. OneDrive does not stop the export; it only adds a
        // note to the result.
        const target = checkExportTarget(dirname(zip), {
          system,
          projectFolders: [project.dir, ...projects.places.workspaceDirs()],
        })
        if (target === 'bad_target') return bundleRefusal(target)

        // Has to follow the dialog, since the free room depends on the drive that was picked.
        const refusal = await checkRoom(project, zip)
        if (refusal) return refusal
        const part = await claimPart(zip)
        if (part === null) return unreadableFailure
        try {
          // One moment serves both the archive's own information and the journal entry.
          const at = new Date(timers.now()).toISOString()
          const params = await writeParams(project, part.zip, at)
          // Gathering the parameters can take a while. A stop noticed here leaves nothing to tidy,
          // as neither the journal entry nor the runner's work has begun.
          if (job.isCancelled) return { status: 'cancelled' }
          const entry = { op: 'export', token: job.runToken, part: part.path, at } as const
          // The entry must be stored before the runner writes its first byte, or an app that ends
          // midway would leave a file that the next start knows nothing of. Without an entry no
          // archive is begun.
          if (!(await journal.addIoJournalEntry(entry))) return unreadableFailure
          const archive = await writeArchive(job, params, part.path)
          // Only an outcome that ends the export has a status; a finished archive has a part and
          // its size.
          if ('status' in archive) return archive
          const placed = await placeFinalZip(archive.part, zip, timers)
          // Dropped even when the final name could not be given: the unfinished file is then the
          // user's to keep, and no longer a matter for the start-up clean-up.
          await journal.removeIoJournalEntry(job.runToken)
          if (placed === null) return keptAsPart(basename(archive.part))
          const notes = target === 'in_onedrive' ? [oneDriveNote] : []
          return { status: 'done', fileName: basename(placed), bytes: archive.bytes, notes }
        } finally {
          // From here on, only a file that exists on disk keeps later exports away from this name.
          openParts.delete(part.path)
        }
      } finally {
        // As long as the runner reads the project, nobody else may change it.
        void job.settled.then(lock.release)
      }
    })
  }

  // Null means that there is room. An estimate of 1024 MiB needs 1024 × 1.02 + 64, about 1108.5
  // MiB free.
  const checkRoom = async (project: ExportableProject, zip: string): Promise<BundleExport | null> => {
    try {
      const { estimatedBytes, files } = await scanProject(project, jobs)
      // An empty file list gives 0, which leaves the archive's own size to decide on FAT drives.
      const largest = files.reduce((most, { size }) => Math.max(most, size), 0)
      const room = checkVolumeRoom(await readVolume(dirname(zip)), estimatedBytes, largest)
      return room === 'ok' ? null : bundleRefusal(room)
    } catch (error) {
      return { status: 'failed', message: errorTextOf(error) }
    }
  }

  /**
   * The runner names its unfinished file after the archive. It gets a name whose unfinished file nobody else writes, and
   * which no earlier export left for the user to keep.
   */
  const claimPart = async (zip: string): Promise<{ readonly zip: string; readonly path: string } | null> => {
    for (const candidate of candidatePaths(zip)) {
      const path = partPathOf(candidate)
      if (openParts.has(path)) continue
      // Claimed before the wait below. Otherwise a second export could pass the check above while
      // the disk is being asked, and both would take the same path.
      openParts.add(path)
      if (!(await exists(path))) return { zip: candidate, path }
      openParts.delete(path)
    }
    return null
  }

  // The destination handed over is the claimed candidate, not the final zip, so that the runner's
  // unfinished name comes out as the claimed path.
  const writeParams = async (project: ExportableProject, dest: string, exportedAt: string): Promise<JsonRecord> => {
    const { owner, dir, kind, member, purpose, manifest, includeSource, includeUserMedia } = project
    // The title further down is also read from this copy, not from the stored manifest.
    const incoming = sanitizeBundleManifest(manifest, purpose, redact)
    // A manifest that names only its schema, say 7, gets 7 for both minimums.
    const { schema, minReader = schema, minWriter = schema } = manifest
    const { version: app, packaged } = system
    return {
      dir,
      dest,
      kind,
      purpose,
      includeSource,
      includeUserMedia,
      head: { member, schema, minReader, minWriter },
      incoming: JSON.stringify(incoming),
      ...(purpose === 'report' && { report: await parts.reportFiles(owner) }),
      info: { bundleId: randomUUID(), app, packaged, title: incoming.title, exportedAt },
    }
  }

  const writeArchive = async (
    job: BundleJob,
    params: JsonRecord,
    part: string,
  ): Promise<BundleExport | { readonly part: string; readonly bytes: number }> => {
    try {
      const written = recordOf(await job.call('project.bundle_write', params))
      // The runner's own word on where it wrote comes first; the claimed path stands in when it
      // gives none.
      return { part: textOrNull(written.part) ?? part, bytes: number(written.bytes) }
    } catch (error) {
      const cancelled = job.wasStoppedBy(error)
      log.info('main', '[projects] 내보내기 실패', { cancelled, code: runnerErrorCode(error) })
      // What the runner may still write stays in the journal for the next start.
      if (await job.hasSettled()) {
        // File first, entry second: if the app ends between the two, the entry still points to
        // what may be left.
        await removeBundlePart(part)
        await journal.removeIoJournalEntry(job.runToken)
      }
      return cancelled ? { status: 'cancelled' } : { status: 'failed', message: errorTextOf(error) }
    }
  }

  return exportProjectBundle
}

/**
 * The archive itself is complete here and lacks only its final name, which is why renaming it is
 * enough.
 */
function keptAsPart(partName: string): BundleExport {
  const message = `저장 마무리가 막혀 「${partName}」로 남겼어요 — 끝을 .zip으로 바꿔 쓰시면 돼요.`
  return { status: 'part_kept', partName, message }
}
