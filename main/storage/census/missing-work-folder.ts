import { isAbsolute, resolve, sep } from 'node:path'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { Logger } from '../../app-core/core.ts'
import { isFolder } from '../../files/file-presence.ts'
import { foldersIn } from './take-census.ts'

/** Parameters in which runner calls name the work folder. */
const folderParamKeys: readonly string[] = ['dir', 'workdir', 'work_dir', 'projectdir', 'project_dir']

/** After a failed runner call: writes to the log what is left around a work folder that it was given and that is gone. */
export async function diagnoseRunnerFailure(
  method: string,
  params: JsonRecord,
  log: Pick<Logger, 'warn'>,
): Promise<void> {
  for (const [key, folder] of Object.entries(params)) {
    if (!folderParamKeys.includes(key.toLowerCase()) || typeof folder !== 'string' || !isAbsolute(folder)) continue
    const missing = await runnerWorkDirDiagnostics(resolve(folder)).catch(() => null)
    if (missing) log.warn('main', '[workdir] 러너에 넘긴 작업 폴더가 없어요', { method, ...missing })
  }
}

async function runnerWorkDirDiagnostics(folder: string): Promise<object | null> {
  const segments = folder.split(sep)
  const workspaceAt = segments.findLastIndex((segment) => segment.toLowerCase() === 'workspace')
  // The first segment is the drive, or nothing: there is no root above it.
  if (workspaceAt <= 1 || (await isFolder(folder))) return null
  const pathTo = (count: number) => segments.slice(0, count).join(sep)
  const [member = null, project = null] = segments.slice(workspaceAt + 1)
  const memberFolder = pathTo(workspaceAt + 2)
  const memberExists = member !== null && (await isFolder(memberFolder))
  const workspaceExists = memberExists || (await isFolder(pathTo(workspaceAt + 1)))
  return {
    project,
    member,
    memberExists,
    siblings: memberExists
      ? await foldersIn(memberFolder).then(
          ({ length }) => length,
          () => null,
        )
      : null,
    workspaceExists,
    rootExists: workspaceExists || (await isFolder(pathTo(workspaceAt))),
  }
}
