import { isDeskMember } from '../../common/staff/member-kinds.ts'
import { lookForFolder } from '../files/file-presence.ts'
import { findPathKey, isPathInside } from '../files/local-paths.ts'
import type { BundleParts } from './bundle-parts.ts'
import { isImportInto, rollbackImportFolder, unmarkImporting } from './import-folder.ts'
import type { ImportEntry, IoJournalEntry } from './io-journal.ts'
import { listImportedProject } from './list-imported.ts'
import { removeBundlePart } from './place-zip.ts'

/**
 * Clears away what exports and imports left when the application ended in their middle. Deletes nothing but unfinished
 * archives, and folders inside a workspace whose marker names the very import that the journal tells of.
 */
export async function cleanIoJournal({
  platform,
  projects,
  journal,
  log,
}: Pick<BundleParts, 'platform' | 'projects' | 'journal' | 'log'>): Promise<void> {
  const system = platform.system.id
  const entries = await journal.readIoJournal()
  if (entries.length === 0) return
  const workspaces = await Promise.all(projects.places.workspaceDirs().map((dir) => findPathKey(dir, system)))

  const workspaceOf = async ({ dir }: ImportEntry): Promise<string | undefined> => {
    const key = await findPathKey(dir, system)
    return workspaces.find((workspace) => key !== workspace && isPathInside(workspace, key, system))
  }
  /** The application may have ended before the project was on its account's list. */
  const isListed = async ({ dir, owner, at }: ImportEntry): Promise<boolean> => {
    const read = owner === undefined ? null : await projects.manifests.readManifest(await findPathKey(dir, system))
    if (owner === undefined || read?.kind !== 'read') return true
    const { projectId, member } = read.manifest
    if (typeof projectId !== 'string' || !isDeskMember(member)) return true
    const known = await projects.recent.findRecentEntry(owner, projectId)
    if (!known) await listImportedProject({ projects, log }, dir, { owner, member, manifest: read.manifest }, at)
    return true
  }
  /** False when the next start has to try again. */
  const clean = async (entry: IoJournalEntry): Promise<boolean> => {
    if (entry.op === 'export') {
      await removeBundlePart(entry.part)
      return true
    }
    const workspace = await workspaceOf(entry)
    if (workspace === undefined) return true
    // Its drive may be back at the next start.
    if ((await lookForFolder(workspace)) !== 'present') return false
    if (entry.state === 'committed') return (await unmarkImporting(entry.dir)) && (await isListed(entry))
    return !(await isImportInto(entry.dir, entry.importId)) || rollbackImportFolder(entry.dir)
  }

  let removed = 0
  for (const entry of entries) {
    if (!(await clean(entry))) continue
    await journal.removeIoJournalEntry(entry.token)
    removed += 1
  }
  log.info('main', '[projects] 저널 부팅 정리', { removed, kept: entries.length - removed })
}
