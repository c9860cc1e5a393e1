/*
 * Translates between desk members and editions from a single table, with null for whatever has no
 * counterpart.
 */
import type { AssistantEdition } from '../../../common/assistant/editions.ts'

/** Each country has a desk of its own. */
const deskEditions: ReadonlyMap<string, AssistantEdition> = new Map([
  ['pobbin', 'korea'],
  ['pobbinvn', 'vietnam'],
  ['pobbintw', 'taiwan'],
  ['pobbinjp', 'japan'],
])

export const editionOfDesk = (member: string): AssistantEdition | null => deskEditions.get(member) ?? null

/**
 * No entry holds null, so a null edition finds no desk either.
 */
export const deskOfEdition = (edition: AssistantEdition | null): string | null =>
  [...deskEditions].find(([, other]) => other === edition)?.[0] ?? null
