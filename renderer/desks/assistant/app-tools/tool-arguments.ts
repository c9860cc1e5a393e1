import { guidelineEditLimits, type PassageChange } from '../../../../common/assistant/guideline-edits.ts'
import { isRecord, type JsonRecord, listOf, trimmedText } from '../../../../common/json-fields.ts'
import type { EditorKind } from '../../../../common/projects/longform-state.ts'

/** What the agent gave its tools, as far as it makes sense. */

/** Only what was given. */
export interface ProductionFields {
  readonly name?: string
  readonly channelName?: string
  readonly personaName?: string
  readonly contactEmail?: string
  readonly editor?: EditorKind
}

const fieldLength = 200
const fieldOf = (value: unknown) => trimmedText(value).slice(0, fieldLength)

export function productionFields(args: JsonRecord): ProductionFields {
  const texts = (['name', 'channelName', 'personaName', 'contactEmail'] as const)
    .map((field) => [field, fieldOf(args[field])] as const)
    .filter(([, value]) => value !== '')
  const { editor } = args
  return { ...Object.fromEntries(texts), ...((editor === 'capcut' || editor === 'premiere') && { editor }) }
}

export type SaveMode = 'overwrite' | 'new'

export const saveModeOf = (mode: unknown): SaveMode | null => (mode === 'overwrite' || mode === 'new' ? mode : null)

export interface GuidelineEditRequest {
  /** At least one. */
  readonly changes: readonly PassageChange[]
  readonly mode: SaveMode | null
  readonly name: string
  readonly why: string
}

export function normaliseGuidelineEdit(args: JsonRecord): GuidelineEditRequest | null {
  const changes = listOf(args.changes)
    .map((change) => (isRecord(change) ? change : {}))
    .flatMap(({ old, new: text }) =>
      typeof old === 'string' && old.trim() !== '' && typeof text === 'string' ? [{ old, new: text }] : [],
    )
  if (changes.length === 0) return null
  const why = trimmedText(args.why).slice(0, guidelineEditLimits.why)
  return { changes, mode: saveModeOf(args.mode), name: fieldOf(args.name), why }
}
