import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { MachineLocal } from '../../../common/projects/project-manifest.ts'
import { isPlainAbsolutePath } from '../../files/local-paths.ts'

/** Names this computer in manifests, so that paths are never taken for valid on another one. */
export function machineKey(deviceId: string): string {
  return createHash('sha256').update(deviceId).digest('hex').slice(0, 12)
}

/** Where the result's editor project lies on this computer. */
export async function machineLocalOf(result: JsonRecord, deviceId: string): Promise<MachineLocal> {
  const [projectPath, draftPath] = await Promise.all([existingPath(result.projectPath), existingPath(result.draftPath)])
  return {
    machine: machineKey(deviceId),
    ...(projectPath === null ? {} : { projectPath }),
    ...(draftPath === null ? {} : { draftPath }),
  }
}

async function existingPath(value: unknown): Promise<string | null> {
  if (typeof value !== 'string' || !isPlainAbsolutePath(value)) return null
  return stat(value).then(
    () => value,
    () => null,
  )
}
