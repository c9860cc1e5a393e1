import path from 'node:path'
import type { ConversationMarker } from '../../../common/assistant/assistant-events.ts'
import { isRegionPreset } from '../../../common/assistant/editions.ts'
import { parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { atomicWrite } from '../../files/atomic-write.ts'
import { readPatiently } from '../../files/patience.ts'

/** Each conversation's folder remembers the edition and the production preset that the conversation belongs to. */
const markerFileName = '.pobbin.json'

/** Null for a folder without one; a damaged marker says nothing. */
export async function readConversationMarker(folder: string): Promise<ConversationMarker | null> {
  const content = await readPatiently(path.join(folder, markerFileName), 'utf8').catch(() => null)
  if (content === null) return null
  const { preset, prodPreset } = recordOf(parseJson(content))
  return {
    preset: isRegionPreset(preset) ? preset : null,
    prodPreset: textOrNull(prodPreset)?.slice(0, 80) || null,
  }
}

export async function writeConversationMarker(
  folder: string,
  { preset, prodPreset }: ConversationMarker,
): Promise<void> {
  const marker = { preset, ...(prodPreset !== null && { prodPreset }) }
  await atomicWrite(path.join(folder, markerFileName), `${JSON.stringify(marker)}\n`)
}

/**
 * Gives the conversation another production preset. Its edition stays what the file says now, or what is known of it where
 * the file can't be read.
 */
export async function rebindConversationPreset(
  folder: string,
  prodPreset: string,
  known: ConversationMarker | null,
): Promise<ConversationMarker> {
  const marker = { preset: (await readConversationMarker(folder))?.preset ?? known?.preset ?? null, prodPreset }
  await writeConversationMarker(folder, marker)
  return marker
}
