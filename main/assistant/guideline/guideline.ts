import path from 'node:path'
import type { ConversationMarker } from '../../../common/assistant/assistant-events.ts'
import type { AssistantEdition } from '../../../common/assistant/editions.ts'
import type { GuidelineCheck, PresetEdit } from '../../../common/assistant/guideline-edits.ts'
import { atomicWrite } from '../../files/atomic-write.ts'
import { applyGuidelineEdits } from './apply-edits.ts'
import { writeConversationMarker } from './conversation-marker.ts'
import { cardPlaceholderText, drawEditionCard, editionCardText } from './edition-card.ts'
import { cardSlot, type DocumentFolders, readGuidelineDoc, regionPieceOrder } from './guideline-documents.ts'
import { subtitleToolLines } from './subtitle-tool.ts'

export interface GuidelineOptions {
  readonly folders: DocumentFolders
  /** The command that downloads subtitles; null where there is none. */
  readonly ytDlp: readonly string[] | null
  readonly edits: readonly PresetEdit[]
  /** Draws the episode's card; null leaves its place marked. */
  readonly seed: string | null
}

/** What a conversation's agent works by. Without an edition it only learns who it is. */
export async function assembleGuideline(
  edition: AssistantEdition | null,
  { folders, ytDlp, edits, seed }: GuidelineOptions,
): Promise<GuidelineCheck> {
  if (edition === null) return { text: `${await readGuidelineDoc('world.md', folders)}\n`, results: [] }
  const order = regionPieceOrder(edition)
  const names = order.filter((piece) => piece !== cardSlot)
  const documents = await Promise.all(names.map(async (name) => [name, await readGuidelineDoc(name, folders)] as const))
  const { texts, results } = applyGuidelineEdits(new Map<string, string>(documents), edits)
  const card = seed === null ? cardPlaceholderText : editionCardText(drawEditionCard(edition, seed))
  const pieces = order.map((piece) => (piece === cardSlot ? card : (texts.get(piece) ?? '').trim()))
  const text = pieces
    .filter(Boolean)
    .join('\n\n---\n\n')
    .replaceAll('{{subtitleTool}}', () => subtitleToolLines(ytDlp))
  return { text: `${text}\n`, results }
}

/** Written when a conversation begins; edits that are made later serve the next one. */
export async function writeConversationFiles(
  folder: string,
  marker: ConversationMarker,
  options: GuidelineOptions,
): Promise<void> {
  const { text } = await assembleGuideline(marker.preset, options)
  await atomicWrite(path.join(folder, 'CLAUDE.md'), text)
  await writeConversationMarker(folder, marker)
}
