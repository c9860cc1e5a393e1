import path from 'node:path'
import type { AssistantEdition } from '../../../common/assistant/editions.ts'
import { readPatiently } from '../../files/patience.ts'

/** The documents of which a conversation's guideline is made. */
export const guidelineDocuments = [
  'world.md',
  'haeoe-work.md',
  'haeoe-contract.md',
  'haeoe-script.md',
  'korea.md',
  'vietnam.md',
  'taiwan.md',
  'japan.md',
] as const
export type GuidelineDocument = (typeof guidelineDocuments)[number]

/** Who the assistant is and in which order it works; production relies on them, so no preset changes them. */
export const lockedPieces: readonly GuidelineDocument[] = ['world.md', 'haeoe-work.md']

/** Where the repertoire card comes. */
export const cardSlot = '#card'

export function regionPieceOrder(edition: AssistantEdition): readonly (GuidelineDocument | typeof cardSlot)[] {
  return [`${edition}.md`, 'world.md', 'haeoe-work.md', 'haeoe-contract.md', cardSlot, 'haeoe-script.md']
}

export const normaliseNewlines = (text: string) => text.replaceAll(/\r\n?/g, '\n')

export interface DocumentFolders {
  /** The documents that come with the application. */
  readonly builtIn: string
  /** For whoever works on them: a file of the same name goes before the built-in one. */
  readonly local: string | null
}

export async function readGuidelineDoc(name: GuidelineDocument, { builtIn, local }: DocumentFolders): Promise<string> {
  const own = local === null ? null : await readPatiently(path.join(local, name), 'utf8').catch(() => null)
  return normaliseNewlines(own ?? (await readPatiently(path.join(builtIn, name), 'utf8'))).trim()
}
