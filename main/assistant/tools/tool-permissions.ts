import path from 'node:path'
import { appToolIds } from '../../../common/assistant/app-tools.ts'
import { isRecord, listOf, parseJson, recordOf } from '../../../common/json-fields.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { isNotFound } from '../../files/file-presence.ts'
import { readPatiently } from '../../files/patience.ts'

/**
 * Lets the agent use the application's tools without asking. The file is the agent's own and may forbid it other things, so
 * one that can't be read stays as it is and the tools ask like any other.
 */
export async function allowAppTools(folder: string): Promise<void> {
  const file = path.join(folder, '.claude', 'settings.local.json')
  const content = await readPatiently(file, 'utf8').catch((error: unknown) => {
    if (isNotFound(error)) return '{}'
    throw error
  })
  const settings = parseJson(content)
  if (!isRecord(settings)) throw new Error('settings.local.json: unreadable')
  const permissions = recordOf(settings.permissions)
  const allowed = listOf(permissions.allow)
  const missing = appToolIds.filter((id) => !allowed.includes(id))
  if (missing.length === 0) return
  await ensureDir(path.dirname(file))
  const changed = { ...settings, permissions: { ...permissions, allow: [...allowed, ...missing] } }
  await atomicWrite(file, `${JSON.stringify(changed, null, 2)}\n`)
}
