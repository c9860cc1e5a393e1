/*
 * Checks a stored project against the disk when it is opened. The stored state goes through the
 * resolver for its kind, and what had to be left out comes back as notes beside the cleaned state.
 * Separate lookups tell which of the expected files lie in the folder and whether the paths kept
 * for one computer still lead somewhere on it. A file that is gone leads to a note or a negative
 * answer, so the rest of the project can still be shown.
 */
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { isRecord, type JsonRecord, listOf } from '../../../common/json-fields.ts'
import type { DegradedNote } from '../../../common/projects/degraded-note.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import { projectFileNames } from '../../../common/projects/project-files.ts'
import type { ProjectKind } from '../../../common/staff/member-kinds.ts'
import { lookForFile } from '../../files/file-presence.ts'
import { isReallyInside, validateLocalPath } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import { projectDataFolder } from '../manifest/manifest-file.ts'
import { machineKey } from '../records/machine-local.ts'
import { resolveIssueState } from '../states/issue-references.ts'
import { normalizeLongformState } from '../states/longform-document.ts'
import { resolveRemakeState } from '../states/remake-references.ts'

/**
 * A folder that somebody else made may have a link in the place of the project's own data. All that is saved there later
 * would change whatever the link leads to.
 */
export function keepsItsOwnData(dirKey: string, system: SystemId): Promise<boolean> {
  return isReallyInside(dirKey, projectDataFolder, system)
}

export interface CleanState {
  readonly state: unknown
  readonly degraded: readonly DegradedNote[]
}

/** The desk's state as its screen can rely on it; null when there is nothing to be made of it. */
export async function cleanProjectState(kind: ProjectKind, state: unknown, dir: string): Promise<CleanState | null> {
  switch (kind) {
    case 'longform':
    case 'chatpd':
      return normalizeLongformState(state)
    case 'issue':
      return cleanIssueState(state, dir)
    case 'remake':
      return cleanRemakeState(state, dir)
    default:
      // Other kinds pass unchecked. A null state comes back inside the object, so it is not taken
      // for the null that means nothing can be made of it.
      return { state, degraded: [] }
  }
}

const missing = (field: string, note: string): DegradedNote => ({ field, userData: false, note })

async function cleanIssueState(stored: unknown, dir: string): Promise<CleanState | null> {
  const resolved = await resolveIssueState(stored, dir)
  if (resolved === null) return null
  // A dropped photo with field material.photos and name out.png gives the note "없는 파일 뺌: out.png";
  // an empty name gets the sentence about the result file instead.
  const degraded = resolved.dropped.map(({ field, name }) =>
    missing(field, name === '' ? '결과 파일이 없어요' : `없는 파일 뺌: ${name}`),
  )
  return { state: resolved.state, degraded }
}

async function cleanRemakeState(stored: unknown, dir: string): Promise<CleanState | null> {
  const state = await resolveRemakeState(stored, dir)
  // The record check also lets the code below read fields of the stored state.
  if (state === null || !isRecord(stored)) return null
  const hasDest = (entry: unknown) => isRecord(entry) && entry.dest !== null && entry.dest !== undefined
  // Three stored exports with a dest and two left after resolving make this true. Entries without
  // a dest count on neither side, so the loss of one is not reported.
  const hasLostExport = state.exports.filter(hasDest).length < listOf(stored.exports).filter(hasDest).length
  return {
    state,
    degraded: [
      ...(isRecord(stored.remakeSrt) && state.remakeSrt === null
        ? [missing('remakeSrt', '원본 자막 사본이 없어요')]
        : []),
      ...(hasLostExport ? [missing('exports', '지난번에 만든 결과 파일이 없어요')] : []),
    ],
  }
}

/** Which of a longform's files are in its folder. */
export async function findProjectFiles(dir: string): Promise<OpenedProject['files']> {
  const roles = Object.entries(projectFileNames).map(async ([role, names]) => {
    const looks = await Promise.all(names.map((name) => lookForFile(join(dir, name))))
    // One name that is present settles the role. Otherwise an unknown look outranks a missing one:
    // missing and unknown together give unknown.
    const presence = (['present', 'unknown'] as const).find((found) => looks.includes(found)) ?? 'missing'
    return [role, presence] as const
  })
  return Object.fromEntries(await Promise.all(roles))
}

/** Is the finished editor project still where this computer left it? */
export async function machineLocalValidity(
  { machineLocal }: JsonRecord,
  deviceId: string,
): Promise<OpenedProject['machineLocalValid']> {
  // Paths from another computer say nothing about this one, so they are not looked up. An empty
  // device id is refused before any key is compared.
  if (!isRecord(machineLocal) || deviceId === '' || machineLocal.machine !== machineKey(deviceId)) {
    return { draft: false, project: false }
  }
  const [draft, project] = await Promise.all([
    isLocal(machineLocal.draftPath, 'folder'),
    isLocal(machineLocal.projectPath, 'file'),
  ])
  return { draft, project }
}

async function isLocal(path: unknown, kind: 'file' | 'folder'): Promise<boolean> {
  const verdict = validateLocalPath(path)
  // Network shares are turned down before stat, which could wait long for a server that does not
  // answer.
  if (!verdict.ok || verdict.unc) return false
  return stat(verdict.normalized).then(
    (found) => (kind === 'file' ? found.isFile() : found.isDirectory()),
    () => false,
  )
}
